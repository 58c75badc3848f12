import { readFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";

const DESIGN = join(dirname(fileURLToPath(import.meta.url)), "design.html");

/** What each design says after its greeting. All else is the same, so that the company says the same of itself. */
const OPENINGS = {
  cold: "코바리의 콘텐츠를 좋게 봐 주셔서 감사합니다.",
  warm: "회신 주셔서 감사합니다. 말씀 나눈 내용을 반영해 진행 가능한 방향을 아래에 정리했습니다.",
  followup:
    "지난번에 보내드린 제안을 다시 보시기 편하도록 한 번 더 전해드립니다. 편하실 때 회신 부탁드립니다.",
  influencer:
    "<b>{{brand}}</b>에 어울리는 인플루언서 라인업을 먼저 골라 보았습니다. 아래 라인업을 중심으로 한 제안이며, 브랜드 상황에 맞춰 조정할 수 있습니다.",
};
type DesignName = keyof typeof OPENINGS;
export const DESIGN_NAMES = Object.keys(OPENINGS) as DesignName[];

/** Rows that only a mail about performers has. */
const LINEUP = /<!-- lineup -->\n([\s\S]*)<!-- \/lineup -->\n/;

export async function mailDesign(name: DesignName): Promise<string> {
  const design = await readFile(DESIGN, "utf8");
  return design.replace("{{opening}}", OPENINGS[name]).replace(LINEUP, name === "influencer" ? "$1" : "");
}
