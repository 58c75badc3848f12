import type { Markup } from "../../base/html";
import { mailTab } from "../../domain/sending/mail-tabs";
import { bulkView } from "./bulk";
import { chatMailHTML } from "./chat";

/** Each tab draws the whole screen, its heading included. */
export const mailView = (): Markup => (mailTab() === "bulk" ? bulkView() : chatMailHTML());
