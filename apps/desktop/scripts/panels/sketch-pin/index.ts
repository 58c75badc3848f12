import { $ } from "../../base/dom";
import { holdsDrafts } from "../../core/drafts";
import { fillHooks } from "../../core/hooks";
import { go } from "../../core/navigation";
import { drawnAlong } from "../../core/render";
import { wireActions } from "../../ui/hand/actions";
import { installPinFrame, skPin } from "./frame";
import { paint, removeNote } from "./list";
import { input, wireInput } from "./write";

if ($("#skp")) {
  installPinFrame();
  wireInput();
  wireActions($("#skp-list"), { del: (id) => void removeNote(id) });
  $("#skp-go")?.addEventListener("click", () => void go("sketch"));
  drawnAlong.add(paint);
  holdsDrafts("스케치", () => !!input()?.value.trim());
  fillHooks({ skPin, skPinPaint: paint });
}
