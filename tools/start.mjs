// `npm start`, and what the system runs for a kvos:// link.
import { register } from "tsx/esm/api";

register();
await import("./start.ts");
