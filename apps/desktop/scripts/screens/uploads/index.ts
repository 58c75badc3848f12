import "./uploads.css";
import { VIEWS, WIRE } from "../../core/render";
import { uploadsView } from "./view";
import { wireUploads } from "./wire";

VIEWS.upload = uploadsView;
WIRE.upload = wireUploads;
