import { $, write } from "../../base/dom";

/** Tells people who hear the page what others see at a glance. */
export const announce = (text: string): void => write($("#said"), text);
