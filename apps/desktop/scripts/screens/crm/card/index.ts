import "./card.css";
import { fillHooks } from "../../../core/hooks";
import { crmSheet } from "./sheet";

fillHooks({ crmSheet });
