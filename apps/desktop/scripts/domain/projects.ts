import type { Project } from "../../../../contracts";
import { newRecord } from "../../../../contracts/new-record";
import { addDays, today } from "../base/dates";
import { find, S } from "../core/store";

const USUAL_DAYS = 3;

/** A project of the present person, due soon. Give `crm` for an advertiser: their name follows. */
export const newProject = (fields: Partial<Project> = {}, now = today()): Project =>
  newRecord("projects", {
    brand: find("crm", fields.crm)?.brand ?? "",
    assignee: S.me,
    pm: S.me,
    due: addDays(now, USUAL_DAYS),
    ...fields,
  });
