import type { MagazineIssue } from "../../../../../../contracts";
import { BACKEND_ERROR, BackendError } from "../../../../backend/errors";
import { pad } from "../../../base/dates";
import { LINE_BROKEN, overBreaks, SERVER_LOCKED } from "../../../core/records/over-breaks";
import { changeAll, resending, saveText } from "../../../core/records/save";
import { sync } from "../../../core/records/sync";
import { server } from "../../../core/server";
import { DB, find } from "../../../core/store";
import { letOut } from "../../../domain/leaving/gate";
import { feedOf, isPublic, issueOf, type Sent } from "../../../domain/magazine/issue";
import {
  type Magazine,
  type MagItem,
  type MagPicture,
  mgDeck,
  mgImageExt,
} from "../../../domain/magazine/magazine";
import { busy } from "../../../ui/layers/busy";
import { staysHere } from "../video";
import { baker } from "./bake";

/** Sends everything that readers see of an issue, then the issue, then the public list. Fails where one fails. */
export async function sendIssue(mag: Magazine, id: string): Promise<void> {
  const deck = mgDeck(mag);
  const items = mag.items.filter(isPublic);
  const video = mag.video && !staysHere(mag.video) ? mag.video : null;
  const pictures = items.flatMap(({ img, logo }) => [img, logo]).filter(Boolean).length;
  const total = Number(!!video) + Number(!!mag.poster) + pictures + mag.shots.length + deck.length;
  let done = 0;

  const client = () => {
    const { magazineUpload, magazinePublishFeed } = server.client ?? {};
    if (!magazineUpload || !magazinePublishFeed) throw new Error("로그인이 끝났어요");
    return { magazineUpload, magazinePublishFeed };
  };
  const send = (label: string, name: string, file: Blob, type: string): Promise<string> => {
    const before = done++;
    busy.step(label, before, total);
    // A film takes minutes: people see that it moves.
    const progress = (share: number): void =>
      busy.step(`${label} · ${Math.round(share * 100)}%`, before + share, total);
    return overBreaks(() => client().magazineUpload(id, name, file, type, progress), {
      broken: (why) => busy.step(why),
    });
  };

  const sendPicture = async (picture: MagPicture | null, label: string, name: string, type: string) =>
    picture &&
    send(label, `${name}.${mgImageExt(picture.file.type)}`, picture.file, picture.file.type || type);
  const sendItem = async ({ img, logo }: MagItem, at: number) => ({
    img: await sendPicture(img, `아이템 ${at + 1}`, `item-${at}`, "image/jpeg"),
    logo: await sendPicture(logo, `브랜드 로고 ${at + 1}`, `logo-${at}`, "image/png"),
  });

  const sent: Sent = { items: new Map(), shots: [], slides: [] };
  if (video) {
    const ending = /\.(mp4|mov|webm)$/i.exec(video.name)?.[1]?.toLowerCase() ?? "mp4";
    sent.video = await send("커버 영상", `cover.${ending}`, video.file, video.file.type);
  }
  if (mag.poster) sent.poster = await send("커버 컷", "poster.jpg", mag.poster.file, "image/jpeg");
  const addresses = new Map<string, Awaited<ReturnType<typeof sendItem>>>();
  for (const item of items) addresses.set(item.id, await sendItem(item, mag.items.indexOf(item)));
  sent.items = addresses;
  for (const [at, shot] of mag.shots.entries()) {
    const label = `장면 ${at + 1}/${mag.shots.length}`;
    // An issue does without one of its scenes.
    sent.shots.push(await sendPicture(shot, label, `shot-${pad(at)}`, "image/jpeg").catch(() => null));
  }
  const bake = baker(mag);
  for (const [at, slide] of deck.entries()) {
    const label = `슬라이드 ${at + 1}/${deck.length} 굽는 중`;
    busy.step(label, done, total);
    const image = await bake(slide);
    if (image) sent.slides.push(await send(label, `slide-${pad(at)}.jpg`, image, "image/jpeg"));
  }

  busy.step("발행 목록 갱신", total, total);
  const issue = issueOf(mag, id, sent);
  await overBreaks(() => keep(issue));
  // The list replaces the public one, and colleagues have published too.
  const passed = await letOut({
    concerns: () => ({ magazineIssues: "all" }),
    make: () => feedOf(DB.magazineIssues),
    pieces: () => [],
  });
  if (passed) await client().magazinePublishFeed(passed.made);
}

const heldUp = () => resending().find(({ collection }) => collection === "magazineIssues");

/** An issue that waits for the line will still arrive, so its run waits too: given up, it would stand in no public list. */
async function keep(issue: MagazineIssue): Promise<void> {
  // Changed again meanwhile, it would be told as a new failure each time.
  if (heldUp()) await sync().flush();
  const outcome = heldUp()
    ? "waiting"
    : await changeAll((step) => {
        if (find("magazineIssues", issue.id))
          step.change("magazineIssues", issue.id, (record) => void Object.assign(record, issue));
        else step.add("magazineIssues", issue);
      });
  if (outcome === "waiting") {
    // Refused on its way, it has no line to wait for.
    const why = heldUp()?.why;
    if (why === BACKEND_ERROR.INTERNAL) throw new BackendError(BACKEND_ERROR.INTERNAL);
    busy.step(why === BACKEND_ERROR.READ_ONLY ? SERVER_LOCKED : LINE_BROKEN);
    throw new BackendError(BACKEND_ERROR.UNAVAILABLE);
  }
  if (outcome !== "taken") throw new Error(saveText(outcome, "", "저장하지 못했어요"));
}
