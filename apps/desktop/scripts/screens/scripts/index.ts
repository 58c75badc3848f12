import "./scripts.css";
import { fillHooks } from "../../core/hooks";
import { VIEWS, WIRE } from "../../core/render";
import { scAddModal } from "./new-script";
import { scriptView } from "./view";
import { wireScripts } from "./wire";

VIEWS.script = scriptView;
WIRE.script = wireScripts;

fillHooks({ scAddModal });
