import "./magazine.css";
import { holdsDrafts } from "../../core/drafts";
import { VIEWS, WIRE } from "../../core/render";
import { S } from "../../core/store";
import { isBegun } from "../../domain/magazine/magazine";
import { magazineView } from "./view";
import { wireMagazine } from "./wire";

VIEWS.mag = magazineView;
WIRE.mag = wireMagazine;
holdsDrafts("매거진 제작", () => !!S.mag && isBegun(S.mag));
