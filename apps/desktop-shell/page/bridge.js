// @ts-check
// Runs in the application's page before the page's own scripts.

/** @typedef {import("../../../contracts/bridge").BridgeRequests} BridgeRequests */
/** @typedef {import("../../../contracts/bridge").BridgeEvents} BridgeEvents */
/** @typedef {import("../../../contracts/bridge").BridgeGlobals} BridgeGlobals */

/**
 * Offers the seven groups to the page. Gives back the function that hands them the shell's events.
 * @param {(name: string, values: unknown[]) => Promise<any>} request
 * @returns {(name: string, value: unknown) => void}
 */
// biome-ignore lint/correctness/noUnusedVariables: the script of the window or the tab follows in the same scope.
function offerBridge(request) {
  /** @type {Map<string, Set<(value: any) => void>>} */
  const listeners = new Map();

  /**
   * @template {keyof BridgeRequests} N
   * @param {N} name
   * @returns {(...values: Parameters<BridgeRequests[N]>) => Promise<ReturnType<BridgeRequests[N]>>}
   */
  const ask =
    (name) =>
    (...values) =>
      request(name, values);

  /**
   * @template {keyof BridgeEvents} N
   * @param {N} name
   * @returns {(listener: (value: BridgeEvents[N]) => void) => () => void}
   */
  const on = (name) => (listener) => {
    const own = listeners.get(name) ?? new Set();
    listeners.set(name, own.add(listener));
    return () => void own.delete(listener);
  };

  /** Names, code and a short message: what a record holds never leaves the page this way. @param {any} failure */
  const trimmed = (failure) => {
    /** @param {unknown} value @param {number} most */
    const cut = (value, most) => String(value ?? "").slice(0, most);
    const error = failure?.error && typeof failure.error === "object" ? failure.error : failure;
    return {
      collection: cut(failure?.collection, 60),
      operation: cut(failure?.operation, 30),
      error: {
        code: cut(error?.code || error?.name, 80),
        message: cut(typeof error === "string" ? error : error?.message, 300),
      },
    };
  };

  /** @type {BridgeGlobals} */
  const groups = {
    kvosLink: { onOpen: on("kvosLink.onOpen") },
    kvosSession: {
      get: ask("kvosSession.get"),
      set: ask("kvosSession.set"),
      setLocked: ask("kvosSession.setLocked"),
    },
    kvosOidc: { open: ask("kvosOidc.open"), onCallback: on("kvosOidc.onCallback") },
    kvosPDF: { make: ask("kvosPDF.make") },
    kvosDesktop: {
      info: ask("kvosDesktop.info"),
      networkProbe: ask("kvosDesktop.networkProbe"),
      reportSaveFailure: (failure) => request("kvosDesktop.reportSaveFailure", [trimmed(failure)]),
      calendar: ask("kvosDesktop.calendar"),
    },
    kvosUpdate: {
      version: ask("kvosUpdate.version"),
      buildDate: ask("kvosUpdate.buildDate"),
      platform: ask("kvosUpdate.platform"),
      check: ask("kvosUpdate.check"),
      apply: ask("kvosUpdate.apply"),
      install: ask("kvosUpdate.install"),
      onStatus: on("kvosUpdate.onStatus"),
    },
    kvosPyxi: {
      health: ask("kvosPyxi.health"),
      ask: ask("kvosPyxi.ask"),
      cancel: ask("kvosPyxi.cancel"),
      growthStatus: ask("kvosPyxi.growthStatus"),
      upstreamBundle: ask("kvosPyxi.upstreamBundle"),
      markUpstreamSynced: ask("kvosPyxi.markUpstreamSynced"),
      applyMotherGenome: ask("kvosPyxi.applyMotherGenome"),
      prepare: ask("kvosPyxi.prepare"),
      onStatus: on("kvosPyxi.onStatus"),
    },
  };
  for (const [name, group] of Object.entries(groups))
    Object.defineProperty(globalThis, name, { value: Object.freeze(group), enumerable: true });

  return (name, value) => {
    for (const listener of [...(listeners.get(name) ?? [])]) {
      try {
        listener(value);
      } catch (error) {
        console.error(error);
      }
    }
  };
}
