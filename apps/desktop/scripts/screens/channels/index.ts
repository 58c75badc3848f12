/*
 * Registers the drawing and the press handling of the channels screen.
 */
import "./channels.css";
import { VIEWS, WIRE } from "../../core/render";
import { channelsView } from "./view";
import { wireChannels } from "./wire";

VIEWS.channels = channelsView;
WIRE.channels = wireChannels;
