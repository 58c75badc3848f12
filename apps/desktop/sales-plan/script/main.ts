import "../looks/page.css";
import "../looks/story.css";
import "../looks/planner.css";
import "../looks/result.css";
import "../looks/layers.css";
import { wireDock, wireRail } from "./frame";
import { wireInquiry } from "./inquiry";
import { wireIntake } from "./intake";
import { wirePlanner } from "./planner";
import { wireCopy } from "./result";

wirePlanner();
wireCopy();
wireRail();
wireDock();
wireIntake();
wireInquiry();
