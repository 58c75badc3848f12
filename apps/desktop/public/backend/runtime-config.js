// What this installation tells the page before its scripts run. The desktop shell answers this address itself,
// with the company server it was set up for. What was set earlier wins.
globalThis.KVOS_BACKEND_CONFIG = {
  dataProvider: "api",
  api: { baseUrl: "https://api.kovarin.example" },
  ...globalThis.KVOS_BACKEND_CONFIG,
};
