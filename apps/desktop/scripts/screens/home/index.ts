import "./home.css";
import { VIEWS, WIRE } from "../../core/render";
import { homeView } from "./view";
import { wireHome } from "./wire";

VIEWS.dash = homeView;
WIRE.dash = wireHome;
