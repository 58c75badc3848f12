// @ts-check
// The application's own window: its marks, its bridge, and what may open beside or instead of the page.

const LEAST = { width: 1080, height: 700 };
/** With Ctrl or Cmd these open windows of the browser: new, private, source, downloads, history. F1 opens its help. */
const BROWSER_KEYS = ["KeyN", "KeyT", "KeyU", "KeyJ", "KeyH"];

/** @type {(name: string, values: unknown[]) => Promise<any>} */
const shell = Reflect.get(globalThis, "kvosShell");
Reflect.deleteProperty(globalThis, "kvosShell");

// Frames inside the page get nothing.
if (window === window.top && shell) {
  const deliver = offerBridge(shell);
  Object.defineProperty(globalThis, Symbol.for("kvos.deliver"), { value: deliver });

  globalThis.KVOS_DESKTOP = true;
  addEventListener("DOMContentLoaded", () => {
    globalThis.KVOS_DESKTOP = true;
    document.body.classList.add("desktop");
  });

  /** @param {string | URL} [address] */
  const openBeside = (address) => {
    if (address) shell("window.open", [new URL(address, document.baseURI).href]).catch(() => {});
    return null;
  };
  window.open = openBeside;

  /** Links that ask for a window of their own. */
  const followLink = (/** @type {MouseEvent} */ event) => {
    const link = event.target instanceof Element ? event.target.closest("a[href]") : null;
    if (!(link instanceof HTMLAnchorElement) || event.defaultPrevented || link.hasAttribute("download"))
      return;
    const beside =
      event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey || /^_blank$/i.test(link.target);
    if (event.button > 1 || !beside) return;
    event.preventDefault();
    openBeside(link.href);
  };
  addEventListener("click", followLink);
  addEventListener("auxclick", followLink);

  /** What would replace the page goes to the shell before the page is asked whether it may be left. */
  navigation.addEventListener("navigate", (event) => {
    const { url } = event.destination;
    const own = /^https?:/.test(url) && new URL(url).origin === location.origin;
    if (own || !event.cancelable || event.downloadRequest !== null) return;
    event.preventDefault();
    shell("window.leave", [url]).catch(() => {});
  });

  // While it prints, the page stands still as if it hung.
  addEventListener("beforeprint", () => void shell("window.printing", [true]).catch(() => {}));
  addEventListener("afterprint", () => void shell("window.printing", [false]).catch(() => {}));

  /** A file dropped beside a drop zone would replace the application. */
  const refuseFiles = (/** @type {DragEvent} */ event) => {
    if (event.defaultPrevented || !event.dataTransfer?.types.includes("Files")) return;
    if (event.target instanceof HTMLInputElement && event.target.type === "file") return;
    event.preventDefault();
    event.dataTransfer.dropEffect = "none";
  };
  addEventListener("dragover", refuseFiles);
  addEventListener("drop", refuseFiles);

  addEventListener("keydown", (event) => {
    const opens = (event.ctrlKey || event.metaKey) && BROWSER_KEYS.includes(event.code);
    if (opens || event.code === "F1") event.preventDefault();
  });

  addEventListener("resize", () => {
    const tooSmall = outerWidth < LEAST.width || outerHeight < LEAST.height;
    const fits = screen.availWidth >= LEAST.width && screen.availHeight >= LEAST.height;
    if (tooSmall && fits && outerWidth > 0)
      resizeTo(Math.max(outerWidth, LEAST.width), Math.max(outerHeight, LEAST.height));
  });
}
