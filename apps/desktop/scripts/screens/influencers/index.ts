import "./influencers.css";
import { VIEWS, WIRE } from "../../core/render";
import { peopleView } from "./view";
import { wirePeople } from "./wire";

VIEWS.inf = peopleView;
WIRE.inf = wirePeople;
