import { newRecord } from "../../../../../contracts/new-record";
import { today } from "../../base/dates";
import { html } from "../../base/html";
import { S } from "../../core/store";
import { saveForm } from "../../pieces/record-form";
import { chips, chosenChips, wireOneChip } from "../../ui/fields/chips";
import { onSubmit } from "../../ui/fields/form";
import { closeButton, openModal } from "../../ui/layers/sheet";
import { openFolder } from "./state";

const GLYPHS = ["📁", "🎨", "📑", "🖼️", "📝", "📦", "🎯", "💡", "📊", "🔖"];
const HUES = [
  [212, "파랑"],
  [150, "초록"],
  [28, "주황"],
  [330, "분홍"],
  [262, "보라"],
  [0, "빨강"],
] as const;

export function newFolderModal(): void {
  const parent = openFolder();
  const colours = HUES.map(([hue, title]) => ({
    value: String(hue),
    title,
    label: html`<span class="dot" style="--k:hsl(${hue} 60% 50%)"></span>${title}`,
  }));
  const sheet =
    openModal(html`<form><h2 class="mdl-t">새 폴더</h2><p class="mdl-s">아이콘과 색으로 한눈에 구분되게</p>
    <label><span class="lbl">이름</span><input class="field" name="name" maxlength="120" autocomplete="off" data-focus></label>
    <span class="lbl">아이콘</span>${chips(
      "glyph",
      GLYPHS.map((glyph) => ({ value: glyph, label: glyph })),
      GLYPHS[0] ?? "",
    )}
    <span class="lbl">색</span>${chips("hue", colours, String(HUES[0][0]))}
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">만들기</button></div></form>`);
  wireOneChip(sheet, "glyph");
  wireOneChip(sheet, "hue");
  onSubmit(sheet, (field) => {
    const [glyph, hue] = [chosenChips(sheet, "glyph")[0], Number(chosenChips(sheet, "hue")[0])];
    const fields = { name: field("name") || "새 폴더", parent, glyph, hue, at: today(), by: S.me };
    const seen = newRecord("files", { type: "folder", ...fields });
    const words = ["폴더를 만들었어요", "서버가 받지 않아 만들지 못했어요"] as const;
    return saveForm(sheet, "files", { seen, isNew: true }, () => {}, words);
  });
}
