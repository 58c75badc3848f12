import type { Brand } from "../../../../../../contracts";
import { $ } from "../../../base/dom";
import { messageOf } from "../../../base/errors";
import { 조사 } from "../../../base/korean";
import { findOrTell } from "../../../core/missing";
import { render } from "../../../core/render";
import { flushUnsent, untilDone } from "../../../core/save";
import { server } from "../../../core/server";
import { find } from "../../../core/store";
import { boardOf, boardPut, campTakeShips, warn } from "../../../domain/campaigns/boards";
import { campOf } from "../../../domain/campaigns/round";
import { wireActions } from "../../../ui/actions";
import { askOk } from "../../../ui/ask";
import { closeModal, modalOpen, openModal, redrawModal } from "../../../ui/sheet";
import { copyAndTell, toast } from "../../../ui/toast";
import { type Built, buildRows } from "./rows";
import { linkView, maySend, type Share, shareView } from "./view";

const EACH_MS = 1200;
const TOLD = 60;
const reason = (error: unknown): string => messageOf(error).slice(0, TOLD);

async function copyAddress(url: string | undefined): Promise<void> {
  if (url) await copyAndTell(url, "주소를 복사했어요");
}

function campLinkSheet(brand: Brand, url: string): void {
  const sheet = openModal(linkView(brand, url), true);
  wireActions(sheet, { copy: () => void copyAddress(url) });
}

/** What did not go along is told after the good news, one after the other. */
function tellGaps({ failed, empty }: Built): void {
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

/** Sends the chosen rounds. The server keeps the address while the board is open, and makes a new one else. */
async function publish(brand: Brand, chosen: ReadonlySet<string>) {
  const { client } = server;
  if (!client?.publishCrmBoard) throw new Error("이 버전에서는 공유할 수 없어요 · 앱을 업데이트해 주세요");
  // The server knows a new round, or another performer, only once it has them.
  await flushUnsent();
  const built = await buildRows(
    campOf(brand.id).filter(({ id }) => chosen.has(id)),
    brand,
  );
  const { id, brand: name, contact } = brand;
  const { board, shipments } = await client.publishCrmBoard(id, {
    brand: name,
    contact: contact || "",
    rows: built.rows,
  });
  // The address is for the person who has asked for it, not for the next one at this window.
  if (client !== server.client) return undefined;
  if (!board?.url) throw new Error("서버가 주소를 돌려주지 않았어요");
  campTakeShips(shipments);
  boardPut(id, board);
  return { board, built };
}

/** The window in which an advertiser's board is opened, brought up to date and closed. */
export function campShare(crmId: string): void {
  const found = findOrTell("crm", crmId);
  if (!found) return;
  const brandNow = (): Brand => find("crm", crmId) ?? found;
  const share: Share = {
    state: "unknown",
    board: undefined,
    asked: false,
    sending: false,
    chosen: new Set(campOf(crmId).map(({ id }) => id)),
  };
  const view = () => shareView(brandNow(), campOf(crmId), share);
  const sheet = openModal(view(), true);
  // A late answer neither opens a closed window again nor draws over another one.
  const isOpen = (): boolean => sheet.isConnected && modalOpen();
  const draw = (): void => void (isOpen() && redrawModal(sheet, view(), draw));

  async function ask(): Promise<void> {
    const { client } = server;
    let told: Pick<Share, "state" | "board"> = { state: "unknown", board: undefined };
    try {
      if (client?.connected && client.crmBoard) {
        const { board, shipments } = await client.crmBoard(crmId);
        if (client !== server.client) return;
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

  async function send(): Promise<void> {
    if (!maySend(share)) return;
    share.sending = true;
    draw();
    try {
      const sent = await untilDone(publish(brandNow(), share.chosen));
      if (!sent) return;
      const { board, built } = sent;
      const isNew = share.board?.token !== board.token;
      if (isOpen()) closeModal();
      if (!isNew) render();
      // Over a sheet that was opened meanwhile, it would take that one's place.
      if (isNew && !modalOpen()) campLinkSheet(brandNow(), board.url);
      else toast(isNew ? "주소를 만들었어요" : "진행표를 갱신했어요");
      tellGaps(built);
    } catch (error) {
      toast(`공유하지 못했어요 — ${reason(error)}`);
      share.sending = false;
      draw();
    }
  }

  async function revoke(): Promise<void> {
    const sure = await askOk(`${brandNow().brand} 공유를 끊을까요?`, {
      desc: `광고주가 주소를 열면 "닫혔습니다" 만 보입니다.\n다시 열 수는 있지만 그때는 새 주소예요 — 지금 주소는 영영 닫힙니다.`,
      ok: "끊기",
      danger: true,
    });
    if (!sure || share.sending) return;
    share.sending = true;
    draw();
    try {
      if (!server.client?.revokeCrmBoard)
        throw new Error("이 버전에서는 공유할 수 없어요 · 앱을 업데이트해 주세요");
      await server.client.revokeCrmBoard(crmId);
      boardPut(crmId, null);
      if (isOpen()) closeModal();
      render();
      toast("공유를 끊었어요");
    } catch (error) {
      toast(`끊지 못했어요 — ${reason(error)}`);
      share.sending = false;
      draw();
    }
  }

  wireActions(sheet, {
    copy: () => void copyAddress(share.board?.url ?? boardOf(crmId)?.url),
    send: () => void send(),
    revoke: () => void revoke(),
    again() {
      share.asked = false;
      draw();
      void ask();
    },
  });
  sheet.addEventListener("change", ({ target }) => {
    const box = target as HTMLInputElement;
    if (box.name !== "round") return;
    if (box.checked) share.chosen.add(box.value);
    else share.chosen.delete(box.value);
    $("#cp-send", sheet)?.toggleAttribute("disabled", !maySend(share));
  });
  void ask();
}
