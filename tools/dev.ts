/** The page in the example company, redrawn as you save: `npm run dev [-- --port N]`. */
import { parseArgs } from "node:util";
import { createServer } from "vite";
import { exampleCompany } from "./example-company";

const { port } = parseArgs({ options: { port: { type: "string" } } }).values;
const server = await createServer({
  plugins: [exampleCompany()],
  server: port ? { port: Number(port), strictPort: true } : {},
});
await server.listen();
server.printUrls();
server.bindCLIShortcuts({ print: true });
