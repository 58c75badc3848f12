import type { Influencer } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { written } from "../../base/contact";
import { dDiff, today } from "../../base/dates";
import { isPM } from "../../core/access";
import { find } from "../../core/store";

/** Somebody whom nobody has contacted yet. `fields` say what is different. */
export const newInfluencer = (fields: Partial<Influencer> = {}): Influencer =>
  newRecord("influencers", { progress: "미컨택", added: today(), ...fields });

/** Colour of the mark for each; tables that come in bring other words, which look like none. */
export const INF_GENDER = { "": "#c4c1b8", 여: "#e9679b", 남: "#2f7cf6", 기타: "#8a8a8a" } as const;

export const genderHue = (gender: string): string =>
  Object.hasOwn(INF_GENDER, gender) ? INF_GENDER[gender as keyof typeof INF_GENDER] : INF_GENDER[""];

/** Who looks after them: somebody of the staff by id, or what a table said. */
export const managerOf = ({ manager }: Pick<Influencer, "manager">): string => (manager ?? "").trim();
export const managerName = (person: Pick<Influencer, "manager">): string =>
  find("staff", managerOf(person))?.name ?? managerOf(person);

const NEW_DAYS = 14;

export function infIsNew({ added }: Pick<Influencer, "added">, now = today()): boolean {
  const days = added ? dDiff(added, now) : -1;
  return days >= 0 && days <= NEW_DAYS;
}

/** Has refused proposals: gets no offer of ours, and no mail introduces them. Who was never asked has not. */
export const 제안거절 = (person: Pick<Influencer, "proposalOk"> | undefined): boolean =>
  person?.proposalOk === false;

/**
 * The server keeps fee, phone, address, progress and note back from everybody but PMs. What looks empty then may well
 * be filled: nothing is offered, entered or written over there. Somebody whom a member has just added shows what they
 * began with until the server answers, and is no exception.
 */
export const feeKnown = ({ progress }: Pick<Influencer, "progress">): boolean =>
  isPM() && progress !== undefined;

const INSTAGRAM = "instagram.com";

/** An account as it is shown in a link. */
export function infIgText(account: string | null | undefined): string {
  const text = written(account);
  if (!text || /^https?:\/\//.test(text)) return text;
  if (text.startsWith("@")) return `${INSTAGRAM}/${text.slice(1)}`;
  return text.includes(INSTAGRAM) ? text : `${INSTAGRAM}/${text}`;
}
