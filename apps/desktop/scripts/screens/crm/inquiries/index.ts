import "./inquiries.css";
import { messageOf } from "../../../base/errors";
import { fillHooks } from "../../../core/hooks";
import { readAnew } from "../../../core/records/save";
import { DB } from "../../../core/store";
import { tabs } from "../state";
import { inboxView, wireInbox } from "./inbox";
import { inqSheet } from "./sheet";

/** Settles with what is there, also when the server cannot say. */
async function loadInquiries(): Promise<unknown> {
  await readAnew("inquiries").catch((error) => console.warn("[문의함]", messageOf(error)));
  return DB.inquiries;
}

tabs.inquiries = { view: inboxView, wire: wireInbox };
fillHooks({ inqSheet, loadInquiries });
