// What this installation tells the page before its scripts run; what was set earlier wins. The desktop shell
// answers this address itself, with the company server it was set up for.
globalThis.KVOS_BACKEND_CONFIG = { dataProvider: "api", ...globalThis.KVOS_BACKEND_CONFIG };
