import { $, write } from "../../base/dom";
import { holdsDrafts } from "../../core/drafts";
import { fillHooks } from "../../core/hooks";
import { go } from "../../core/navigation";
import { onPersonChange } from "../../core/person";
import { drawnAlong } from "../../core/render";
import { wireActions } from "../../ui/hand/actions";
import { installPinFrame, skPin } from "./frame";
import { paint, removeNote } from "./list";
import { forgetRun } from "./state";
import { input, showRun, wireInput } from "./write";

if ($("#skp")) {
  installPinFrame();
  wireInput();
  wireActions($("#skp-list"), { del: (id) => void removeNote(id) });
  $("#skp-go")?.addEventListener("click", () => void go("sketch"));
  drawnAlong.add(paint);
  holdsDrafts("스케치", () => !!input()?.value.trim());
  onPersonChange(() => {
    forgetRun();
    showRun();
    const field = input();
    if (field) field.value = "";
    for (const part of ["#skp-list", "#skp-n"]) write($(part), "");
  });
  fillHooks({ skPin, skPinPaint: paint });
}
