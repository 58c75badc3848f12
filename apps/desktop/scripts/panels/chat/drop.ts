import { base64Of } from "../../base/base64";
import { $, $$ } from "../../base/dom";
import { 조사 } from "../../base/korean";
import type { ShareCard } from "../../core/hooks";
import { untilDone } from "../../core/records/save";
import { server } from "../../core/server";
import { named } from "../../ui/fields/pick-files";
import { under } from "../../ui/hand/drag";
import { busy } from "../../ui/layers/busy";
import { toast } from "../../ui/layers/toast";
import { tellUnsent } from "./composer";
import { CARD } from "./drag";
import { slkFetch } from "./fetch";
import { slkPaintChans } from "./frame";
import { tellFailure } from "./load";
import { answerOf, delivered } from "./requests";
import { channelOf, placeNow, rememberChannel, SLK } from "./state";

const MOST = 5;
const LARGEST = 20 * 1024 * 1024;

/** A card as the server takes it. */
export const cardFor = (channel: string, { kind, title, rows, note, due, link }: ShareCard) => ({
  channel,
  kind,
  title,
  rows: rows.map(([k, v]) => ({ k, v })),
  note: note || "",
  due: due || "",
  link: link || "",
});

export const channelName = (channel: string): string => channelOf(channel)?.name ?? "채널";

/** Goes to a channel, out of any thread. */
export async function openChannel(id: string, force = false): Promise<void> {
  Object.assign(SLK, { cur: id, thread: "" });
  rememberChannel(id);
  slkPaintChans();
  await slkFetch(force).catch(tellFailure);
}

/** Asks anew for what stands in the channel, now that it has grown. */
async function lookAnew(channel: string): Promise<void> {
  SLK.msgCache.delete(channel);
  if (placeNow() === channel) await slkFetch(true).catch(tellFailure);
}

async function sendCard(channel: string, json: string): Promise<void> {
  let card: ShareCard;
  try {
    card = JSON.parse(json);
  } catch {
    return;
  }
  busy.on("슬랙으로 보내는 중", `#${channelName(channel)}`);
  try {
    await delivered(server.client?.slackShareCard?.(cardFor(channel, card)));
  } catch (error) {
    return tellUnsent(error, "카드");
  } finally {
    busy.off();
  }
  toast(`#${channelName(channel)} 에 보냈어요`);
  if (channel === SLK.cur) await lookAnew(channel);
  else await openChannel(channel, true);
}

async function sendFiles(channel: string, files: readonly File[]): Promise<void> {
  const name = channelName(channel);
  let sent = 0;
  busy.on("파일 보내는 중", `${조사(`#${name}`, "로")} 올리고 있어요`);
  for (const file of files.slice(0, MOST)) {
    if (file.size > LARGEST) {
      toast(`${조사(file.name, "은")} 20MB가 넘어요`);
      continue;
    }
    busy.step(file.name, sent, files.length);
    try {
      const dataBase64 = await base64Of(file);
      await answerOf(server.client?.slackUpload?.({ channel, filename: file.name, dataBase64 }));
      sent++;
    } catch (error) {
      await tellUnsent(error, "업로드");
    }
  }
  busy.off();
  if (!sent) return;
  toast(`#${name} 에 ${sent}개 보냈어요`);
  await lookAnew(channel);
}

const isForUs = ({ dataTransfer }: DragEvent): boolean =>
  !!dataTransfer && [CARD, "Files"].some((type) => dataTransfer.types.includes(type));

/** Takes cards and files: into the channel under the pointer, or else the one on show. */
export function slkWireDrop(): void {
  const panel = $("#slk");
  const mark = (at?: HTMLElement): void => {
    for (const channel of $$(".slk-i.over", panel ?? document))
      if (channel !== at) channel.classList.remove("over");
    at?.classList.add("over");
  };
  const leave = (): void => {
    panel?.classList.remove("drag");
    mark();
  };
  const channelAt = ({ clientX, clientY }: DragEvent) => under(clientX, clientY, ".slk-i");

  panel?.addEventListener("dragover", (event) => {
    if (!isForUs(event)) return;
    event.preventDefault();
    if (event.dataTransfer) event.dataTransfer.dropEffect = "copy";
    panel.classList.add("drag");
    mark(channelAt(event));
  });
  panel?.addEventListener("dragleave", ({ relatedTarget }) => {
    if (!panel.contains(relatedTarget as Node | null)) leave();
  });
  panel?.addEventListener("drop", (event) => {
    if (!isForUs(event)) return;
    event.preventDefault();
    // What lies below the panel takes cards and files of its own.
    event.stopPropagation();
    leave();
    const channel = channelAt(event)?.dataset.id || SLK.cur;
    if (!channel) return toast("먼저 채널을 골라주세요");
    const { dataTransfer } = event;
    const card = dataTransfer?.getData(CARD);
    const files = named(dataTransfer?.files ?? []);
    if (card) void sendCard(channel, card);
    else if (files.length) void untilDone(sendFiles(channel, files));
  });
  document.addEventListener("dragend", leave);
}
