import type { MailboxItem } from "../../../../backend/commands-sending";
import { dayOf, timeOf, today } from "../../../base/dates";
import { $$ } from "../../../base/dom";
import { html, type Markup } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { changeMany, manyText, someStand } from "../../../core/records/save-many";
import { untilComplete } from "../../../core/records/until-complete";
import { newBrand } from "../../../domain/brands/brands";
import { mailboxFailure, noMailbox, readMailbox } from "../../../domain/sending/mailbox";
import { addressOwners } from "../../../domain/sending/owners";
import { mayAddBrand } from "../../../pieces/new-brand";
import { readPresent } from "../../../tools/import";
import { onSubmit } from "../../../ui/fields/form";
import { withButton } from "../../../ui/fields/with-button";
import { untilPause } from "../../../ui/hand/letters";
import { busy } from "../../../ui/layers/busy";
import { closeButton, closeModal, openModal } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";

const DAYS = 30;
const MOST = 60;

/** Everybody has an address there: it says nothing about the advertiser. */
const FREE_MAIL = /gmail|naver|daum|hanmail|kakao|nate|outlook|yahoo|icloud/;

const when = (at: string): string => (dayOf(at) === at ? at : `${dayOf(at)} ${timeOf(at)}`.trim() || at);
const filesOf = ({ attachments = [] }: MailboxItem): string[] => attachments.map(({ filename }) => filename);

/** Who has written and is no advertiser yet. What the company has sent is no lead. */
export function strangers(mails: readonly MailboxItem[]): MailboxItem[] {
  const { ownerOf } = addressOwners();
  return mails.filter(({ from, out }) => !out && from && !ownerOf(from));
}

export function brandFromMail(mail: MailboxItem) {
  const { from, at, subject, snippet, brand, name, contact, domain = "" } = mail;
  const files = filesOf(mail);
  const memo = [
    `📧 ${when(at)} 수신 · ${subject}`,
    snippet,
    files.length > 0 && `📎 첨부: ${files.join(", ")}`,
  ];
  return newBrand({
    brand: brand || name || domain,
    contact: contact || "—",
    email: from,
    site: FREE_MAIL.test(domain) ? "" : domain,
    tags: { industry: [], target: [], channel: [], scale: [] },
    memo: memo.filter(Boolean).join("\n"),
    source: "gmail",
    at: null,
    collectedAt: at || today(),
  });
}

const SHOWN = 150;
const NAMED = 3;

function row(mail: MailboxItem, index: number): Markup {
  const { from, name, brand, contact, subject, snippet, at, domain } = mail;
  const files = filesOf(mail);
  const more = files.length > NAMED ? ` 외 ${files.length - NAMED}` : "";
  const attached = files.length ? ` · 📎 ${files.slice(0, NAMED).join(", ")}${more}` : "";
  return html`<label class="line mail-l"><input type="checkbox" class="ck-i" data-mail="${index}">
    <span class="grow"><span class="row"><b>${brand || name || domain}</b>${contact && html`<span class="tag">${contact}</span>`}<span class="note mono">${from}</span></span>
      <span class="it-t">${subject}</span>${snippet && html`<span class="it-s">${snippet.slice(0, SHOWN)}${snippet.length > SHOWN && "…"}</span>`}
      <span class="cap">${when(at)}${attached}</span></span></label>`;
}

function offer(mails: readonly MailboxItem[]): void {
  const sheet = openModal(
    html`<form><h2 class="mdl-t">메일에서 가져오기</h2>
    <p class="mdl-s">최근 30일 받은 메일 중 고객관리에 없는 ${mails.length}건이에요. 등록할 것만 고르세요.</p>
    <div>${mails.map(row)}</div>
    <div class="mdl-f">${closeButton()}<button class="btn pri">선택한 항목 고객관리에 등록</button></div></form>`,
    true,
  );
  onSubmit(sheet, async () => {
    const ticked = $$<HTMLInputElement>("[data-mail]", sheet).flatMap(
      ({ checked, dataset }) => (checked && mails[Number(dataset.mail)]) || [],
    );
    if (!ticked.length) return toast("등록할 항목을 골라주세요");
    // Colleagues read the same mailbox, and may have registered some of them since the list was made.
    if (!(await readPresent("crm"))) return;
    const fresh = strangers(ticked);
    const brands = fresh.map(brandFromMail);
    if (!(await mayAddBrand(...brands.map(({ brand }) => brand)))) return;
    const known = ticked.length > fresh.length && `${ticked.length - fresh.length}건은 이미 있어요`;
    const each = fresh.length ? await changeMany((step) => step.add("crm", brands)) : undefined;
    if (each && !someStand(each)) return;
    closeModal(sheet);
    const done = each && manyText(each, { unit: "건" }, (count) => `${count}을 고객관리에 등록했어요`);
    toast(dotted(done, known));
  });
}

/** Reads the company's mailbox and offers who is not known yet. Most mail is noise, so people choose. */
export async function importFromMailbox(button: HTMLButtonElement): Promise<void> {
  const missing = noMailbox();
  if (missing) return toast(missing);
  await withButton(
    button,
    async () => {
      // These tell who is known.
      const isKnown = await untilComplete(["crm", "mails", "inquiries"]);
      busy.on("메일 읽는 중", "최근 30일 받은 메일을 확인하고 있어요");
      try {
        if (!isKnown) throw new Error("서버가 응답하지 않았어요");
        const items = await readMailbox({ days: DAYS, limit: MOST });
        // Escape takes the cover away, and people write elsewhere meanwhile.
        await untilPause();
        const fresh = strangers(items);
        if (fresh.length) offer(fresh);
        else toast("새로 등록할 만한 메일이 없어요");
      } catch (error) {
        console.error("[메일 가져오기]", error);
        toast(mailboxFailure(error));
      } finally {
        busy.off();
      }
    },
    "메일 읽는 중…",
  );
}
