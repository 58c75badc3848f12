import { $, fill } from "../../base/dom";
import { messageOf } from "../../base/errors";
import { html } from "../../base/html";
import { isSecure } from "../../tools/settings/chat";
import { askConnectUrl, type Standing } from "./requests";

/**
 * The address at which the person allows the connection. Windows open only within a press, so it is asked for before:
 * as soon as something is on show that leads there.
 */
let prepared: string | undefined;

/** Takes it: each is good for one connection. */
export function takeUrl(): string | undefined {
  const url = prepared;
  prepared = undefined;
  return url;
}

export async function slkPrepUrl(): Promise<string | undefined> {
  try {
    const url = await askConnectUrl();
    prepared = isSecure(url) ? url : undefined;
  } catch (error) {
    console.warn("[슬랙 연결주소]", messageOf(error));
    prepared = undefined;
  }
  return prepared;
}

/** Tells of a connection that may read and not write. */
export function slkNotice({ missing = [] }: Standing): void {
  const bar = $("#slk-note");
  bar?.toggleAttribute("hidden", !missing.length);
  if (!missing.length) return;
  void slkPrepUrl();
  fill(
    bar,
    html`<div class="grow">메시지를 보내려면 <b>다시 연결</b>해야 해요<div class="note">연결하면 내 이름으로 보내집니다</div></div><button type="button" class="btn sm pri" data-a="relink">다시 연결</button>`,
  );
}
