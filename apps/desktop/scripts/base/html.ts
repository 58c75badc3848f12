/**
 * Markup that escapes by itself. Everything that draws takes `Markup`, never text, so a value that nobody
 * escaped does not compile.
 */
export class Markup {
  constructor(readonly text: string) {}
  toString(): string {
    return this.text;
  }
}

type Value = Markup | string | number | bigint | null | undefined | false | readonly Value[];

const ESCAPES: Record<string, string> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&#39;",
};

/** Text for markup. An absent value is the empty text. */
export function esc(value: unknown): string {
  if (value === null || value === undefined) return "";
  const text = String(value);
  return /[&<>"']/.test(text) ? text.replace(/[&<>"']/g, (sign) => ESCAPES[sign] ?? sign) : text;
}

function insert(value: Value): string {
  if (value instanceof Markup) return value.text;
  if (Array.isArray(value)) return value.map(insert).join("");
  return value === false ? "" : esc(value);
}

/** Template tag: inserted text is escaped, inserted markup and lists of it stand as they are. */
export function html(parts: TemplateStringsArray, ...values: Value[]): Markup {
  let text = parts[0] ?? "";
  for (let i = 0; i < values.length; i++) text += insert(values[i]) + (parts[i + 1] ?? "");
  return new Markup(text);
}

/** Only for markup that was cleaned just before; say by what, in a comment beside the call. */
export const raw = (text: string): Markup => new Markup(text);

export const nothing = new Markup("");

/** Pieces joined by a separator, as `Array.join` does for text. */
export function joined(pieces: readonly Value[], between: Value): Markup {
  return new Markup(pieces.map(insert).join(insert(between)));
}

const SAFE_SCHEMES = new Set(["http:", "https:", "mailto:", "tel:"]);

/** The address when it may stand in a link made from data, else the empty text. */
export function safeHref(address: unknown): string {
  try {
    const url = new URL(String(address ?? "").trim());
    return SAFE_SCHEMES.has(url.protocol) ? url.href : "";
  } catch {
    return "";
  }
}

/** A colour that came with a record: hexadecimal forms only, so that it cannot carry other styles. */
export function safeColor(color: unknown): string {
  const text = String(color ?? "").trim();
  return /^#(?:[0-9a-f]{3,4}|[0-9a-f]{6}|[0-9a-f]{8})$/i.test(text) ? text : "#888";
}

/** A picture that came with a record, fit for `url("…")`: an https address or inline image data. */
export function safePicture(address: unknown): string {
  const text = String(address ?? "").trim();
  // Most people have none, and the browser is slow to say that it is no address.
  if (!text) return "";
  if (/^data:image\/(?:png|jpeg|gif|webp|avif);base64,[A-Za-z0-9+/=]+$/.test(text)) return text;
  const href = safeHref(text);
  const encode = (sign: string) => `%${sign.charCodeAt(0).toString(16)}`;
  return href.startsWith("https:") ? href.replace(/["'()\\]/g, encode) : "";
}
