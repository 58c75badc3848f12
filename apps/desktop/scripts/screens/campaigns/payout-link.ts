import { BACKEND_ERROR, BackendError } from "../../../backend/errors";
import { copyText } from "../../base/clipboard";
import { messageOf } from "../../base/errors";
import { once } from "../../core/once";
import { render } from "../../core/render";
import { server } from "../../core/server";
import { find } from "../../core/store";
import { payoutHasFor } from "../../domain/influencers/payouts";
import { letOut } from "../../domain/leaving/gate";
import { toast } from "../../ui/layers/toast";
import { linkWork } from "./performer";

const USUAL_DAYS = 14;

function failureText(error: unknown): string {
  const { code, status, message } =
    error instanceof BackendError ? error : { code: "", status: 0, message: String(error) };
  if (code === BACKEND_ERROR.UNAVAILABLE || /network|fetch|time-?out|timed out/i.test(message))
    return "서버 연결이 불안정합니다 — 잠시 뒤 다시 눌러 주세요";
  if (status === 401 || status === 403 || message.includes("권한"))
    return "이 링크를 만들 권한이 없어요 — PM 에게 요청해 주세요";
  return "링크를 만들지 못했어요 — 담당자에게 알려 주세요";
}

/** Asks the server for the address, which it alone can sign, and puts it on the clipboard. */
async function makeLink(performer: string, roundId: string): Promise<string> {
  const ask = server.client?.payoutLink;
  if (!ask) return "서버에 연결된 뒤에 만들 수 있어요";
  let isPlain = false;
  const reply = await ask(performer, roundId).catch((error) => {
    // An older server knows no rounds. Whatever else was wrong will be so again.
    isPlain = true;
    console.warn("[진행표]", messageOf(error));
    return ask(performer);
  });
  if (!reply?.url || !(await copyText(reply.url))) throw new Error("no address");
  return isPlain
    ? "링크를 복사했어요 — 다만 서버가 아직 회차를 못 받아, 폼에 프로그램·출연료가 예전 값으로 보여요"
    : `링크를 복사했어요 — ${find("influencers", performer)?.name ?? reply.name}님께 보내 주세요 · ${reply.days || USUAL_DAYS}일 유효`;
}

const castOf = (roundId: string) => find("influencers", find("campaigns", roundId)?.cast);

/** For whoever performs there by now. Where that is somebody else, the person is asked first. */
async function letOutLink(roundId: string): Promise<string> {
  const passed = await letOut({
    concerns: () => ({ campaigns: [roundId], influencers: [find("campaigns", roundId)?.cast ?? []].flat() }),
    make: () => castOf(roundId),
    pieces: ({ id, name }) => [{ id, name }],
    act: "복사",
  });
  if (!passed) return "";
  // Nobody is asked a second time for what the card shows from now on.
  const round = find("campaigns", roundId);
  return round && payoutHasFor(round, passed.made)
    ? "그 사이 정산 정보가 도착했어요"
    : makeLink(passed.made.id, roundId);
}

/** The link by which the performer of a round hands in what they are paid by. */
export async function payoutLink(roundId: string): Promise<void> {
  if (!castOf(roundId)) return;
  const work = once(linkWork(roundId), () => letOutLink(roundId).catch(failureText));
  render();
  toast((await work) ?? "");
  render();
}
