import { isOnHold } from "../../../../domain/brands/brands";
import { hasOptedOut, readOptOuts } from "../../../../domain/sending/never-left";
import type { Recipient } from "../../../../domain/sending/recipients";
import { askWhomToSpare } from "../../../../domain/sending/spare";
import { canGetMail } from "../../recipients";
import { everybody } from "../people";
import { goesDirectly } from "./post";

const isHeld = ({ stage }: Recipient): boolean => !!stage && isOnHold({ stage });

/** Who on the list gets no mail after all; nothing when it is not to be sent. */
export async function whoStaysOut(): Promise<readonly Recipient[] | undefined> {
  await readOptOuts();
  const people = everybody().filter(canGetMail);
  // Whoever picks one alone knows whom they write to.
  const onHold = people.length > 1 ? people.filter(isHeld) : [];
  const rest = people.filter((one) => !onHold.includes(one));
  // Of a mail to many, the server itself leaves out who wants none.
  const optedOut = goesDirectly(rest) ? people.filter(hasOptedOut) : [];
  return askWhomToSpare(people, { onHold, optedOut, isMany: !goesDirectly(people) }, ({ brand }) => brand);
}
