import { html, raw } from "hono/html";
import type { z } from "zod";
import { ERROR_CODES } from "../../contracts";
import { readForm, UPLOAD_LIMIT } from "../bodies";
import { Refusal } from "../errors";
import type { App, Call } from "../http";
import type { Part, Refused } from "./pages";

/**
 * Forms of people outside the company. One that is refused comes back as it was typed, with the reason beside the field,
 * whatever refused it: so a form is sent to the address at which its page stands.
 */

/** What the browser knows to fill in. */
const FILLS = { email: "email", tel: "tel" } as const;
/** The largest file of a form. */
export const FILE_MB = 20;
const FILES = `사진이나 PDF · ${FILE_MB}MB까지`;
const PHOTO = /\.(avif|bmp|gif|hei[cf]|jpeg|png|tiff|webp)$/;

/** What a file of a form is by its name, if it is a photo or a PDF. Browsers do not know the photos of every telephone. */
export function fileTypeOf(name: string): string | undefined {
  const ending = name
    .toLowerCase()
    .replace(/\.(?:jpe?g|jfif)$/, ".jpeg")
    .replace(/\.tif$/, ".tiff");
  const [, photo] = PHOTO.exec(ending) ?? [];
  return photo ? `image/${photo}` : ending.endsWith(".pdf") ? "application/pdf" : undefined;
}

interface FieldOptions {
  type?: "text" | "email" | "tel" | "date" | "file" | "area";
  placeholder?: string;
  inputmode?: "numeric";
  /** A form is not sent without it, unless this is false. */
  required?: boolean;
  /** What stands there at first. */
  value?: string;
}

/** Draws the fields of a page. */
export function fieldsOf(c: Call) {
  const refused: Refused | undefined = c.env?.refused;
  const typed = (name: string, value = ""): string => {
    const own = refused?.typed.get(name);
    return typeof own === "string" ? own : value;
  };

  /** Beside a field: what was wrong with it, or what belongs there. A browser forgets the files that were chosen. */
  const about = (name: string, isFile: boolean): Part | "" => {
    const fault = refused?.faults[name];
    if (fault) return html`<small class="fault">${fault}</small>`;
    if (!isFile) return "";
    const chosen = refused?.typed.get(name);
    return chosen instanceof File && chosen.name
      ? html`<small class="fault">${chosen.name}: 한 번 더 골라 주세요.</small>`
      : html`<small>${FILES}</small>`;
  };

  return {
    typed,
    /** A box that is not ticked sends nothing: what it began with says no more about a form that was sent. */
    isTicked: (name: string, atFirst = false): boolean => (refused ? typed(name) === "on" : atFirst),
    hidden: (name: string, value: string): Part =>
      html`<input type="hidden" name="${name}" value="${typed(name, value)}">`,

    /** A labelled field. */
    field(
      label: string,
      name: string,
      { type = "text", placeholder = "", inputmode, required = true, value }: FieldOptions = {},
    ): Part {
      const isFile = type === "file";
      const more = raw(
        [
          required && " required",
          inputmode && ` inputmode="${inputmode}"`,
          isFile && ` accept="image/*,.pdf"`,
          type in FILLS && ` autocomplete="${FILLS[type as keyof typeof FILLS]}"`,
          refused?.faults[name] && ` aria-invalid="true" autofocus`,
        ]
          .filter(Boolean)
          .join(""),
      );
      const own = typed(name, value);
      const box =
        type === "area"
          ? html`<textarea name="${name}" placeholder="${placeholder}"${more}>${own}</textarea>`
          : html`<input type="${type}" name="${name}" placeholder="${placeholder}" value="${isFile ? "" : own}"${more}>`;
      return html`<label class="field">${label}${box}${about(name, isFile)}</label>`;
    },
  };
}

export type Fields = ReturnType<typeof fieldsOf>;

const inWords = ({ code, input }: { code: string; input?: unknown }): string => {
  if (input === undefined || input === "") return "빈칸을 채워 주세요.";
  return code === "too_big" ? "너무 깁니다. 조금 줄여 주세요." : "다시 확인해 주세요.";
};

/** Refuses a form for what is wrong with its fields, by their names. */
export const refuseForm = (faults: Readonly<Record<string, string>>): Refusal =>
  new Refusal(
    ERROR_CODES.INVALID_ARGUMENT,
    Object.entries(faults)
      .map(([name, fault]) => (name ? `${name}: ${fault}` : fault))
      .join(" · "),
    faults,
  );

/** The fields of a form as the schema wants them, or a refusal that says beside each what is wrong. */
export function checkedForm<Schema extends z.ZodType>(schema: Schema, fields: unknown): z.infer<Schema> {
  const { success, data, error } = schema.safeParse(fields, { error: inWords });
  if (success) return data;
  const faults: Record<string, string> = {};
  for (const { path, message } of error.issues) faults[String(path[0] ?? "")] ??= message;
  throw refuseForm(faults);
}

/** What somebody typed, also into a form that was refused before it was read. */
async function typedIn(c: Call): Promise<FormData | undefined> {
  if (!c.get("typed")) await readForm(c, { limit: UPLOAD_LIMIT }).catch(() => {});
  return c.get("typed");
}

/** The page of a refused form, as it was typed. Nothing where none was sent, or its address has no page. */
export async function formAgain(app: App, c: Call, refusal: Refusal): Promise<Response | undefined> {
  if (c.req.method !== "POST") return undefined;
  const typed = await typedIn(c);
  if (!typed) return undefined;
  const { message, faults, status } = refusal;
  const refused: Refused = { typed, message, faults };
  const page = await app.request(c.req.url, { headers: { Accept: "text/html" } }, { ...c.env, refused });
  return page.ok ? new Response(page.body, { status, headers: page.headers }) : undefined;
}
