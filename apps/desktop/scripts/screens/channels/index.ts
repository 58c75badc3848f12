import { VIEWS, WIRE } from "../../core/render";
import { channelsView } from "./view";
import { wireChannels } from "./wire";
import "./channels.css";

VIEWS.channels = channelsView;
WIRE.channels = wireChannels;
