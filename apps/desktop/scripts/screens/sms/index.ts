import "./sms.css";
import { VIEWS, WIRE } from "../../core/render";
import { smsView } from "./view";
import { wireSms } from "./wire";

VIEWS.sms = smsView;
WIRE.sms = wireSms;
