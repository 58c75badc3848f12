import "./team.css";
import "./chart/chart.css";
import { fillHooks } from "../../core/hooks";
import { VIEWS, WIRE } from "../../core/render";
import { stModal } from "./person-dialog";
import { staffView } from "./view";
import { wireStaff } from "./wire";

VIEWS.staff = staffView;
WIRE.staff = wireStaff;

fillHooks({ stModal });
