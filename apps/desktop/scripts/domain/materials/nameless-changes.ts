import { device } from "../../base/device";
import { askPick } from "../../ui/layers/ask";
import { DECK_ON_DEVICE } from "./deck";
import { changesIn, changeText, type DeckChange } from "./deck-entries";

/** Earlier versions kept unsent changes for the computer, not for their writer. */
const NAMELESS = "kovi8:deck-unsent";

/** The copy from that time shows them to everybody, so it goes. */
export function namelessChanges(): DeckChange[] {
  const changes = changesIn(device.read(NAMELESS));
  device.remove(changes.length ? DECK_ON_DEVICE : NAMELESS);
  return changes;
}

/**
 * Nothing tells any more who wrote them, and nobody's name may stand under them unasked. True when the present person
 * sends them. Until somebody has decided, they wait.
 */
export async function askWhoseTheyAre(changes: readonly DeckChange[]): Promise<boolean> {
  const way = await askPick(
    `${changes.length}가지가 아직 서버에 안 올라갔어요`,
    [
      { value: "send", label: "지금 다시 보내기" },
      { value: "drop", label: "지우기", danger: true },
    ],
    {
      desc: `이 컴퓨터에서 회사소개서에 적은 내용이에요. 누가 적었는지는 남아 있지 않아요.\n${changes.map(changeText).join("\n")}`,
      no: "나중에",
    },
  );
  if (way) device.remove(NAMELESS);
  return way === "send";
}
