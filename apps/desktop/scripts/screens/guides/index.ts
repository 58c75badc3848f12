import "./guides.css";
import { VIEWS, WIRE } from "../../core/render";
import { guidesView } from "./view";
import { wireGuides } from "./wire";

VIEWS.guide = guidesView;
WIRE.guide = wireGuides;
