import "./uploads.css";
import { hooks } from "../../core/hooks";
import { VIEWS, WIRE } from "../../core/render";
import { openUploadFor } from "./state";
import { uploadsView } from "./view";
import { wireUploads } from "./wire";

VIEWS.upload = uploadsView;
WIRE.upload = wireUploads;

hooks.openUploadFor = openUploadFor;
