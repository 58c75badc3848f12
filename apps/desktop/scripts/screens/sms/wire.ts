import { formatPhone, mobilesIn } from "../../../../../contracts/phone";
import { $, write } from "../../base/dom";
import { imeEnter } from "../../base/korean";
import { onComingBack } from "../../core/coming-back";
import { go } from "../../core/navigation";
import { render } from "../../core/render";
import { server } from "../../core/server";
import { S } from "../../core/store";
import {
  type Kept,
  picked,
  type Reach,
  reach,
  rowsOf,
  type Source,
} from "../../domain/sending/text-recipients";
import { wireBatches } from "../../pieces/batches";
import { redraw } from "../../ui/drawing/redraw";
import { wireSeg } from "../../ui/fields/segment";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { wireFilters } from "../../ui/lists/filter-bar";
import { wireListKeys } from "../../ui/lists/list-keys";
import { wireLongLists } from "../../ui/lists/long-list";
import { bubble, canSend, gauge, summary } from "./message";
import { candidateList } from "./people";
import { doSend } from "./send";
import { sourceShown } from "./state";

/** Out of reach, the messages known already stay. */
async function refreshLog(): Promise<void> {
  const answer = await server.client?.smsMessages?.().catch(() => undefined);
  if (answer) S.smsLog = answer.items ?? [];
}

const drawHere = (): void => {
  if (S.route === "sms") render();
};

onComingBack(() => {
  S.smsBooted = false;
});

/** What the server knows about text messages: asked for once by whoever comes in or comes back. */
async function boot(): Promise<void> {
  const { client } = server;
  if (S.smsBooted || !client?.smsHealth) return;
  S.smsBooted = true;
  const health = client.smsHealth().then(
    (answer) => {
      S.smsHealth = answer;
    },
    (error) => console.warn("[문자 연결 상태]", error?.message),
  );
  await Promise.all([health, refreshLog()]);
  drawHere();
}

const KNOWN = "이미 담겨 있어요";
/** Takes in what was typed as a number, or pasted as several. Where none of them is new, it says why. */
function takeNumbers(view: HTMLElement): string {
  const typed = S.smsDirect ?? [];
  const phones = mobilesIn(S.smsPhone ?? "");
  const fresh = phones.filter((phone) => !typed.some((one) => one.phone === phone));
  if (!phones.length) return "휴대폰 번호가 아니에요 (010으로 시작하는 11자리)";
  if (!fresh.length) return KNOWN;
  const name = S.smsName?.trim();
  S.smsDirect = [
    ...typed,
    ...fresh.map((phone) => ({
      id: `d_${phone}`,
      phone,
      name: name || formatPhone(phone),
      sub: "직접 입력",
    })),
  ];
  Object.assign(S, { smsPhone: "", smsName: "" });
  for (const id of ["#sms-phone", "#sms-name"]) {
    const field = $<HTMLInputElement>(id, view);
    if (field) field.value = "";
  }
  render();
  return "";
}

function commitDirect(view: HTMLElement): void {
  const why = takeNumbers(view);
  write($("#sms-bad", view), why);
  if (!why) $("#sms-phone")?.focus();
}

/** A number that was typed and not added gets the message all the same. Half a number is said at its field first. */
function send(view: HTMLElement): void {
  const why = S.smsPhone?.trim() ? takeNumbers(view) : "";
  if (why === KNOWN) S.smsPhone = "";
  if (!why || why === KNOWN) return void doSend();
  S.smsWho = "direct";
  render();
  write($("#sms-bad", view), why);
  $("#sms-phone")?.focus();
}

function togglePick(id: string): void {
  const ids = picked()[sourceShown() as Kept];
  if (!ids.delete(id)) ids.add(id);
  render();
}

function takeAll(): void {
  const kind = sourceShown() as Kept;
  for (const { id, ok } of rowsOf(kind)) if (ok) picked()[kind].add(id);
  render();
}

function clear(): void {
  const kind = sourceShown();
  if (kind === "direct") S.smsDirect = [];
  else picked()[kind].clear();
  render();
  // The link is gone.
  $(kind === "direct" ? "#sms-phone" : "#sms-all")?.focus();
}

function drop(id: string): void {
  S.smsDirect = S.smsDirect?.filter((one) => one.id !== id);
  render();
}

/**
 * Typing draws only what follows from the text, and leaves the caret alone. The button stays too: pressed in the middle
 * of a syllable, it would be gone before the press has ended.
 */
function wireText(view: HTMLElement, signal: AbortSignal): void {
  const field = $<HTMLTextAreaElement>("#sms-text", view);
  let people: Reach | undefined;
  const follow = (): void => {
    if (!field) return;
    S.smsText = field.value;
    people ??= reach();
    redraw($("#sms-gauge", view), gauge(people));
    redraw($("#sms-look", view), bubble(people));
    redraw($("#sms-sum", view), summary(people));
  };
  field?.addEventListener("input", follow, { signal });
}

function wireDirect(view: HTMLElement, signal: AbortSignal): void {
  const fields = { "#sms-phone": "smsPhone", "#sms-name": "smsName" } as const;
  for (const [id, key] of Object.entries(fields)) {
    const field = $<HTMLInputElement>(id, view);
    field?.addEventListener(
      "input",
      () => {
        S[key] = field.value;
        $("#sms-send", view)?.toggleAttribute("disabled", !canSend(reach()));
        write($("#sms-bad", view), "");
      },
      { signal },
    );
    field?.addEventListener("keydown", (event) => imeEnter(event) && commitDirect(view), { signal });
  }
}

export function wireSms(view: HTMLElement, signal: AbortSignal): void {
  const actions: Actions = {
    pick: togglePick,
    all: takeAll,
    clear,
    drop,
    add: () => commitDirect(view),
    send: () => send(view),
    crm: () => void go("crm"),
  };
  wireActions(view, actions, signal);
  wireSeg("sms-tab", signal, (tab) => {
    S.smsTab = tab as typeof S.smsTab;
    render();
    if (tab === "log") void refreshLog().then(drawHere);
  });
  wireSeg("sms-source", signal, (kind) => {
    S.smsWho = kind as Source;
    render();
  });
  wireLongLists(view);
  wireText(view, signal);
  wireDirect(view, signal);
  $("#sms-ad", view)?.addEventListener(
    "change",
    () => {
      S.smsAd = !S.smsAd;
      render();
    },
    { signal },
  );
  const kind = sourceShown();
  if (kind !== "direct") {
    const open = () => new Set(rowsOf(kind).flatMap(({ id, ok }) => (ok ? id : [])));
    wireListKeys($("#sms-list", view), `sms ${kind}`, signal, open);
  }
  const search = (words: string): void => {
    S.smsQ = words;
  };
  const drawList = (): void => {
    const place = $("#sms-list");
    // The search is done a moment after the last letter: another source may be on show by then.
    const shown = sourceShown();
    if (!place || shown === "direct") return;
    redraw(place, candidateList(shown));
    wireLongLists(place);
  };
  wireFilters(view, { "sms-q": search }, drawList, signal);
  wireBatches($("#sms-board", view), "sms", signal);
  void boot();
}
