import { CT_CAST_NAMES } from "../../../../../../contracts";
import { $ } from "../../../base/dom";
import { findOrTell } from "../../../core/records/missing";
import { change, saveText } from "../../../core/records/save";
import { keep } from "../../../core/records/sync";
import { sendWriting, writeInto } from "../../../core/records/writing";
import { render } from "../../../core/render";
import { find, S } from "../../../core/store";
import { ctTplUsedBy, renewContract } from "../../../domain/contracts/contract";
import { wireActions } from "../../../ui/hand/actions";
import { askText } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";
import { insertPill, wireWording } from "./surface";
import { askToTurn } from "./template";
import { isReady, names } from "./view";

const PAUSE_MS = 400;
let pause: ReturnType<typeof setTimeout> | undefined;

/** The template has each letter at once; it is sent when the hand rests. */
function write(id: string, text: string, seen: string): void {
  const template = find("ctTemplates", id);
  if (template && template.body !== seen && template.body !== text)
    keep({
      why: "replaced",
      name: "ctTemplates",
      record: structuredClone(template) as never,
      fields: ["body"],
    });
  const isThere = writeInto("ctTemplates", id, (one) => {
    one.body = text;
    renewContract(one);
  });
  if (!isThere) toast("그 사이 삭제된 항목이에요");
  clearTimeout(pause);
  pause = setTimeout(() => void sendWriting("ctTemplates", id), PAUSE_MS);
}

const isForCast = (name: string): boolean => CT_CAST_NAMES.includes(name);

async function rename(id: string): Promise<void> {
  const template = findOrTell("ctTemplates", id);
  const name = template && (await askText("틀 이름", template.name));
  if (!name) return;
  const toCast = isForCast(name);
  const { length } = ctTplUsedBy(id);
  if (length && toCast !== isForCast(template.name) && !(await askToTurn(length, toCast))) return;
  await change("ctTemplates", id, (one) => {
    one.name = name;
    renewContract(one);
  });
}

async function turnStatus(id: string): Promise<void> {
  const template = findOrTell("ctTemplates", id);
  if (!template) return;
  const ready = !isReady(template);
  const outcome = await change("ctTemplates", id, (one) => {
    one.status = ready ? "ready" : "draft";
    renewContract(one);
  });
  toast(saveText(outcome, ready ? "완성으로 표시했어요" : "다시 작성 중이에요"));
}

export function wireTemplate(view: HTMLElement, id: string, signal: AbortSignal): void {
  const written = $(".ct-write", view);
  if (written)
    wireWording(
      written,
      {
        id,
        read: () => find("ctTemplates", id)?.body ?? "",
        write: (text, seen) => write(id, text, seen),
        pills: names,
      },
      signal,
    );
  wireActions(
    view,
    {
      back() {
        S.ctTpl = undefined;
        void sendWriting("ctTemplates", id);
        render();
      },
      rename: () => void rename(id),
      status: () => void turnStatus(id),
      hole(_, { dataset: { key = "" } }) {
        if (!insertPill(written, key, names(key))) toast("먼저 글에서 넣을 자리를 눌러 주세요");
      },
    },
    signal,
  );
  // The caret stays in the wording while a value is chosen for it.
  $(".panel", view)?.addEventListener(
    "mousedown",
    (event) => {
      if ((event.target as Element).closest("[data-a=hole]")) event.preventDefault();
    },
    { signal },
  );
}
