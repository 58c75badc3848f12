import { fillHooks } from "../../../core/hooks";
import { crmSheet } from "./sheet";
import "./card.css";

fillHooks({ crmSheet });
