import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Frame, Page } from "playwright-core";
import { LOOPBACK_PORTS } from "../../../contracts/ids";
import { isRecord } from "../../../contracts/values";
import { blank, emptyPage } from "./chromium-start";

const PORTS = LOOPBACK_PORTS.map(String);

/** What the page keeps on this device, text by key. */
type Kept = Record<string, string>;

const read = (text: string): unknown => {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
};

const nameOf = (entry: unknown): string => JSON.stringify((isRecord(entry) && entry.id) || entry);

/** Lists and tables are joined, what is older first; of a single value, the newer one counts. */
function joined(newer: string, older: string): string {
  const [one, other] = [read(newer), read(older)];
  if (Array.isArray(one) && Array.isArray(other)) {
    const known = new Set(one.map(nameOf));
    return JSON.stringify([...other.filter((entry) => !known.has(nameOf(entry))), ...one]);
  }
  return isRecord(one) && isRecord(other) ? JSON.stringify({ ...other, ...one }) : newer;
}

/** Run in a page. What finds no room stays where it is. */
function store(entries: [string, string][]): string[] {
  return entries.flatMap(([key, text]) => {
    try {
      localStorage.setItem(key, text);
      return key;
    } catch {
      return [];
    }
  });
}

function remove(keys: string[]): void {
  for (const key of keys) localStorage.removeItem(key);
}

/**
 * Browsers keep what a page writes down by its port, which is another one while some program holds the usual. So that
 * drafts and the trash are there all the same, they move along before the page loads. Nothing stays behind: an old
 * copy would bring back what has been sent or deleted since.
 */
export async function bringWriting(page: Page, address: string, folder: string): Promise<void> {
  const note = join(folder, "port");
  const before = await readFile(note, "utf8").catch(() => "");
  const here = URL.parse(address);
  if (!here || here.port === before || !PORTS.includes(here.port)) return;

  // Whoever listens at the other ports now is never asked.
  const others = PORTS.filter((port) => port !== here.port);
  const frames = others.map((port) => `<iframe src="http://${here.hostname}:${port}" hidden></iframe>`);
  await page.route("**/*", (route) => {
    const isHere = new URL(route.request().url()).port === here.port;
    return route.fulfill({ contentType: "text/html", body: isHere ? emptyPage(frames.join("")) : "" });
  });
  const open = async (): Promise<Map<string, Frame>> => {
    await page.goto(here.href);
    return new Map(page.frames().map((frame) => [new URL(frame.url()).port, frame]));
  };
  // The browser writes down what a page has stored as it is left, and otherwise seconds later.
  const leave = () => page.goto(blank());
  try {
    const all: Kept = {};
    const left = new Set<string>();
    const places = await open();
    for (const port of new Set([before, ...PORTS])) {
      const kept: Kept = (await places.get(port)?.evaluate(() => ({ ...localStorage }))) ?? {};
      for (const [key, text] of Object.entries(kept)) {
        all[key] = all[key] ? joined(all[key], text) : text;
        if (port !== here.port) left.add(key);
      }
    }
    if (left.size) {
      const stored = await page.evaluate(store, Object.entries(all));
      await leave();
      const emptied = await open();
      await Promise.all(others.map((port) => emptied.get(port)?.evaluate(remove, stored)));
      for (const key of stored) left.delete(key);
    }
    await leave();
    if (!left.size) await writeFile(note, here.port);
  } finally {
    await page.unroute("**/*");
  }
}
