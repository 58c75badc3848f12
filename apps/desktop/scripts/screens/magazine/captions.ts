import { hasName } from "../../base/contact";
import { once } from "../../core/once";
import { render } from "../../core/render";
import { S } from "../../core/store";
import {
  type Magazine,
  type MagItem,
  MG_KINDS,
  magInit,
  mgAssign,
  mgCat,
} from "../../domain/magazine/magazine";
import { aiJSON, askAI } from "../../tools/ask-ai";
import { toast } from "../../ui/layers/toast";
import { DRAFTING } from "./view";

const LONGEST = 220;

const itemLine = ({ brand, name, price, desc }: MagItem): string =>
  [brand, name, price].filter(Boolean).join(" ") + (desc && ` — ${desc}`);

function promptFor(mag: Magazine): string {
  const title = [mag.sub1, mag.sub2].filter(Boolean).join(" ") || mag.title || "미정";
  const pages = mgAssign(mag).map(({ page, items }, at) => {
    const question = page.k === "qa" ? ` 질문:${page.q1 || "-"}` : "";
    return `${at + 2}장(${MG_KINDS[page.k].n}${question}): ${items.map(itemLine).join(" / ") || "아이템 없음"}`;
  });
  return `너는 셀럽 패션 캐러셀 매거진 「벤타(V·MAGAZINE)」의 에디터야. 각 장의 아래쪽에 들어갈 캡션을 써 줘.
말투: 친구에게 말하듯 반말 ("~했어", "~이야", "~돋보이지?"). 캡션마다 2~3문장, 130자 이내. 과장된 광고 표현은 쓰지 말고, 아래에 적힌 사실만 말해.
주제: ${mgCat(mag)}
제목: ${title}
${pages.join("\n")}
JSON만 출력해. 형식: {"caps": ["첫 줄의 캡션", "다음 줄의 캡션", …]} — 위에 적힌 장의 순서대로, 캡션이 어울리지 않는 장은 빈 문자열로.`;
}

async function draft(): Promise<void> {
  const mag = magInit();
  // Pages come and go while the assistant thinks, and people write.
  const asked = mag.pages.map(({ id, cap }) => ({ id, cap }));
  const asking = askAI(promptFor(mag), { system: "JSON만 출력한다." });
  render();
  try {
    const { caps } = aiJSON(await asking) as { caps?: unknown };
    if (!Array.isArray(caps)) throw new Error("The reply holds no captions.");
    asked.forEach(({ id, cap }, at) => {
      const page = mag.pages.find((one) => one.id === id);
      const written = caps[at];
      if (page?.cap === cap && typeof written === "string") page.cap = written.slice(0, LONGEST);
    });
    toast("픽셈 초안을 채웠어요 — 검수 후 고쳐 쓰세요");
  } catch {
    toast("초안 생성에 실패했어요 — 직접 입력해 주세요");
  }
}

/** Asks the assistant for the captions of all pages. */
export async function draftCaptions(): Promise<void> {
  if (!magInit().items.some(({ name }) => hasName(name))) return toast("아이템 정보를 먼저 채워 주세요");
  await once(DRAFTING, draft);
  if (S.route === "mag") render();
}
