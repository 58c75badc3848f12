import { html, type Markup, raw } from "../scripts/base/html";
import { ending } from "./markup/ending";
import { dock, header, inquiry, rail, wordmark } from "./markup/layers";
import { pictograms } from "./markup/pieces";
import { planner } from "./markup/planner";
import { story } from "./markup/story";
import { FONT } from "./settings";

/** One file that needs nothing else: its font alone comes from outside, and nobody waits for it. */
export const salesPlanPage = (styles: string, script: string): string =>
  // Both are built from the files beside this one.
  page(raw(styles), raw(script.replaceAll("</script", "<\\/script"))).text;

const page = (styles: Markup, script: Markup): Markup => html`<!doctype html>
<html lang="ko">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="robots" content="noindex,nofollow">
<meta name="description" content="업종과 목표를 고르면 영상에서 구매까지 이어지는 벤타 캠페인 플랜을 바로 보여드립니다.">
<title>VANTU | 조회수는 당연, 판매까지 설계</title>
<style>${styles}</style>
</head>
<body>
${pictograms}
<a class="skip" href="#planner">내 플랜으로 바로 가기</a>
${header}${rail}
<main id="top">${story}${planner}${ending}</main>
${dock}
<footer class="foot"><div class="wrap"><b class="wordmark">${wordmark}</b><p>조회수 다음을 만듭니다</p></div></footer>
${inquiry}
<script>${script}</script>
<link rel="stylesheet" href="${FONT}">
</body>
</html>
`;
