import { $, write } from "../../scripts/base/dom";
import { GATEWAY, MAILBOX, TS_KEY } from "../settings";
import { humanToken, loadHumanCheck, resetHumanCheck } from "./human-check";
import { bring, focusAfter } from "./moving";
import { firstIndustry, planner } from "./planner";
import { askPickedLine } from "./result";

const dialog = $<HTMLDialogElement>("#askBack");
const field = (id: string) => $<HTMLInputElement>(`#${id}`);
const typed = (id: string): string => field(id)?.value.trim() ?? "";

const REQUIRED = {
  askBrand: "브랜드명",
  askContact: "담당자 이름",
  askPhone: "연락처",
  askEmail: "이메일",
};
const EMAIL = /^[^@\s]+@[^@\s][^@\s.]*\.[^@\s]+$/;
const PATIENCE_MS = 60_000;

function openAsk(): void {
  const line = askPickedLine();
  write(
    $("#askPlanText"),
    line ? `고르신 구성 — ${line}` : "구성은 아직 안 고르셔도 됩니다. 상담 때 함께 정해드립니다.",
  );
  $("#askPlan")?.classList.toggle("unsure", !line);
  const pickFirst = $("#askPickFirst");
  if (pickFirst) pickFirst.hidden = !!line;
  showFault("");
  dialog?.showModal();
  focusAfter(60, field("askBrand"));
}

/** Stands above the field that it is about: a phone's keyboard covers what comes below. */
function showFault(text: string, id = ""): void {
  const line = $("#askErr");
  if (line) (id ? field(id) : $("#askTurnstile"))?.before(line);
  write(line, text);
  if (line) line.hidden = !text;
  if (id) field(id)?.focus();
}

/** Names what is missing or wrong. True when everything is there. */
function isFilled(): boolean {
  const missing = Object.entries(REQUIRED).filter(([id]) => !typed(id));
  const [first] = missing;
  if (first) showFault(`${missing.map(([, label]) => label).join(" · ")} 을(를) 적어주세요.`, first[0]);
  else if (!EMAIL.test(typed("askEmail"))) showFault("이메일 주소를 다시 확인해 주세요.", "askEmail");
  else if (TS_KEY && !humanToken()) showFault("사람 확인을 완료해 주세요.");
  else return true;
  return false;
}

const noteOf = (): string => {
  const company = typed("askCompany");
  return [
    `고른 구성: ${askPickedLine() || "아직 못 정함 — 상담 때 함께 정하기로"}`,
    company && `회사명: ${company}`,
    typed("askNote"),
    "(벤타 판매 플랜 페이지에서 접수)",
  ]
    .filter(Boolean)
    .join("\n");
};

async function post(): Promise<void> {
  const patience = new AbortController();
  setTimeout(() => patience.abort(), PATIENCE_MS);
  const response = await fetch(`${GATEWAY}/public/inquiries`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    // Which way it came: the company's other forms lead elsewhere.
    body: JSON.stringify({
      mode: "ppl",
      via: "sales-plan",
      brand: typed("askBrand"),
      contact: typed("askContact"),
      phone: typed("askPhone"),
      email: typed("askEmail"),
      note: noteOf(),
      turnstileToken: humanToken(),
    }),
    signal: patience.signal,
  });
  // The proxy of the reader's company may answer with a page of its own, and nothing has arrived then.
  const isPage = response.headers.get("content-type")?.includes("text/html");
  if (!response.ok || isPage) throw new Error(`${response.status}`);
}

async function send(button: HTMLButtonElement): Promise<void> {
  if (button.disabled || !isFilled()) return;
  showFault("");
  // Puts a phone's keyboard away, which would cover what comes of it.
  button.focus();
  button.disabled = true;
  write(button, "보내는 중…");
  try {
    await post();
    const [form, done] = [$("#askForm"), $("#askDone")];
    if (form) form.hidden = true;
    if (done) done.hidden = false;
    $("#askOk")?.focus();
  } catch (error) {
    console.error("[문의 접수]", error);
    // Whoever has closed it meanwhile would take the inquiry for sent.
    if (!dialog?.open) dialog?.showModal();
    showFault(`보내지 못했습니다. 잠시 후 다시 눌러주시거나 ${MAILBOX} 으로 알려주세요.`);
    // Whoever writes on meanwhile stays in that field, and the next space of others presses no button.
    if (!document.activeElement?.matches("input, textarea")) $("#askErr")?.focus();
  }
  resetHumanCheck();
  button.disabled = false;
  write(button, "보내기");
}

/** The dialog, and every mail link as a way to it: not every reader has a mail program. */
export function wireInquiry(): void {
  const closeAsk = () => dialog?.close();
  $("#askClose")?.addEventListener("click", closeAsk);
  $("#askOk")?.addEventListener("click", closeAsk);
  // Pressed and let go outside: a selection that ends there closes nothing.
  let pressed: EventTarget | null = null;
  dialog?.addEventListener("pointerdown", ({ target }) => {
    pressed = target;
  });
  dialog?.addEventListener("click", ({ target }) => {
    if (target === dialog && pressed === dialog) closeAsk();
  });
  $("#askPickFirst")?.addEventListener("click", () => {
    closeAsk();
    bring(planner);
    focusAfter(600, firstIndustry());
  });
  $("#askForm")?.addEventListener("submit", (event) => {
    event.preventDefault();
    const button = $<HTMLButtonElement>("#askSend");
    if (button) void send(button);
  });
  document.addEventListener("click", (event) => {
    if (!(event.target as Element).closest('a[href^="mailto:"]')) return;
    event.preventDefault();
    openAsk();
  });
  loadHumanCheck();
}
