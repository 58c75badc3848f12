// Opens the application. Until it has a window of its own: the development page on example data.
import { createServer } from "vite";

const server = await createServer({ server: { open: Boolean(process.env.DISPLAY) } });
await server.listen();
console.log(`KVOS: ${server.resolvedUrls?.local[0]}`);
