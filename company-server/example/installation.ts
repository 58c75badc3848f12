/**
 * What only the example company has: a number that takes people off its text messages. Server and page read it once,
 * with their settings, so it has to be there before anything else is loaded.
 */
const INSTALLATION = { smsUnsubNumber: "0800001004" };
Object.assign(globalThis, { KVOS_INSTALLATION: INSTALLATION });

/** The same for a page, to be run before its own scripts. */
export const INSTALLATION_SCRIPT = `globalThis.KVOS_INSTALLATION = ${JSON.stringify(INSTALLATION)};\n`;
