/** Templates that leave as a designed page. Their own text is what programs show that draw no pages. */
const DESIGNS: Readonly<Record<string, string>> = {
  "t-cold": "assets/mail-cold.html",
  "t-warm": "assets/mail-warm.html",
  "t-followup": "assets/mail-followup.html",
  "t-processA-inf": "assets/mail-influencer.html",
};

export const hasHTMLTemplate = (templateId: string | undefined): boolean =>
  !!templateId && Object.hasOwn(DESIGNS, templateId);

const loaded = new Map<string, Promise<string | undefined>>();

async function load(address: string): Promise<string | undefined> {
  try {
    const answer = await fetch(address);
    return answer.ok ? await answer.text() : undefined;
  } catch {
    return undefined;
  }
}

/** The design of a template, for `mailFill`. One that could not be read stays away until the next start. */
export async function loadMailHTML(templateId: string | undefined): Promise<string | undefined> {
  const address = templateId && hasHTMLTemplate(templateId) ? DESIGNS[templateId] : undefined;
  if (!address) return undefined;
  const page = loaded.get(address) ?? load(address);
  loaded.set(address, page);
  return page;
}
