/*
 * Registers the drawing function and the press handling of the team capacity screen under
 * `capacity`.
 */
import "./capacity.css";
import { VIEWS, WIRE } from "../../core/render";
import { wireActions } from "../../ui/hand/actions";
import { capSheet } from "./sheet";
import { capacityView } from "./view";

VIEWS.capacity = capacityView;
WIRE.capacity = (view, signal) => wireActions(view, { open: capSheet }, signal);
