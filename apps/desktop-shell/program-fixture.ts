import { spawn } from "node:child_process";
import { once } from "node:events";
import { onTestFinished } from "vitest";

/** Says yes to each request, with its text as an id, and tells how many bytes a connection has brought by its end. */
const PROGRAM = `
const { createServer } = process.getBuiltinModule("node:http");
const server = createServer(async (request, response) => {
  let text = "";
  for await (const part of request) text += part;
  response.end(JSON.stringify({ ok: true, id: text }));
});
const listen = () => server.listen(Number(process.argv[1]), "127.0.0.1");
server.on("error", () => setTimeout(listen, 100));
server.on("listening", () => console.log(server.address().port));
server.on("connection", (socket) => socket.on("close", () => console.log(socket.bytesRead)));
listen();
`;

/** Other accounts of the computer can be had only by who may start programs under their names. */
export const isRoot = process.getuid?.() === 0;
export const SOMEBODY_ELSE = 12345;

/** A program of another account, as long as the test runs. It waits for its port as long as somebody has it. */
export async function programOf(uid: number, port = 0) {
  const program = spawn(process.execPath, ["-e", PROGRAM, String(port)], {
    uid,
    cwd: "/",
    stdio: ["ignore", "pipe", "inherit"],
  });
  const end = () => void program.kill();
  onTestFinished(end);
  const told = async () => Number((await once(program.stdout, "data"))[0]);
  return { address: `http://127.0.0.1:${await told()}/`, bytes: told, end };
}
