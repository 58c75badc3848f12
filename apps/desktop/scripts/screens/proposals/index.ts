import "./proposals.css";
import { VIEWS, WIRE } from "../../core/render";
import { proposalsView } from "./view";
import { wireProposals } from "./wire";

VIEWS.prop = proposalsView;
WIRE.prop = wireProposals;
