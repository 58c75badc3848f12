import { VIEWS, WIRE } from "../../core/render";
import { proposalsView } from "./view";
import { wireProposals } from "./wire";
import "./proposals.css";

VIEWS.prop = proposalsView;
WIRE.prop = wireProposals;
