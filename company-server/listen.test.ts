import { type ChildProcess, execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, describe, expect, it, vi } from "vitest";
import { connectControl, startCompany } from "../tests/control";

const ORIGIN = "http://localhost:47613";
const note = (id: string) => ({
  id,
  type: "memo",
  at: "2026-08-11",
  crmId: null,
  projectId: null,
  title: id,
  desc: "가".repeat(2000),
});

describe("over a real connection", () => {
  let company: Awaited<ReturnType<typeof startCompany>>;
  let token = "";
  beforeAll(async () => {
    company = await startCompany();
    ({ token } = await company.control.openSession("100005"));
  });
  afterAll(() => company.close());

  const send = (path: string, init: RequestInit = {}) =>
    fetch(`${company.url}/v1/workspaces/kovarin${path}`, {
      ...init,
      headers: { Authorization: `Bearer ${token}`, Origin: ORIGIN, ...init.headers },
    });

  it("answers nonsense with a clear error and goes on", async () => {
    const quiet = vi.spyOn(console, "error").mockImplementation(() => {});
    const answers = [
      await send("/records/tasks", { method: "POST", body: new Uint8Array(20_000_000) }),
      await send("/records/tasks", { method: "POST", body: '{"id":' }),
      await send("/records/tasks", { method: "POST", body: "null" }),
      await send("/records/sketches/any", {
        method: "PATCH",
        body: "[".repeat(100_000) + "]".repeat(100_000),
      }),
      await send("/objects", { method: "POST", body: "no form", headers: { "Content-Type": "text/plain" } }),
      await send("/records/tasks", { headers: { Origin: "https://elsewhere.example" } }),
      await send("/records/tasks?cursor=%EA%B0%80"),
      await send("/mailbox/messages?days=soon"),
      await send("/nowhere"),
      await fetch(`${company.url}/assets/%E0%A4%A`),
    ];
    expect(answers.map(({ status }) => status)).toEqual([400, 400, 400, 400, 400, 403, 400, 400, 404, 404]);
    for (const answer of answers) {
      const { error } = await answer.json();
      expect(error).toEqual({
        code: expect.stringMatching(/^backend\//),
        message: expect.not.stringMatching(/\.ts|node_modules/),
      });
    }
    expect(quiet).not.toHaveBeenCalled();
    expect((await send("/records/tasks")).status).toBe(200);
  });

  it("lets the application's page ask, without a token for the question itself", async () => {
    const asked = await fetch(`${company.url}/v1/workspaces/kovarin/records/tasks`, {
      method: "OPTIONS",
      headers: { Origin: ORIGIN },
    });
    expect(asked.status).toBe(204);
    expect(asked.headers.get("Access-Control-Allow-Headers")).toContain("Authorization");
    const refused = await send("/records/nothing");
    expect(refused.headers.get("Access-Control-Allow-Origin")).toBe(ORIGIN);
  });

  it("keeps a create whose reply was lost, and answers it the next time", async () => {
    await company.control.disturb({ path: "/records/acts", method: "POST", cut: "after" });
    const create = () =>
      send("/records/acts", {
        method: "POST",
        body: JSON.stringify(note("lost")),
        headers: { "Idempotency-Key": "rec:acts:lost" },
      });
    await expect(create()).rejects.toThrow();
    expect((await create()).status).toBe(200);
    const tries = (await company.control.requests()).filter(
      ({ idempotencyKey }) => idempotencyKey === "rec:acts:lost",
    );
    expect(tries).toHaveLength(2);
  });

  it("disturbs and freezes as a test asks", async () => {
    await company.control.disturb({
      path: "/records/crm",
      status: 503,
      body: { error: { code: "backend/unavailable", message: "" } },
    });
    await company.control.disturb({ path: "/records/crm", html: "<h1>proxy</h1>" });
    expect((await send("/records/crm")).status).toBe(503);
    expect(await (await send("/records/crm")).text()).toBe("<h1>proxy</h1>");
    await company.control.freeze(true);
    expect((await (await send("/records/acts", { method: "POST", body: "{}" })).json()).error.code).toBe(
      "backend/read-only",
    );
    await company.control.freeze(false);
    expect((await send("/records/crm")).status).toBe(200);
    await expect(company.control.openSession("nobody")).rejects.toThrow("nobody");
  });

  it("keeps an upload with its type, and hides what only PMs may see", async () => {
    const form = new FormData();
    form.set("visibility", "internal");
    form.set("name", "doc/견적.pdf");
    form.set("file", new File([new Uint8Array([0, 255, 10, 13])], "견적.pdf", { type: "application/pdf" }));
    const { id } = await (await send("/objects", { method: "POST", body: form })).json();
    const back = await send(`/objects/${encodeURIComponent(id)}/download`);
    expect(back.headers.get("Content-Type")).toBe("application/pdf");
    expect([...new Uint8Array(await back.arrayBuffer())]).toEqual([0, 255, 10, 13]);
    expect((await send(`/objects/${encodeURIComponent("documents/file-001")}/download`)).status).toBe(200);
    await company.control.seed("files", [{ id: "quote", type: "file", path: id, pmOnly: true }]);
    const expectHidden = async () => {
      for (const name of [id, "doc/견적.pdf", "documents/confidential-1"])
        expect((await send(`/objects/${encodeURIComponent(name)}/download`)).status, name).toBe(404);
    };
    await expectHidden();
    // Neither an entry of one's own nor the end of the confidential one opens it.
    await company.control.seed("files", [{ id: "own", type: "file", path: id }]);
    await expectHidden();
    await company.control.requestAs("100001", "DELETE", "/records/files/quote");
    await expectHidden();
  });
});

describe("a server of its own", () => {
  const data = mkdtempSync(join(tmpdir(), "company-"));
  const running: ChildProcess[] = [];
  let token = "";
  afterAll(() => {
    for (const child of running) child.kill("SIGKILL");
    rmSync(data, { recursive: true, force: true });
  });

  /** Starts the server as staff would, and gives its address once it says that it is ready. */
  async function start(): Promise<{ child: ChildProcess; url: string }> {
    // Two of them never work on one folder.
    for (const child of running.splice(0))
      if (child.exitCode === null && child.signalCode === null) {
        child.kill("SIGKILL");
        await once(child, "exit");
      }
    const args = [
      "--import",
      "tsx",
      join(import.meta.dirname, "main.ts"),
      "--port",
      "0",
      "--control",
      "0",
      "--data",
      data,
    ];
    const child = spawn(process.execPath, args, { stdio: ["ignore", "pipe", "inherit"] });
    running.push(child);
    const line = await new Promise<string>((ready, failed) => {
      child.stdout?.once("data", (text) => ready(String(text)));
      child.once("exit", (code) => failed(new Error(`the server ended with ${code}`)));
    });
    const [url = "", control = ""] = line.match(/http:\S+/g) ?? [];
    ({ token } = await connectControl(control).openSession("100005"));
    return { child, url };
  }
  const ask = (url: string, path: string, init: RequestInit = {}) =>
    fetch(`${url}/v1/workspaces/kovarin${path}`, { ...init, headers: { Authorization: `Bearer ${token}` } });

  const film = (text: string, times = 200_000) => {
    const form = new FormData();
    form.set("visibility", "internal");
    form.set("name", "film/촬영본.mp4");
    form.set("file", new File([text.repeat(times)], "촬영본.mp4", { type: "video/mp4" }));
    return form;
  };

  it("has everything that was answered before it was killed, and nothing by half", async () => {
    const { child, url } = await start();
    const answered = { acts: [] as string[], uploads: new Map<string, string>(), page: 0 };
    const work = async (step: (index: number) => Promise<void>) => {
      for (let index = 0; ; index++) {
        await step(index);
        const { acts, uploads, page } = answered;
        if (acts.length >= 150 && uploads.size >= 5 && page >= 5) child.kill("SIGKILL");
      }
    };
    const taken = async (reply: Response) => {
      if (!reply.ok) throw new Error(await reply.text());
      return reply.json();
    };
    const write = (writer: number) => async (index: number) => {
      const id = `burst-${writer}-${index}`;
      await taken(await ask(url, "/records/acts", { method: "POST", body: JSON.stringify(note(id)) }));
      answered.acts.push(id);
    };
    const upload = (writer: number) => async (index: number) => {
      const text = `${writer}${index}`.padStart(8, "0");
      const { id } = await taken(await ask(url, "/objects", { method: "POST", body: film(text) }));
      answered.uploads.set(id, text);
    };
    const publish = async (index: number) => {
      const body = JSON.stringify({ html: `<p>${index + 1}</p>`.repeat(5000) });
      await taken(await ask(url, "/public-assets/script-notice", { method: "PUT", body }));
      answered.page = index + 1;
    };
    await Promise.allSettled(
      [write(0), write(1), write(2), write(3), upload(4), upload(5), publish].map(work),
    );

    const again = await start();
    const { items } = await (await ask(again.url, "/records/acts?limit=1000")).json();
    const kept = new Map(items.map((item: { id: string; desc: string }) => [item.id, item.desc]));
    for (const id of answered.acts) expect(kept.get(id), id).toHaveLength(2000);
    // At most the one write of each writer that was under way may be there unanswered, and then whole.
    const burst = [...kept].filter(([id]) => String(id).startsWith("burst-"));
    expect(burst.length - answered.acts.length).toBeLessThanOrEqual(4);
    for (const [, desc] of burst) expect(desc).toHaveLength(2000);

    for (const [id, text] of answered.uploads) {
      const back = await (await ask(again.url, `/objects/${id}/download`)).text();
      expect(back === text.repeat(200_000), id).toBe(true);
    }
    const page = await (await fetch(`${again.url}/assets/script-notice`)).text();
    const shown = Number(/\d+/.exec(page)?.[0]);
    expect(page).toBe(`<p>${shown}</p>`.repeat(5000));
    expect(shown - answered.page).toBeOneOf([0, 1]);
  });

  it("reads out strangers who send without end, answers them, and holds nothing of it", async () => {
    const { child, url } = await start();
    const memory = () => Number(execFileSync("ps", ["-o", "rss=", "-p", String(child.pid)])) / 1024;
    const before = memory();
    const piece = new Uint8Array(1024 * 1024).fill(97);
    const send = async (path: string, type: string) => {
      let left = 250;
      const body = new ReadableStream({
        pull: (to) => (left-- > 0 ? to.enqueue(piece) : to.close()),
      });
      const init = { method: "POST", body, duplex: "half", headers: { "Content-Type": type } };
      return (await fetch(url + path, init as RequestInit)).status;
    };
    const form = "application/x-www-form-urlencoded";
    const answers = [
      await send("/accounts", form),
      await send("/form", form),
      await send("/public/inquiries", "application/json"),
      await send("/v1/workspaces/kovarin/objects", "multipart/form-data; boundary=x"),
    ];
    expect(answers).toEqual([400, 400, 400, 401]);
    expect(memory() - before).toBeLessThan(150);
  });

  it("goes on answering while a film comes in", async () => {
    const { url } = await start();
    const form = new Response(film("12345678", 95 * 131_072));
    const headers = {
      Authorization: `Bearer ${token}`,
      "Content-Type": form.headers.get("Content-Type") ?? "",
    };
    const body = await form.arrayBuffer();
    const times = async (isOver: (count: number) => boolean) => {
      const taken: number[] = [];
      while (!isOver(taken.length)) {
        const before = performance.now();
        await (await ask(url, "/records/tasks?limit=1000")).text();
        taken.push(performance.now() - before);
        await new Promise((done) => setTimeout(done, 5));
      }
      return taken.reduce((sum, one) => sum + one, 0) / taken.length;
    };
    await times((count) => count === 20);
    const alone = await times((count) => count === 40);
    let isIn = false;
    const upload = fetch(`${url}/v1/workspaces/kovarin/objects`, { method: "POST", body, headers }).finally(
      () => {
        isIn = true;
      },
    );
    const during = await times((count) => count > 0 && isIn);
    expect((await upload).status).toBe(200);
    // Below two on a quiet computer, and above twenty when the film is taken in whole.
    expect(during / alone).toBeLessThan(10);
  });
});
