// `npm start`, and what the system runs for a kvos:// link.
import "./setup.mjs";

const { register } = await import("tsx/esm/api");
register();
await import("./start.ts");
