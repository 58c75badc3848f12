import { sayAt } from "../layers/say-at";
import { isInput } from "./field-text";

/** Browsers cut off what a field has no room for, and say nothing: a colleague would get half of a pasted briefing. */
document.addEventListener("paste", (event) => {
  const { target, clipboardData, defaultPrevented } = event;
  if (defaultPrevented || !(target instanceof Element && isInput(target)) || target.maxLength < 0) return;
  const { value, maxLength, selectionStart, selectionEnd } = target;
  const copied = clipboardData?.getData("text/plain").replace(/\r\n/g, "\n").trimEnd() ?? "";
  const kept = value.length - ((selectionEnd ?? 0) - (selectionStart ?? 0));
  if (kept + copied.length > maxLength) sayAt(target, `${maxLength}자까지만 들어가서 뒤가 잘렸어요`);
});
