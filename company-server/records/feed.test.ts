import { expect, it } from "vitest";
import { createServer } from "../server";

const [PM, HARIN, TAERIN] = ["100001", "100005", "100006"];

type Heard = { id: string; event: string; data: { entity?: string; entityId?: string; op?: string } };

/** Follows the stream of one person. `heard` gives what has come since the last time. */
async function follow(server: ReturnType<typeof createServer>, staffId: string, lastEventId?: string) {
  const { token } = server.controls.openSession(staffId);
  const response = await server.app.request("/v1/workspaces/kovarin/events", {
    headers: { Authorization: `Bearer ${token}`, ...(lastEventId ? { "Last-Event-ID": lastEventId } : {}) },
  });
  const reader = response.body?.pipeThrough(new TextDecoderStream()).getReader();
  let rest = "";
  let pending = reader?.read();
  const heard = async (): Promise<Heard[]> => {
    for (;;) {
      const next = await Promise.race([pending, new Promise<undefined>((done) => setTimeout(done, 20))]);
      if (!next?.value) break;
      rest += next.value;
      pending = reader?.read();
    }
    const blocks = rest.split("\n\n");
    rest = blocks.pop() ?? "";
    return blocks
      .filter((block) => !block.startsWith(":"))
      .map((block) => {
        const fields = Object.fromEntries(block.split("\n").map((line) => line.split(/: (.*)/s).slice(0, 2)));
        return { ...fields, data: JSON.parse(fields.data) };
      });
  };
  return { heard, ended: async () => (await pending)?.done };
}

it("tells each person of the changes that they may see, and goes on where they left off", async () => {
  const server = createServer();
  const change = (staffId: string, id: string, body: object) =>
    server.controls.requestAs(staffId, "PATCH", `/records/tasks/${id}`, body);
  const [owner, pm] = [await follow(server, HARIN), await follow(server, PM)];
  expect(await pm.heard()).toEqual([]);

  await change(HARIN, "task-private-1", { memo: "몰래" });
  await change(HARIN, "task-100005-1", { memo: "같이" });
  const ids = (events: Heard[]) => events.map(({ data }) => `${data.op} ${data.entityId}`);
  expect(ids(await owner.heard())).toEqual(["u task-private-1", "u task-100005-1"]);
  const seen = await pm.heard();
  expect(ids(seen)).toEqual(["u task-100005-1"]);

  // A task that becomes private is gone for everybody who could see it.
  await change(HARIN, "task-100005-1", { private: true });
  expect(ids(await pm.heard())).toEqual(["d task-100005-1"]);
  expect(ids(await owner.heard())).toEqual(["u task-100005-1"]);

  const later = await follow(server, PM, seen[0]?.id);
  expect(ids(await later.heard())).toEqual(["d task-100005-1"]);
  const fresh = await follow(server, TAERIN);
  expect(ids(await fresh.heard())).toEqual(["d task-100005-1"]);
  const lost = await follow(server, PM, "999999");
  expect((await lost.heard()).map(({ event }) => event)).toEqual(["reset"]);

  server.controls.dropStreams();
  expect(await pm.ended()).toBe(true);
});

it("tells of a record that is set up again as of its next version", async () => {
  const server = createServer();
  const pm = await follow(server, PM);
  for (const title of ["하나", "둘"]) server.controls.seed("projects", [{ id: "again", title }]);
  const versions = (await pm.heard()).map(({ data }) => data);
  expect(versions).toMatchObject([
    { op: "c", version: 1 },
    { op: "u", version: 2 },
  ]);
});

it("ends a session after two idle hours, but not while its stream is open", async () => {
  let now = Date.now();
  const server = createServer({ now: () => now });
  const idle = server.controls.openSession(PM);
  const busy = server.controls.openSession(PM);
  const ask = (token: string, path = "/v1/identity/me") =>
    server.app.request(path, { headers: { Authorization: `Bearer ${token}` } });
  const stream = await ask(busy.token, "/v1/workspaces/kovarin/events");
  now += 2 * 3_600_000;
  expect((await ask(idle.token)).status).toBe(401);
  expect(await (await ask(idle.token, "/v1/health")).json()).toEqual({ ok: true });
  expect((await ask(busy.token)).status).toBe(200);
  server.controls.expireSession(busy.token);
  const reader = stream.body?.getReader();
  await reader?.read();
  expect((await reader?.read())?.done).toBe(true);
  expect((await ask(busy.token)).status).toBe(401);
});
