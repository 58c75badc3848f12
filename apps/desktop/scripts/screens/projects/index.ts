import "./projects.css";
import { fillHooks } from "../../core/hooks";
import { VIEWS, WIRE } from "../../core/render";
import { projModal } from "./dialog";
import { projSheet } from "./sheet";
import { projectsView } from "./view";
import { wireProjects } from "./wire";

VIEWS.sched = projectsView;
WIRE.sched = wireProjects;

fillHooks({ projSheet, projModal });
