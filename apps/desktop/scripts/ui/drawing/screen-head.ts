import { html, type Markup } from "../../base/html";

interface More {
  /** Small facts above the name. */
  over?: Markup;
  look?: string;
}

/** The head of a screen: its name, what it is for, and at the right what is done with all of it, the main step last. */
export const screenHead = (
  name: string,
  about: Markup | string,
  tools?: Markup | false,
  { over, look = "row head" }: More = {},
): Markup =>
  html`<div class="${look}"><div class="grow">${over}<h1 class="h1">${name}</h1><div class="sub">${about}</div></div>${tools}</div>`;
