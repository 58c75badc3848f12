import { createHash } from "node:crypto";
import {
  PP_PRESETS,
  type ProgramKey,
  programKeyByChannel,
  programRows,
  SCENE_FALLBACK,
  sceneNames,
  type WireRecord,
} from "../../contracts";
import type { Company } from "../company";
import { changeByServer } from "../records/changes";

/** As long as a machine takes to read a licence and to write a draft. */
const TAKES_MS = 20_000;

/** The first of what was typed: a draft that repeated all of it would be as long as the form again. */
const text = (value: unknown): string =>
  String(value ?? "")
    .trim()
    .slice(0, 200);

/** What a licence would say. No machine reads here: it follows from the form, always the same for one brand. */
function licenceOf(form: WireRecord): WireRecord {
  const brand = text(form.brand).split(" ")[0] ?? "";
  const number = createHash("sha256").update(brand).digest().readUInt16BE();
  return {
    bizState: "ok",
    bizInfoFrom: "license",
    bizInfo: {
      name: `주식회사 ${brand}`,
      representative: form.contact,
      bizNum: `000-81-${String(number).padStart(5, "0")}`,
      address: `서울특별시 예시구 문의로 ${(number % 90) + 1}`,
    },
  };
}

const LINES = (product: string, usp: string) => [
  [`(거리를 걷다가 마주친 출연자에게 묻는다)`, `요즘 제일 손이 자주 가는 게 뭐예요?`],
  [
    `(가방에서 제품을 꺼내 화면 가까이 보여준다)`,
    `이거요, ${product}! ${usp ? `${usp}, 그래서 매일 써요.` : "하루에 제일 먼저 찾아요."}`,
  ],
  [`(제품을 든 채 손을 흔든다)`, `여러분은 요즘 뭐 쓰세요? 댓글로 알려 주세요!`],
];

/** A draft in the form in which the machine writes them: scene by scene, with the days of the shoot at the end. */
function draftOf(form: WireRecord): WireRecord {
  const product = text(form.product);
  const usp = text(form.usp).split(/\n| · /)[0] ?? "";
  if (!product || !usp) return { scriptState: "nousp" };
  const channels = Array.isArray(form.channels) ? form.channels : [];
  const key: ProgramKey = channels.map((name) => programKeyByChannel(text(name))).find(Boolean) ?? "pklook";
  const lines = LINES(product, usp);
  const scenes = (sceneNames(programRows(key)) ?? SCENE_FALLBACK).slice(0, lines.length);
  return {
    scriptState: "ok",
    scriptFormat: PP_PRESETS[key].n,
    script: [
      `예시 초안 · ${text(form.brand)} ${product}`,
      ...scenes.map((name, index) => `씬 ${index + 1}. ${name}\n${lines[index]?.join("\n")}`),
      "촬영 일정\n기획 3일 · 촬영 1일 · 편집 5일",
    ].join("\n\n"),
  };
}

function notesOf(form: WireRecord): WireRecord {
  const product = text(form.product) || "제품";
  return {
    marketing: {
      target: `(예시) 사기 전에 ${product} 후기부터 찾아보는 20~30대`,
      insight: "설명보다 쓰는 순간을 보여줄 때 저장이 늘어납니다",
      hook: "하루에 제일 먼저 찾는 것",
      caution: text(form.caution) || "효능을 단정하는 표현은 피해 주세요",
      recommend: [{ name: PP_PRESETS.pklook.n, why: "일상 장면에 자연스럽게 들어갑니다" }],
    },
  };
}

/** Everything that the server finds out by itself about an advertiser's form. */
export function readingsOf(form: WireRecord): WireRecord {
  const attachments = (form.attachments ?? []) as { kind: string; state: string }[];
  const hasLicence = attachments.some(({ kind, state }) => kind.includes("사업자") && state === "uploaded");
  return { ...(hasLicence ? licenceOf(form) : { bizState: "nofile" }), ...draftOf(form), ...notesOf(form) };
}

/** Reads each new inquiry some time after it came in, as a machine would, also one that a stop of the server met. */
export class Readings {
  readonly #timers = new Map<string, NodeJS.Timeout>();

  constructor(private readonly company: Company) {
    for (const { record } of company.collections.of("inquiries").living()) this.expect(String(record.id));
  }

  /** Creators' applications have nothing to read. */
  expect(id: string): void {
    const record = this.company.collections.of("inquiries").get(id)?.record;
    if (record?.source !== "form" || record.bizState) return;
    this.#timers.set(id, setTimeout(() => this.#read(id), TAKES_MS).unref());
  }

  /** Reads at once what is still to be read. */
  finish(): void {
    for (const id of [...this.#timers.keys()]) this.#read(id);
  }

  stop(): void {
    for (const timer of this.#timers.values()) clearTimeout(timer);
    this.#timers.clear();
  }

  #read(id: string): void {
    clearTimeout(this.#timers.get(id));
    this.#timers.delete(id);
    const record = this.company.collections.of("inquiries").getLiving(id)?.record;
    if (record) changeByServer(this.company, "inquiries", id, readingsOf(record));
  }
}
