import "./master-data.css";
import { fillHooks } from "../../core/hooks";
import { VIEWS, WIRE } from "../../core/render";
import { ratesModal } from "./rates-dialog";
import { tplEditModal } from "./template-editor";
import { masterView } from "./view";
import { wireMaster } from "./wire";

VIEWS.master = masterView;
WIRE.master = wireMaster;

fillHooks({ ratesModal, tplEditModal });
