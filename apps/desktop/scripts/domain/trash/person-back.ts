import { changeAll } from "../../core/records/save";
import { sync } from "../../core/records/sync";
import { untilComplete } from "../../core/records/until-complete";
import { find } from "../../core/store";
import { ceoId } from "../team/org";
import { addressesTaken, fitIn, judgedBy } from "./fit";

/**
 * Brings a colleague back whom the server still keeps under their number, with all that carries it. Gives what is not as
 * it was, in sentences, and nothing where the server cannot do it.
 */
export async function personBack(staffId: string): Promise<string[] | undefined> {
  const payload = { staff: { id: staffId } };
  if (!(await untilComplete(judgedBy({ payload })))) return undefined;
  const head = ceoId();
  await sync()
    .restore("staff", staffId)
    .catch((error) => console.warn("[휴지통]", error));
  const person = find("staff", staffId);
  if (!person) return undefined;
  const changes = addressesTaken([person]);
  await changeAll((step) => fitIn(step, { payload }, head));
  return changes;
}
