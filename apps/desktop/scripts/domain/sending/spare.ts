import { dotted, firstOf } from "../../base/korean";
import { askPick } from "../../ui/layers/ask";

/** Those on a list who may not want to hear from us. */
interface Doubtful<One> {
  onHold: readonly One[];
  optedOut?: readonly One[];
  /** A list so long that the server leaves out who has opted out, whatever is answered here. */
  isMany?: boolean;
}

const NAMED = 8;

/**
 * Asks whether they stay out, before the question that always comes. Gives who does; nothing when the list is not to be
 * sent at all. Some may have asked for this very offer, so everybody can be written to.
 */
export async function askWhomToSpare<One extends object>(
  people: readonly One[],
  { onHold, optedOut = [], isMany = false }: Doubtful<One>,
  nameOf: (one: One) => string,
): Promise<readonly One[] | undefined> {
  const held = onHold.filter((one) => !optedOut.includes(one));
  const doubtful = new Set([...optedOut, ...held]);
  if (!doubtful.size) return [];
  const named = (what: string, some: readonly One[]) =>
    some.length > 0 && `${what} — ${firstOf(some.map(nameOf), "곳", NAMED)}`;
  const rest = people.length - doubtful.size;
  const kinds = dotted(optedOut.length > 0 && "수신거부", held.length > 0 && "보류");
  const way = await askPick<"spare" | "everybody">(
    `${kinds} ${doubtful.size}곳이 명단에 있어요`,
    [
      rest > 0
        ? { value: "spare", label: "빼고 보내기", desc: `나머지 ${rest}곳에만 보내요` }
        : { value: "spare", label: "보내지 않기" },
      {
        value: "everybody",
        label: rest > 0 ? "모두에게 보내기" : "그래도 보내기",
        desc:
          optedOut.length > 0 && isMany
            ? "수신거부한 곳은 서버가 자동으로 제외해요"
            : "이번 제안을 직접 요청한 곳일 때만 고르세요",
      },
    ],
    { desc: [named("수신거부", optedOut), named("보류", held)].filter(Boolean).join("\n") },
  );
  if (way === "everybody") return [];
  return way && rest > 0 ? [...doubtful] : undefined;
}
