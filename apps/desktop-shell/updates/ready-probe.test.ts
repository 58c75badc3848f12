// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { READY_PROBE } from "./update-control";

const styles = "<style>a{}</style>".repeat(3);
const drawn = { render() {} };

test.each([
  ["the sign-in shows", styles, drawn, "", "", true],
  ["the application is open", styles, drawn, "display:none", "app on", true],
  ["neither shows", styles, drawn, "display:none", "app", false],
  ["the scripts did not run", styles, undefined, "", "app on", false],
  ["the styles are missing", "", drawn, "", "app on", false],
])("%s", (_, head, facade, login, app, ready) => {
  document.head.innerHTML = head;
  document.body.innerHTML = `<div id="app" class="${app}"></div><section id="login" style="${login}"></section>`;
  Object.assign(globalThis, { OS: facade });
  // biome-ignore lint/security/noGlobalEval: this is how the window asks its page.
  expect(globalThis.eval(READY_PROBE)).toBe(ready);
});
