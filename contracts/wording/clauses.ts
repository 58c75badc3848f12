/** Contracts are markup of a few plain tags, so that staff can change any word and a PDF looks like the screen. */
export const title = (text: string): string => `<h1 class="ct-h1">${text}</h1>`;
export const text = (line: string): string => `<p class="ct-p">${line}</p>`;
export const clauseHeading = (line: string): string => `<p class="ct-b">${line}</p>`;
export const clauseNote = (line: string): string => `<p class="ct-s">${line}</p>`;

/** Numbered here, so that an article that is added moves the others on. */
export const articles = (...all: readonly (readonly [topic: string, ...body: string[]])[]): string[] =>
  all.flatMap(([topic, ...body], index) => [`<p class="ct-a">제${index + 1}조 [${topic}]</p>`, ...body]);

export const table = (...rows: readonly (readonly [label: string, value: string])[]): string => {
  const lines = rows.map(([label, value]) => `<tr><td class="k">${label}</td><td>${value}</td></tr>`);
  return `<table class="ct-t"><tbody>${lines.join("")}</tbody></table>`;
};

export const party = (...lines: string[]): string =>
  `<div class="ct-party">${lines.map(text).join("")}</div>`;
