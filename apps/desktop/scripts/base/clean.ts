import DOMPurify from "dompurify";
import { type Markup, raw } from "./html";

/** Removed with everything inside. Of other tags that go, the content stays. */
const WITH_CONTENT =
  "script style template noscript noembed noframes xmp plaintext title meta link iframe object embed " +
  "form input select textarea audio video svg math";

export interface Kept {
  /** The tags that stay, in small letters. */
  tags: readonly string[];
  /** The classes that stay. No other attribute does. */
  classes?: RegExp;
}

/**
 * Markup that was written elsewhere (a file, an answer, a page that people typed in), fit to be shown and stored. It is
 * read in a document of its own, where nothing loads and nothing runs.
 */
export function clean(markup: string, { tags, classes }: Kept): Markup {
  const kept = DOMPurify.sanitize(markup, {
    ALLOWED_TAGS: [...tags, "#text"],
    ALLOWED_ATTR: classes ? ["class"] : [],
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
    FORBID_CONTENTS: WITH_CONTENT.split(" "),
    RETURN_DOM: true,
  });
  for (const element of kept?.querySelectorAll("[class]") ?? []) {
    const own = [...element.classList].filter((name) => classes?.test(name));
    if (own.length) element.className = own.join(" ");
    else element.removeAttribute("class");
  }
  // Cleaned just above.
  return raw(kept?.innerHTML ?? "");
}
