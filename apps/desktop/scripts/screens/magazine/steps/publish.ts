import { html, type Markup } from "../../../base/html";
import { type Magazine, MG_TARGETS, mgCat, mgDeck, mgLeft } from "../../../domain/magazine/magazine";
import { chips } from "../../../ui/fields/chips";
import { issueFact, textField } from "./fields";

const IN_QUEUE = "실제 렌더링과 플랫폼 게시는 서버 작업이 필요해요. 지금은 구성안이 발행 큐에 등록됩니다.";

/** The web has the issue at once; where others publish it, it waits for them. */
function aboutTargets({ targets }: Magazine): string {
  if (!targets.includes("web")) return IN_QUEUE;
  const others = targets.length > 1 ? " 다른 채널은 구성안이 발행 큐에 등록됩니다." : "";
  return `웹 매거진에는 누르는 즉시 공개됩니다.${others}`;
}

/** What the issue is called, where it goes, and what goes there. */
export function publishStep(mag: Magazine, isPublishing: boolean): Markup {
  const spare = Math.max(0, mgLeft(mag));
  const targets = Object.entries(MG_TARGETS).map(([value, label]) => ({ value, label }));
  return html`<section class="card pad mg-pub"><span class="lbl">매거진 제목</span>${textField("title", "매거진 제목", mag.title)}
    <span class="lbl">발행 채널</span>${chips("mg-targets", targets, mag.targets)}
    <div class="kv below">${issueFact("분류", mgCat(mag))}${issueFact("슬라이드", `${mgDeck(mag).length}장`)}${issueFact("아이템", `${mag.items.length}개${spare ? ` · 미배치 ${spare}개` : ""}`)}${issueFact("채널", mag.targets.map((target) => MG_TARGETS[target]).join(" · ") || "미선택")}</div>
    ${spare > 0 && html`<p class="tip warn below">배치되지 않은 아이템 ${spare}개가 있습니다</p>`}
    <button type="button" class="btn pri lg full below" id="mg-pub" data-a="publish"${isPublishing && html` disabled aria-busy="true"`}>${isPublishing ? "발행 중…" : "발행 큐에 등록"}</button>
    <p class="hint">${aboutTargets(mag)}</p></section>`;
}
