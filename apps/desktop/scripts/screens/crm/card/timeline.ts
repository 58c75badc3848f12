import type { Activity, Brand, Mail } from "../../../../../../contracts";
import { ago, clock, dayOf, today } from "../../../base/dates";
import { html, type Markup } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { personName, senderName } from "../../../core/people";
import { isOpen } from "../../../core/render";
import { DB } from "../../../core/store";
import { changedOn } from "../../../domain/papers";
import { ppOf } from "../../../domain/proposals/proposal";
import { NEVER_LEFT, neverLeft } from "../../../domain/sending/never-left";
import { mailIsFor } from "../../../domain/sending/recipients";
import { actMeta, PROP_STATUS, STATUS } from "../../../domain/words";
import { totalOf } from "./papers";
import { caption, counted, nil, part } from "./parts";

interface Moment {
  /** A moment of the server, or one of this computer's own time. */
  at: string;
  sign: string;
  title: string;
  note: string;
  who: string;
  /** Still to come. */
  planned?: boolean;
  /** What a press on it opens. */
  opens?: { act: string; id: string };
}

/** The log without the mails that are listed beside it: each is entered in both at the same moment. */
export const actsBeside = (mails: readonly Mail[], acts: readonly Activity[]): Activity[] =>
  acts.filter(
    ({ type, at, desc }) =>
      type !== "mail" ||
      !mails.some(
        (mail) => desc.startsWith(mail.subject) && Math.abs(Date.parse(mail.at) - Date.parse(at)) < 1000,
      ),
  );

function* momentsOf(brand: Brand, acts: readonly Activity[]): Generator<Moment> {
  const mails = DB.mails.filter((mail) => mailIsFor(mail, brand));
  for (const { at, type, title, desc, by } of actsBeside(mails, acts))
    yield { at, sign: actMeta(type)[0], title, note: desc, who: personName(by) };
  const unsent = neverLeft();
  for (const { id, at, subject, att, by } of mails) {
    const note = dotted(subject, att.length > 0 && `첨부 ${att.join(", ")}`);
    const title = `메일 ${unsent.has(id) ? NEVER_LEFT : "발송"}`;
    yield { at, sign: actMeta("mail")[0], title, note, who: senderName(by) };
  }
  for (const proposal of ppOf(brand.id)) {
    yield {
      at: `${dayOf(changedOn(proposal))}T12:00`,
      sign: "📄",
      title: dotted("제안서", PROP_STATUS[proposal.status]?.[0]),
      note: `${proposal.brand} 콘텐츠 캠페인 · ${proposal.blocks.length}편 · ${totalOf(proposal)}`,
      who: personName(proposal.owner),
      ...(isOpen("prop") && { opens: { act: "open-proposal", id: proposal.id } }),
    };
  }
  for (const { id, crm, title, status, due, assignee, pm } of DB.projects) {
    if (crm !== brand.id) continue;
    yield {
      at: `${due || today()}T09:00`,
      sign: "🎬",
      title: `제작 · ${title}`,
      note: dotted(STATUS[status]?.[0] ?? status, due && `마감 ${due}`),
      who: personName(assignee || pm),
      planned: !!due && due > today(),
      ...(isOpen("sched") && { opens: { act: "schedule", id } }),
    };
  }
}

const when = ({ at }: Pick<Moment, "at">): number => Date.parse(at) || 0;

/** Newest first, wherever each clock stood. */
export const momentsInOrder = <Of extends Pick<Moment, "at">>(moments: Iterable<Of>): Of[] =>
  [...moments].sort((a, b) => when(b) - when(a));

function line(moment: Moment): Markup {
  const { at, sign, title, note, who, planned, opens } = moment;
  const name = html`${title}${planned && html` <span class="tag">예정</span>`}`;
  const time = when(moment) > clock() ? dayOf(at) : ago(at);
  return html`<div class="feed-i"${opens && html` data-id="${opens.id}"`}><span class="it-i">${sign}</span>
    <div>${opens ? html`<button type="button" class="it-t" data-a="${opens.act}">${name}</button>` : html`<span class="it-t">${name}</span>`}${!!note && html`<span class="it-s lines">${note}</span>`}</div>
    <span class="cap">${dotted(who, time)}</span></div>`;
}

/** Everything that was done for the advertiser, in one list. */
export function timelinePart(brand: Brand, acts: readonly Activity[]): Markup {
  const moments = momentsInOrder(momentsOf(brand, acts));
  const content = moments.length
    ? html`<div class="scrollwrap"><div class="vscroll feed" style="--max:290px">${moments.map(line)}</div></div>`
    : nil("아직 기록이 없습니다 — 위 버튼으로 첫 접촉을 남겨보세요", "");
  return part(counted("전체 타임라인", moments.length), content, caption("메일·제안서·제작이 함께 흐릅니다"));
}
