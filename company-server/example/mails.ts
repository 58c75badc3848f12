/*
 * Writes the sent mails and then the inbox that answers them. mailsOf fills templates for brands
 * already contacted, and fillMails seeds the result and takes its answers from that same list, so
 * each reply fits a mail that exists. Replies find their brand by address and their text by
 * template id, so a new template needs an entry in ANSWERS to get one.
 */
import { MAIL_CC, MAIL_SENDER } from "../../contracts";
import type { Company } from "../company";
import { type Seed, seed } from "../seed";
import type { Brand } from "./brands";
import { at, type Days, numbered } from "./days";
import { NEWCOMERS } from "./inquiries";
import { TEMPLATES } from "./offers";
import { SELLERS } from "./people";

/** What came back, by the template that was sent. */
const ANSWERS: Record<string, readonly string[]> = {
  "t-cold": [
    "제안 잘 받았습니다. 다음 주 화요일 오후에 통화 가능하실까요?",
    "안녕하세요. 관심 있습니다. 단가표도 함께 보내 주시겠어요?",
  ],
  "t-warm": [
    "견적 확인했습니다. 두 편 패키지로 진행하고 싶습니다. 계약서 보내 주시면 바로 확인하겠습니다.",
    "내부 검토 중입니다. 금요일까지 회신드리겠습니다.",
  ],
  "t-followup": ["답이 늦어 죄송합니다. 이번 달 예산이 확정되면 연락드리겠습니다."],
  "t-processA-inf": ["보내 주신 분들 중 첫 번째 분이 좋습니다. 일정 확인 부탁드립니다."],
};

/** Everybody who was written to has had one mail; those who answered have had a second. */
function mailsOf(brands: readonly Brand[], { time, day }: Days): Seed<"mails">[] {
  const asked = brands.filter(({ stage, email }) => stage !== "new" && email).slice(0, 72);
  const write = (brand: Brand, template: (typeof TEMPLATES)[number], ago: number, id: string, by: string) => {
    // The brand name goes in first, because the second step removes every placeholder still left,
    // with the line breaks before it. "Hello {{brand}}" followed by a line with "{{sender}}"
    // becomes just the greeting.
    const fill = (text = "") => text.replaceAll("{{brand}}", brand.brand).replace(/\n*\{\{\w+\}\}/g, "");
    // The follow-up counts from the day of sending, seven days if the template says nothing: a
    // mail from 2 days ago is due in 5, one from 10 days ago was due 3 days ago.
    return {
      id,
      to: brand.email,
      brand: brand.brand,
      subject: fill(template.subject),
      body: fill(template.body),
      at: time(-ago, "10:10"),
      sender: MAIL_SENDER,
      cc: MAIL_CC,
      template: template.id,
      followUpAt: day((template.followUpDays ?? 7) - ago),
      att: template.att?.length ? ["제안서 · 견적서"] : [],
      by,
    };
  };
  // Two mails a day, going back from two days ago: positions 0 and 1 are 2 days old, position 71
  // is 37.
  const first = asked.map((brand, index) =>
    write(
      brand,
      at(TEMPLATES, index),
      2 + Math.floor(index / 2),
      numbered("mail", index),
      at(SELLERS, index),
    ),
  );
  // Numbers go on after the first round, so with 72 first mails these start at mail-073 and no id
  // is used twice.
  const second = asked
    .filter(({ stage }) => stage === "live" || stage === "nego")
    .slice(0, 12)
    .map((brand, index) =>
      write(brand, at(TEMPLATES, 1), 1 + index, numbered("mail", asked.length + index), at(SELLERS, index)),
    );
  return [...first, ...second];
}

/** Sent mails, and the company's mailbox with the answers to them and with mail from companies nobody knows yet. */
export function fillMails(company: Company, brands: readonly Brand[], days: Days): void {
  const mails = mailsOf(brands, days);
  seed(company, "mails", mails, { at: (mail) => mail.at });
  const { inbox } = company.spaces;
  // The mail is spread last so that its date, subject and snippet replace the empty ones. The
  // files argument only decides between one attachment and none.
  const receive = (id: string, sender: Pick<Brand, "email" | "contact" | "brand">, mail: object, files = 0) =>
    inbox.put(id, {
      from: sender.email,
      at: "",
      subject: "",
      snippet: "",
      name: sender.contact,
      contact: sender.contact,
      brand: sender.brand,
      attachments: files ? [{ filename: "브랜드 소개.pdf" }] : [],
      ...mail,
    });

  // Two of three mails are answered, up to 32, so the last one answered is at position 46 if there
  // are that many.
  const answered = mails.filter((_, index) => index % 3 !== 2).slice(0, 32);
  for (const [index, mail] of answered.entries()) {
    const brand = brands.find(({ email }) => email === mail.to);
    if (!brand) continue;
    // Whole days since the mail. Mails go out at 10:10 and the comparison is noon or now if
    // earlier, so the difference is off by less than half a day and rounding gives the right
    // count.
    const sent = Math.round((Date.parse(days.time(0, "12:00")) - Date.parse(mail.at ?? "")) / 86_400_000);
    // The answer comes the day after the mail, but not after today: a mail from 2 days ago is
    // answered yesterday.
    receive(
      `received-${index + 1}`,
      brand,
      {
        at: days.time(Math.min(0, 1 - sent), `1${index % 7}:2${index % 10}`),
        subject: `Re: ${mail.subject}`,
        snippet: at(ANSWERS[mail.template ?? ""] ?? [""], index),
      },
      index % 5 === 0 ? 1 : 0,
    );
  }
  for (const [index, newcomer] of NEWCOMERS.slice(0, 2).entries())
    receive(`received-new-${index + 1}`, newcomer, {
      at: days.time(-index - 1, "15:20"),
      subject: "광고 진행 문의드립니다",
      snippet: `${newcomer.product} 출시에 맞춰 숏폼 광고를 진행하고 싶습니다. 단가표 부탁드립니다.`,
    });
}
