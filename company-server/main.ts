import "./example/installation";
import { parseArgs } from "node:util";
import { exampleAnswer } from "./example/assistant";
import { listen } from "./listen";
import { USUAL_FOLDER, USUAL_PORT } from "./place";
import { createServer } from "./server";

const USAGE = `npm run server -- [--port ${USUAL_PORT}] [--data .data] [--memory] [--control PORT] [--ai TEXT]

  --port N      port on 127.0.0.1; 0 takes a free one
  --data DIR    folder of the company's file
  --memory      keep nothing
  --control N   open the test controls on a port of their own
  --ai TEXT     what the assistant answers in place of its examples`;

async function main(): Promise<void> {
  const { values } = parseArgs({
    options: {
      port: { type: "string", default: String(USUAL_PORT) },
      data: { type: "string", default: USUAL_FOLDER },
      memory: { type: "boolean", default: false },
      control: { type: "string" },
      ai: { type: "string" },
      help: { type: "boolean", default: false },
    },
  });
  if (values.help) return console.log(USAGE);
  const server = createServer({
    data: values.memory ? undefined : values.data,
    ai: values.ai ? [{ text: values.ai }] : [],
    assistant: exampleAnswer,
  });
  const control = values.control === undefined ? undefined : portOf(values.control);
  const { url, controlUrl, close } = await listen(server, { port: portOf(values.port), control });
  const place = values.memory ? "in memory" : `in ${values.data}`;
  console.log(`Company server ready: ${url} · ${place}${controlUrl ? ` · controls ${controlUrl}` : ""}`);
  for (const signal of ["SIGINT", "SIGTERM"] as const)
    process.once(signal, () => close().then(() => process.exit(0)));
}

function portOf(text: string): number {
  const port = Number(text);
  if (!Number.isInteger(port) || port < 0 || port > 65_535) throw new Error(`not a port: ${text}`);
  return port;
}

main().catch((error: NodeJS.ErrnoException) => {
  const busy =
    error.code === "EADDRINUSE" ? "the port is taken: is a company server running already?" : error.message;
  console.error(`The company server did not start: ${busy}`);
  process.exit(1);
});
