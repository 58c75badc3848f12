import { html, type Markup, raw } from "../../base/html";

/** Keeps search engines away: only those who were sent its address should find the page. */
export const UNLISTED = html`<meta name="robots" content="noindex,nofollow">`;

/** A whole page that carries its own style sheet. Its font stands last: what comes before is read meanwhile. */
export const page = (title: string, looks: string, body: Markup, font?: string): string =>
  html`<!doctype html>
<html lang="ko">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
${UNLISTED}
<title>${title}</title>
<style>${
    // Built from the sheet beside the page.
    raw(looks)
  }</style>
</head>
<body>${body}
${font && html`<link rel="stylesheet" href="${font}">`}</body>
</html>`.text;
