import "./attendance.css";
import { VIEWS, WIRE } from "../../core/render";
import { rosterView } from "./view";
import { wireRoster } from "./wire";

VIEWS.roster = rosterView;
WIRE.roster = wireRoster;
