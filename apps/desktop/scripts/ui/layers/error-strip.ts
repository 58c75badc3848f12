/**
 * Shows every uncaught error of the page along the foot of the window, so that a silent failure in an installed
 * build can be seen and copied. Imported before anything else; stands alone so that nothing can break it.
 */
const UNKNOWN = "알 수 없음";

let strip: HTMLElement | undefined;

function report(kind: string, message: string, place = ""): void {
  if (!strip?.isConnected) {
    strip = document.createElement("div");
    strip.className = "errs";
    strip.setAttribute("role", "alert");
    strip.title = "눌러서 복사 · 두 번 누르면 닫기";
    strip.addEventListener("click", copy);
    strip.addEventListener("dblclick", () => strip?.remove());
    document.body.append(strip);
  }
  const text = `[${kind}] ${message}${place && `  @ ${place}`}`;
  // An error in a draw comes with every draw, and one line is enough.
  if ([...strip.children].some((line) => line.textContent === text)) return;
  const line = document.createElement("div");
  line.className = "errs-l";
  line.textContent = text;
  strip.append(line);
}

function copy(): void {
  const text = [...(strip?.children ?? [])].map((line) => line.textContent).join("\n");
  // Without a clipboard, or when it refuses, there is nothing better to do; a report would only call for another.
  navigator.clipboard?.writeText(text).catch(() => {});
}

function quietly(run: () => void): void {
  try {
    run();
  } catch {
    // An error while reporting an error would report itself for ever.
  }
}

const ownMessage = (thrown: unknown): string =>
  String((thrown as { message?: unknown } | null | undefined)?.message ?? "");

window.addEventListener("error", (event) =>
  quietly(() => {
    const file = event.filename?.split(/[?#]/)[0]?.split("/").pop();
    report("오류", ownMessage(event.error) || event.message || UNKNOWN, file && `${file}:${event.lineno}`);
  }),
);

window.addEventListener("unhandledrejection", (event) =>
  quietly(() => report("처리 안 된 실패", ownMessage(event.reason) || String(event.reason ?? "") || UNKNOWN)),
);

export {};
