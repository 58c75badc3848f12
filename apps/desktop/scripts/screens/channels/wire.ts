/*
 * Connects the buttons of the channels screen: adding and editing open the dialog, while renaming
 * a group rewrites its name on each member.
 */
import { change, saveText } from "../../core/records/save";
import { DB } from "../../core/store";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { askText } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";
import { chModal } from "./dialog";

async function renameGroup(before: string): Promise<void> {
  const name = await askText("그룹 이름 변경", before, {
    desc: `${before} 그룹의 모든 채널에 적용됩니다`,
    ok: "저장",
    max: 80,
  });
  if (!name || name === before) return;
  // Collected after the answer, so channels that joined the group while the question stood open
  // are renamed too.
  const members = DB.channels.filter(({ group }) => group === before).map(({ id }) => id);
  const rename = () =>
    change("channels", members, (channel) => {
      channel.group = name;
    });
  // A colleague may have renamed it first.
  const outcome = members.length ? await rename() : "gone";
  toast(saveText(outcome, "그룹 이름을 바꿨어요", "서버가 받지 않아 바꾸지 못했어요"));
}

/**
 * `add` is wrapped so that no id reaches `chModal`, which would then look for an existing channel.
 */
const actions: Actions = { add: () => chModal(), edit: chModal, rename: renameGroup };

export const wireChannels = (view: HTMLElement, signal: AbortSignal): void =>
  wireActions(view, actions, signal);
