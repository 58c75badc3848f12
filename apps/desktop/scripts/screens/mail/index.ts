import "./mail.css";
import { VIEWS, WIRE } from "../../core/render";
import { mailView } from "./view";
import { wireMail } from "./wire";

VIEWS.mail = mailView;
WIRE.mail = wireMail;
