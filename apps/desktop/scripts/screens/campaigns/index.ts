import "./campaigns.css";
import { fillHooks } from "../../core/hooks";
import { VIEWS, WIRE } from "../../core/render";
import { boardCap, boardLook } from "./board-line";
import { campEdit } from "./settings/sheet";
import { campaignView } from "./view";
import { wireCampaign } from "./wire";

VIEWS.campaign = campaignView;
WIRE.campaign = wireCampaign;

fillHooks({ campEdit, boardCap, boardLook });
