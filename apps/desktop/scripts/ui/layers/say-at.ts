import { togglePop } from "./popup";
import { toast } from "./toast";

const LONG_ENOUGH_MS = 6000;

/** Says at a field what came of the text in it. Whoever writes on in the next one is not held up. */
export function sayAt(field: Element, text: string): void {
  const panel = document.createElement("p");
  panel.className = "pop pop-say";
  panel.role = "alert";
  panel.textContent = text;
  document.body.append(panel);
  const stop = new AbortController();
  const end = (): void => stop.abort();
  let isRead = false;
  const seen = new IntersectionObserver(([entry]) => {
    if (entry?.isIntersecting) {
      isRead = true;
      return;
    }
    // The note goes when its field leaves the window. Whoever has left that with its screen hears of it all the same.
    end();
    if (!isRead) toast(text);
  });
  const timer = setTimeout(end, LONG_ENOUGH_MS);
  togglePop(field, panel, {
    signal: stop.signal,
    onClose() {
      seen.disconnect();
      clearTimeout(timer);
      panel.remove();
    },
  });
  seen.observe(field);
}
