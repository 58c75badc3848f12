import "./magazine.css";
import { VIEWS, WIRE } from "../../core/render";
import { magazineView } from "./view";
import { wireMagazine } from "./wire";

VIEWS.mag = magazineView;
WIRE.mag = wireMagazine;
