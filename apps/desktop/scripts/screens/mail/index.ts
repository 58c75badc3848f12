import "./mail.css";
import { hooks } from "../../core/hooks";
import { VIEWS, WIRE } from "../../core/render";
import { openMail } from "./open";
import { mailView } from "./view";
import { wireMail } from "./wire";

VIEWS.mail = mailView;
WIRE.mail = wireMail;

hooks.openMail = openMail;
