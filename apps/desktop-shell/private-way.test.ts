import { execFile } from "node:child_process";
import { tmpdir } from "node:os";
import { promisify } from "node:util";
import { expect, it, onTestFinished } from "vitest";
import { startServer } from "./page-server";
import { privateWay } from "./private-way";
import { isRoot, SOMEBODY_ELSE } from "./program-fixture";

const SIGN_IN = "https://accounts.example/?state=secret";

/** Says where the address leads. */
const ASK = `
const [address, site] = process.argv.slice(1);
const headers = site ? { "Sec-Fetch-Site": site } : {};
process.getBuiltinModule("node:http").get(address, { headers }, (answer) => {
  console.log(answer.headers.location ?? answer.statusCode);
  answer.resume();
});
`;

it.runIf(isRoot)("shows the way to the person's own browser alone", async () => {
  const opened: string[] = [];
  const way = privateWay(async (address) => void opened.push(address));
  const { answers } = way;
  const server = await startServer({ root: tmpdir(), ports: [], onCallback() {}, answers });
  onTestFinished(server.close);
  const ask = async (uid: number, ...more: string[]) => {
    const [address = ""] = opened;
    const asked = ["-e", ASK, address, ...more];
    return (await promisify(execFile)(process.execPath, asked, { uid, cwd: "/" })).stdout.trim();
  };

  await way.open(SIGN_IN, server.origin);
  expect(opened).toEqual([expect.not.stringContaining("secret")]);
  expect(await ask(0)).toBe(SIGN_IN);
  expect(await ask(SOMEBODY_ELSE)).toBe("403");
  // A link on some site.
  expect(await ask(0, "cross-site")).toBe("403");
});
