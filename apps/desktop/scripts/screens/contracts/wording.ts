import { clean } from "../../base/clean";
import type { Markup } from "../../base/html";

const TAGS = "h1 h2 h3 p div ol ul li b strong i em u br span table thead tbody tr th td".split(" ");
const CLASSES = /^(?:ct-[a-z0-9-]+|k)$/;

/**
 * Wording that was written here, fit to be shown: everybody with this menu can write it, and a PM reads it, who may ask
 * for people's real numbers. Tables stay, and the looks that the company's own wording carries.
 */
export const cleanWording = (wording: string): Markup => clean(wording, { tags: TAGS, classes: CLASSES });
