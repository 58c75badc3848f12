import { clean } from "../../base/clean";
import type { Markup } from "../../base/html";

const CT_TAGS = "h1 p div ol ul li b strong br span".split(" ");
const CT_CLASSES = /^ct-[a-z0-9]+$/;

/** Wording that a file brought along: text in its paragraphs. Tables and links leave theirs. */
export const ctSafeBody = (markup: string): Markup => clean(markup, { tags: CT_TAGS, classes: CT_CLASSES });

const TAGS = [...CT_TAGS, ..."h2 h3 i em u table thead tbody tr th td".split(" ")];
const CLASSES = /^(?:ct-[a-z0-9-]+|k)$/;

/**
 * Wording that was written here, fit to be shown: everybody with this menu can write it, and a PM reads it, who may ask
 * for people's real numbers. Tables stay, and the looks that the company's own wording carries.
 */
export const cleanWording = (wording: string): Markup => clean(wording, { tags: TAGS, classes: CLASSES });
