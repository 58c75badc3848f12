import "./files.css";
import { fillHooks } from "../../core/hooks";
import { VIEWS, WIRE } from "../../core/render";
import { attachExisting } from "./attach";
import { openInFileBox } from "./open";
import { fileSheet } from "./sheet";
import { classifyFor } from "./tray";
import { filesView } from "./view";
import { wireFiles } from "./wire";

VIEWS.files = filesView;
WIRE.files = wireFiles;

fillHooks({ fileSheet, classifyFor, attachExisting, openInFileBox });
