import type { Brand, Campaign } from "../../../../../../contracts";
import { $ } from "../../../base/dom";
import { 조사 } from "../../../base/korean";
import { reasonOf } from "../../../core/reason";
import { findOrTell } from "../../../core/records/missing";
import { readAgain } from "../../../core/records/read-again";
import { flushUnsent, untilDone } from "../../../core/records/save";
import { drawnAlong, render } from "../../../core/render";
import { server } from "../../../core/server";
import { find } from "../../../core/store";
import { hiddenRounds, setHiddenRounds } from "../../../domain/brands/memory";
import { boardOf, boardPut, campTakeShips, warn } from "../../../domain/campaigns/boards";
import { campOf } from "../../../domain/campaigns/round";
import { letOut, withNews } from "../../../domain/leaving/gate";
import { redraw } from "../../../ui/drawing/redraw";
import { wireActions } from "../../../ui/hand/actions";
import { untilPause } from "../../../ui/hand/letters";
import { askOk } from "../../../ui/layers/ask";
import { closeModal, isShown, modalOpen, onSheetEnd, openModal } from "../../../ui/layers/sheet";
import { copyAndTell, toast } from "../../../ui/layers/toast";
import { type Built, boardConcerns, boardPieces, makeBoard, putOnline, type SharedBoard } from "./rows";
import { linkView, maySend, type Share, shareView } from "./view";

const EACH_MS = 1200;
const TOO_OLD = "이 버전에서는 공유할 수 없어요 · 앱을 업데이트해 주세요";

async function copyAddress(url: string | undefined): Promise<void> {
  if (url) await copyAndTell(url, "주소를 복사했어요");
}

function campLinkSheet(brand: Brand, url: string): void {
  const sheet = openModal(linkView(brand, url), true);
  wireActions(sheet, { copy: () => void copyAddress(url) });
}

/** What did not go along is told after the good news, one after the other. */
function tellGaps({ failed }: Built, { empty }: SharedBoard): void {
  const last = failed.at(-1);
  if (last)
    setTimeout(
      () =>
        toast(
          `${failed.slice(0, -1).concat(조사(last, "은")).join(" · ")} 못 올렸어요 — 그 칸은 비어 보입니다`,
        ),
      EACH_MS,
    );
  if (empty.length)
    setTimeout(
      () =>
        toast(
          `${empty.join(" · ")} 대본은 아직 씬이 비어 있어 안 보입니다 — 대본 문서에서 대사를 적어 주세요`,
        ),
      2 * EACH_MS,
    );
}

/**
 * Sends the chosen rounds. The server keeps the address while the board is open, and makes a new one else. Nothing comes
 * back when its person would rather not.
 */
async function publish({ crmId, chosen, leftOut }: Opened) {
  const { client } = server;
  if (!client?.publishCrmBoard) throw new Error(TOO_OLD);
  // The server knows a new round, or another performer, only once it has them.
  await flushUnsent();
  let hidden: string[] = [];
  const passed = await letOut<SharedBoard>({
    concerns: () => boardConcerns(crmId),
    make() {
      const brand = findOrTell("crm", crmId);
      hidden = leftOut();
      return brand && makeBoard(brand, chosen());
    },
    pieces: boardPieces,
    act: "공유",
  });
  if (!passed) return undefined;
  const { made, news } = passed;
  const built = await putOnline(made);
  const { id, brand: name, contact } = made.brand;
  const { board, shipments } = await client.publishCrmBoard(id, {
    brand: name,
    contact: contact || "",
    rows: built.rows,
  });
  if (!board?.url) throw new Error("서버가 주소를 돌려주지 않았어요");
  campTakeShips(shipments);
  boardPut(id, board);
  setHiddenRounds(id, hidden);
  return { board, news, tellGaps: () => tellGaps(built, made) };
}

/** An advertiser's window, as the steps in it need it. */
interface Opened {
  crmId: string;
  share: Share;
  brand(): Brand;
  /** The rounds that go along: all but those left out the last time. So does what a colleague has added since. */
  chosen(): Campaign[];
  /** Those that somebody has left out, by their ids. */
  leftOut(): string[];
  close(): void;
  draw(): void;
}

async function ask({ crmId, share, draw }: Opened): Promise<void> {
  const { client } = server;
  let told: Pick<Share, "state" | "board"> = { state: "unknown", board: undefined };
  try {
    if (client?.connected && client.crmBoard) {
      const [{ board, shipments }] = await Promise.all([
        client.crmBoard(crmId),
        readAgain({ crm: [crmId], campaigns: "all" }),
      ]);
      told = board?.token ? { state: "on", board } : { state: "off", board: undefined };
      boardPut(crmId, board);
      campTakeShips(shipments);
    }
  } catch (error) {
    warn("", error);
  }
  // Sending has its own answer by then.
  if (share.sending) return;
  Object.assign(share, told, { asked: true });
  draw();
}

/** One step at a time. After one that failed, the window offers them again. */
async function run({ share, draw }: Opened, failed: string, step: () => Promise<void>): Promise<void> {
  share.sending = true;
  draw();
  try {
    await step();
  } catch (error) {
    toast(`${failed} — ${reasonOf(error)}`);
    share.sending = false;
    draw();
  }
}

async function send(opened: Opened): Promise<void> {
  const { share, brand, close, draw } = opened;
  const sent = await untilDone(publish(opened));
  if (!sent) {
    share.sending = false;
    return draw();
  }
  const { board, news, tellGaps } = sent;
  const isNew = share.board?.token !== board.token;
  close();
  if (!isNew) render();
  else await untilPause();
  // Over a sheet that was opened meanwhile, it would take that one's place.
  const showsAddress = isNew && !modalOpen();
  if (showsAddress) campLinkSheet(brand(), board.url);
  if (!showsAddress || news.length)
    toast(withNews(isNew ? "주소를 만들었어요" : "진행표를 갱신했어요", news));
  tellGaps();
}

const sureToRevoke = ({ brand }: Opened): Promise<boolean> =>
  askOk(`${brand().brand} 공유를 끊을까요?`, {
    desc: `광고주가 주소를 열면 "닫혔습니다" 만 보입니다.\n다시 열 수는 있지만 그때는 새 주소예요 — 지금 주소는 영영 닫힙니다.`,
    ok: "끊기",
    danger: true,
  });

async function revoke({ crmId, close }: Opened): Promise<void> {
  if (!server.client?.revokeCrmBoard) throw new Error(TOO_OLD);
  await untilDone(server.client.revokeCrmBoard(crmId));
  boardPut(crmId, null);
  close();
  render();
  toast("공유를 끊었어요");
}

/** The window in which an advertiser's board is opened, brought up to date and closed. */
export function campShare(crmId: string): void {
  const found = findOrTell("crm", crmId);
  if (!found) return;
  const brand = (): Brand => find("crm", crmId) ?? found;
  // What the advertiser has seen once cannot be hidden again: an update must not tick a round that was left out.
  const offered = new Set(hiddenRounds(crmId));
  const chosen = new Set<string>();
  const rounds = (): Campaign[] => {
    const all = campOf(crmId);
    for (const { id } of all) if (!offered.has(id)) chosen.add(id);
    for (const { id } of all) offered.add(id);
    return all;
  };
  const share: Share = { state: "unknown", board: undefined, asked: false, sending: false, chosen };
  const view = () => shareView(brand(), rounds(), share);
  const sheet = openModal(view(), true);
  const draw = (): void => void (isShown(sheet) && redraw(sheet, view()));
  // Whoever presses has read what goes along, also what a colleague has just noted.
  drawnAlong.add(draw);
  onSheetEnd(() => drawnAlong.delete(draw));
  const opened: Opened = {
    crmId,
    share,
    brand,
    chosen: () => rounds().filter(({ id }) => chosen.has(id)),
    leftOut: () => rounds().flatMap(({ id }) => (chosen.has(id) ? [] : id)),
    close: () => closeModal(sheet),
    draw,
  };

  wireActions(sheet, {
    copy: () => void copyAddress(share.board?.url ?? boardOf(crmId)?.url),
    send: () => void (maySend(share) && run(opened, "공유하지 못했어요", () => send(opened))),
    async revoke() {
      if ((await sureToRevoke(opened)) && !share.sending)
        await run(opened, "끊지 못했어요", () => revoke(opened));
    },
    again() {
      share.asked = false;
      draw();
      void ask(opened);
    },
  });
  sheet.addEventListener("change", ({ target }) => {
    const box = target as HTMLInputElement;
    if (box.name !== "round") return;
    if (box.checked) chosen.add(box.value);
    else chosen.delete(box.value);
    $("#cp-send", sheet)?.toggleAttribute("disabled", !maySend(share));
  });
  void ask(opened);
}
