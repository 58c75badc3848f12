import { DECK_ASSET_JS, DECK_DATA_RE, DECK_TPL, getDeck } from "../../domain/materials/deck";
import { introHTML } from "./retired/intro";

const PICTURES_RE = /<script src="[^"]*deck-assets(?:\.js)?"><\/script>/;

/**
 * The company introduction with the company's own texts, as one document that needs nothing but its font from outside.
 * Without the record or its template, the older one does.
 */
export function deckHTML(): string {
  const deck = getDeck();
  if (!deck || !DECK_TPL) return introHTML(true);
  // A text may hold the end of a script, and signs that mean something where text is replaced.
  const data = JSON.stringify(deck).replaceAll("<", "\\u003c");
  return DECK_TPL.replace(PICTURES_RE, (own) =>
    DECK_ASSET_JS ? `<script>${DECK_ASSET_JS}</script>` : own,
  ).replace(DECK_DATA_RE, () => `<script id="data">const DATA = ${data};</script>`);
}
