import { fillHooks } from "../../core/hooks";
import { VIEWS, WIRE } from "../../core/render";
import { previewCard } from "./card-preview";
import { taskModal } from "./editor";
import { taskReqAccept } from "./request-changes";
import { taskReqModal } from "./request-dialog";
import { taskReqAll } from "./request-list";
import { taskReqSheet } from "./request-sheet";
import { tasksView } from "./view";
import { wireTasks } from "./wire";

VIEWS.tasks = tasksView;
WIRE.tasks = wireTasks;

fillHooks({ previewCard, taskModal, taskReqModal, taskReqAccept, taskReqSheet, taskReqAll });
