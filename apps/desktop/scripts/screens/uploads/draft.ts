import { render } from "../../core/render";
import { S } from "../../core/store";
import { BMS } from "../../domain/words";
import { aiJSON, askAI } from "../../tools/ask-ai";
import { toast } from "../../ui/layers/toast";
import { type UploadDraft, type UploadForm, uploadForm, uploadTitle } from "./state";

const promptFor = (brand: string, title: string): string =>
  `당신은 한국의 유튜브·인스타그램 채널 「${brand}」의 콘텐츠 마케터입니다. 아래 영상의 게시글 초안을 써 주세요.
영상 제목: ${title}
마크다운 없이 JSON 하나로만 답하세요. 키는 다음과 같습니다.
titles: 눈길을 끄는 제목 3개, caption: 2~4문장의 본문, hashtags: "#"으로 시작하는 태그 7개, thumbnail: 썸네일 문구`;

const texts = (value: unknown): string[] => (Array.isArray(value) ? value.map(String) : []);
/** Some models answer them as one text: "#그래놀라 #저당". */
const tags = (value: unknown): string[] =>
  typeof value === "string" ? value.split(/[\s,]+|(?=#)/).filter(Boolean) : texts(value);

function draftIn(reply: string): UploadDraft {
  const { titles, caption, hashtags, thumbnail } = aiJSON(reply) as Record<keyof UploadDraft, unknown>;
  const draft = {
    titles: texts(titles),
    caption: String(caption ?? ""),
    hashtags: tags(hashtags),
    thumbnail: String(thumbnail ?? ""),
  };
  if (!draft.caption && !draft.titles.length) throw new Error("The reply holds no draft.");
  return draft;
}

/** Asks the assistant for words around the title. The person goes on writing meanwhile. */
export async function askForDraft(): Promise<void> {
  const form = uploadForm();
  const title = uploadTitle(form).trim();
  if (!title) return toast("제목을 먼저 입력해 주세요");
  if (form.draft === "asked") return;
  form.draft = "asked";
  render();
  try {
    form.draft = draftIn(await askAI(promptFor(BMS[form.bm]?.name ?? "", title)));
  } catch {
    form.draft = "failed";
  }
  if (S.route === "upload") render();
}

export function takeTitle(at: number): void {
  const form = uploadForm();
  if (typeof form.draft !== "object") return;
  form.title = form.draft.titles[at];
  render();
  toast("제목을 반영했어요");
}

/**
 * The text with a draft below what the person has written themselves. It takes the place of the last one, unless somebody
 * has written in that: then it is theirs.
 */
function withDraft(form: UploadForm, draft: string): string {
  const { body, taken } = form;
  form.taken = draft;
  const at = taken ? body.lastIndexOf(taken) : -1;
  if (!taken || at < 0) return [body.trim(), draft].filter(Boolean).join("\n\n");
  return body.slice(0, at) + draft + body.slice(at + taken.length);
}

export function takeBody(): void {
  const form = uploadForm();
  if (typeof form.draft !== "object") return;
  const { caption, hashtags } = form.draft;
  form.body = withDraft(form, [caption, hashtags.join(" ")].filter(Boolean).join("\n\n"));
  render();
  toast("본문에 적용 — 검수 후 발행하세요");
}
