import { chmodSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, it } from "vitest";
import type { WireRecord } from "../../contracts";
import { createServer } from "../server";

const PM = "100001";
const HARIN = "100005";

const opened: (() => void)[] = [];
afterEach(() => {
  for (const close of opened.splice(0)) close();
});

function company(options: Parameters<typeof createServer>[0] = {}) {
  const server = createServer(options);
  opened.push(server.close);
  const ask = server.controls.requestAs.bind(server.controls);
  const send = (path: string, fields: Record<string, string | File>, headers = {}) => {
    const body = new FormData();
    for (const [name, value] of Object.entries(fields)) body.append(name, value);
    return server.app.request(path, { method: "POST", body, headers });
  };
  return { ...server, ask, send };
}

const licence = () => new File(["%PDF-1.4"], "사업자등록증.pdf", { type: "application/pdf" });

it("takes a form with its licence, and reads both some time later as an ordinary change", async () => {
  const { app, ask, send, controls } = company();
  const form = { brand: "루담", contact: "김서아", phone: "010", email: "a@rudam.example" };
  const wish = { product: "크림", usp: "무향", wantDate: "", price: "32,000원", channels: "벤타 뷰티" };
  const sent = await send("/public/inquiries", { ...form, ...wish, 사업자등록증: licence() });
  const { id } = await sent.json();
  const read = async (who = HARIN) => (await ask(who, "GET", `/records/inquiries/${id}`)).body;
  const before = await read();
  expect(before).toMatchObject({
    version: 1,
    bizState: null,
    price: 32_000,
    wantDate: null,
    channels: ["벤타 뷰티"],
  });
  const [{ legacyPath, kind }] = before.attachments;
  expect(kind).toBe("사업자등록증");
  const headers = { Authorization: `Bearer ${controls.openSession(HARIN).token}` };
  const file = await app.request(`/v1/workspaces/kovarin/objects/${legacyPath}/download`, { headers });
  expect(await file.text()).toBe("%PDF-1.4");

  controls.finishReadings();
  const after = await read();
  expect(after).toMatchObject({ version: 2, bizState: "ok", bizInfo: { representative: "김서아" } });
  expect(after.script.match(/^씬 \d\./gm)).toHaveLength(3);
  controls.finishReadings();
  expect((await read()).version).toBe(2);
});

it("takes two presses for one inquiry, and what was corrected in between for another", async () => {
  const { send, ask } = company();
  const form = { brand: "루담", contact: "김서아", phone: "010", email: "a@rudam.example" };
  const press = async (phone: string) =>
    (await (await send("/form", { ...form, phone, 사업자등록증: licence() })).json()).id;
  const [first, second] = await Promise.all([press("010"), press("010")]);
  const corrected = await press("010-0500-1234");
  expect([second === first, corrected === first]).toEqual([true, false]);
  await ask(PM, "DELETE", `/records/inquiries/${first}`);
  expect(await press("010")).not.toBe(first);
});

it("gives a refused form back as it was typed, whatever refused it", async () => {
  const { send, controls } = company();
  const typed = {
    brand: '<b>"루담"',
    contact: "김서아",
    phone: "010",
    email: "a@rudam.example",
    note: "첫 줄\n둘째",
  };
  const page = async (more: Record<string, string | File> = {}) => {
    const length = Object.values(more).reduce((sum, one) => sum + (one instanceof File ? one.size : 0), 0);
    const headers = { Accept: "text/html", "Content-Length": String(length) };
    const reply = await send("/form", { ...typed, ...more }, headers);
    return { status: reply.status, text: await reply.text() };
  };
  const large = (mb: number) => new File([new Uint8Array(mb * 1024 * 1024)], "등록증.pdf");
  const refusals: [Record<string, string | File>, string][] = [
    [{ email: "a@rudam" }, "메일 주소가 올바르지 않습니다."],
    [{ contact: " " }, "빈칸을 채워 주세요."],
    [{ 사업자등록증: large(21) }, "20MB를 넘는 파일입니다."],
    [{ usp: "가".repeat(10_001) }, "너무 깁니다."],
    [
      { 사업자등록증: new File(["MZ"], "사업자등록증.exe", { type: "image/png" }) },
      "사진이나 PDF가 아닙니다.",
    ],
    // Longer than what is taken in at all.
    [{ usp: "가".repeat(1_100_000) }, "너무 깁니다."],
  ];
  for (const [more, reason] of refusals) {
    const { status, text } = await page(more);
    expect([status, text.includes(reason)]).toEqual([400, true]);
    for (const kept of ["&lt;b&gt;&quot;루담&quot;", "a@rudam", "둘째</textarea>"])
      expect(text).toContain(kept);
  }
  controls.freeze(true);
  expect(await page()).toMatchObject({ status: 503, text: expect.stringContaining("&lt;b&gt;&quot;루담") });
  controls.freeze(false);
  expect((await page()).text).toContain("접수됐습니다");
});

it.each([
  ["an address of dots", { email: `a@${".".repeat(100_000)}@` }],
  ["amounts without end", { price: "1 ".repeat(100_000) }],
  ["a long list", { channels: Array(15_000).fill("가".repeat(20)) }],
  ["more values than anybody keeps", { seeding: Array(200_000).fill([]) }],
])("refuses at once %s", async (_, field) => {
  const { app } = company({ example: false });
  const form = { brand: "루담", contact: "김서아", phone: "010", email: "a@rudam.example" };
  const init = {
    method: "POST",
    body: JSON.stringify({ ...form, ...field }),
    headers: { "Content-Type": "application/json" },
  };
  const before = performance.now();
  expect((await app.request("/public/inquiries", init)).status).toBe(400);
  // They took from ten seconds to a minute.
  expect(performance.now() - before).toBeLessThan(5000);
});

it("leaves staff a quick start and room on the disk after ten minutes of the largest forms", async () => {
  const data = mkdtempSync(join(tmpdir(), "kvos-forms-"));
  opened.push(() => rmSync(data, { recursive: true }));
  const { app, ask, send, controls } = company({ data, example: false });
  controls.seed("staff", [{ id: PM, name: "PM", perm: "pm", color: "#888" }]);
  const who = { brand: "루담", contact: "김서아", phone: "010", email: "a@rudam.example" };
  const post = (form: object) =>
    app.request("/public/inquiries", {
      method: "POST",
      body: JSON.stringify({ ...who, ...form }),
      headers: { "Content-Type": "application/json" },
    });
  expect((await post({ seeding: "x".repeat(51_000) })).status).toBe(400);

  const photo = new File([new Uint8Array(19 * 1024 * 1024)], "IMG_0001.HEIC");
  const photos = Object.fromEntries(["1", "2", "3", "4", "5"].map((name) => [name, photo]));
  const replies: { id: string; notice?: string }[] = [];
  for (const note of ["가", "나", "다"])
    replies.push(await (await send("/public/inquiries", { ...who, ...photos, note })).json());
  const states = async ({ id }: { id: string }) =>
    (await ask(PM, "GET", `/records/inquiries/${id}`)).body.attachments.map(({ state }: WireRecord) => state);
  expect(await Promise.all(replies.map(states))).toEqual(
    ["uploaded", "uploaded", "failed"].map((state) => Array(5).fill(state)),
  );
  expect(replies.map(({ notice }) => !!notice)).toEqual([false, false, true]);
  const uploads = join(data, "uploads");
  const stored = readdirSync(uploads).reduce((sum, name) => sum + statSync(join(uploads, name)).size, 0);
  expect(stored).toBeLessThanOrEqual(200 * 1024 * 1024);

  for (let minute = 0; minute < 10; minute++) {
    // Half of it where the readings would repeat it.
    for (let form = 0; form < 31; form++)
      await post({
        usp: "가".repeat(8_000),
        product: "크림",
        seeding: `${minute} ${form} ${"x".repeat(25_000)}`,
      });
    controls.pass(1);
  }
  controls.finishReadings();
  let [size, cursor] = [0, ""];
  do {
    const { body } = await ask(PM, "GET", `/records/inquiries?limit=1000${cursor && `&cursor=${cursor}`}`);
    size += Buffer.byteLength(JSON.stringify(body));
    cursor = body.nextCursor ?? "";
  } while (cursor);
  expect(size).toBeGreaterThan(14_000_000);
  expect(size).toBeLessThan(20_000_000);
});

it("takes the seeding form and a creator's application, and refuses what neither has", async () => {
  const { ask, send } = company();
  const who = { brand: "루담", contact: "김서아", phone: "010", email: "a@rudam.example" };
  const numbers = { maxCreators: "10명", seedBudget: "500만원" };
  const seeding = { ...who, ...numbers, mode: "seeding", needShip: "on", endDate: "2026-09-01" };
  const { id } = await (await send("/public/inquiries", seeding)).json();
  expect((await ask(PM, "GET", `/records/inquiries/${id}`)).body).toMatchObject({
    mode: "seeding",
    needShip: true,
    maxCreators: 10,
    seedBudget: 5_000_000,
  });
  const creator = { source: "bridge", brand: "하늘보리", email: "b@creator.example", note: "분야: 뷰티" };
  const application = await (await send("/public/inquiries", creator)).json();
  expect((await ask(PM, "GET", `/records/inquiries/${application.id}`)).body).toMatchObject({
    source: "bridge",
  });
  expect((await send("/public/inquiries", { ...who, status: "done" })).status).toBe(400);
  expect((await send("/public/inquiries", { source: "bridge", brand: "" })).status).toBe(400);
});

it("takes a performer's numbers, shows them masked, and in full to PMs alone", async () => {
  const data = mkdtempSync(join(tmpdir(), "kvos-payout-"));
  chmodSync(data, 0o755);
  opened.push(() => rmSync(data, { recursive: true }));
  const { ask, send, controls, app } = company({ data });
  const path = "/records/influencers/inf-002";
  const contractUrl = "https://docs.google.com/document/d/1";
  await ask(PM, "PATCH", path, { contractUrl });
  const { version } = (await ask(PM, "GET", path)).body;
  const { url } = (await ask(HARIN, "POST", "/influencers/inf-002/payout-link", {})).body;
  const { pathname } = new URL(url);
  const person = { payeeType: "person", rrn: "950101-2345678", bankName: "예시은행", bank: "110-555-666677" };
  expect((await send(pathname, { ...person, rrn: "1" })).status).toBe(400);
  expect((await send(pathname, { ...person, proposalOk: "on" })).status).toBe(200);

  const seen = (await ask(HARIN, "GET", path)).body;
  expect(seen).toMatchObject({
    version: version + 1,
    rrnMask: "950101-2******",
    proposalOk: true,
    contractUrl: "",
  });
  const onDisk = () =>
    readdirSync(data)
      .filter((name) => name.startsWith("company"))
      .map((name) => readFileSync(join(data, name), "latin1"))
      .join();
  const everything = JSON.stringify([seen, controls.requests(), onDisk()]);
  for (const secret of ["2345678", "555666677", "110555666677"]) expect(everything).not.toContain(secret);
  expect(statSync(data).mode & 0o777).toBe(0o700);
  expect((await ask(PM, "POST", "/influencers/inf-002/payout-reveal", {})).body).toMatchObject({
    rrn: "950101-2345678",
    bank: "110555666677",
  });

  // Whoever corrects a number, be it by a new link, finds the box as they left it.
  const ticked = async (query = "") =>
    (await (await app.request(pathname + query)).text()).includes('name="proposalOk" checked');
  expect(await ticked("?again")).toBe(true);
  const business = {
    payeeType: "business",
    bizNum: "000-81-00001",
    bizName: "유리온 미디어",
    bankName: "예시은행",
  };
  await send(pathname, { ...business, bank: "1105556667" });
  expect((await ask(PM, "GET", path)).body).toMatchObject({
    payeeType: "business",
    rrnMask: "",
    proposalOk: false,
  });
  expect(await ticked("?again")).toBe(false);
  // Whoever issues a link can fill it in as well: the server's log tells of both.
  const noted = (action: string) => onDisk().split(`"staffId":"${HARIN}","action":"${action}"`).length > 1;
  expect(["payout-link", "payout-account"].map(noted)).toEqual([true, true]);
  expect((await app.request("/payout/of-nobody")).status).toBe(404);
});

it("keeps on a board what its sender may not see or publish, until the round has another", async () => {
  const { ask, app } = company();
  const { id, crmId } = (await ask(PM, "GET", "/records/campaigns/camp-010")).body;
  const arrived = (gotProduct: boolean) => ask(PM, "PATCH", `/records/campaigns/${id}`, { gotProduct });
  await arrived(false);
  const publish = async (who: string, row: object) =>
    (
      await ask(who, "PUT", `/crm/${crmId}/board`, {
        brand: "별무리재",
        contact: "",
        rows: [{ campaignId: id, ...row }],
      })
    ).body.board.url;
  const shown = async (url: string) => (await app.request(new URL(url).pathname)).text();
  await ask(PM, "PATCH", "/records/proposals/prop-001", { crmId });
  await ask(PM, "PATCH", `/records/campaigns/${id}`, { shareProp: true, proposalId: "prop-001" });
  const propUrl = "https://kovarin.example/proposal-1";
  const performer = (await ask(PM, "GET", `/records/campaigns/${id}`)).body.castId;
  const livesAt = (address: string) => ask(PM, "PATCH", `/records/influencers/${performer}`, { address });
  await livesAt("예시구 모델로 8");
  const cast = {
    propUrl,
    cast: "소담",
    castAddr: "예시구 모델로 8",
    status: "shoot",
    planSent: "2026-08-10",
    upload: "2026-09-10",
  };
  const first = await shown(await publish(PM, cast));
  for (const text of ["촬영", "2026-08-12 ~", "2026-09-03", "소담", "예시구 모델로 8"])
    expect(first).toContain(text);
  const words = await shown(await publish(PM, { ...cast, planSent: "1월 중", upload: "2월 초" }));
  for (const text of ["1월 중", "2월 초", "소담"]) expect(words).toContain(text);
  const kept = async () => {
    const page = await shown(await publish(HARIN, { status: "edit" }));
    return [page.includes("예시구 모델로 8"), page.includes(propUrl)];
  };
  expect(await kept()).toEqual([true, true]);
  // Also where nobody knew it as the board was sent.
  await publish(PM, { ...cast, castAddr: "" });
  await livesAt("예시구 이사로 9");
  expect(await shown(await publish(HARIN, { status: "edit" }))).toContain("예시구 이사로 9");
  await livesAt("예시구 모델로 8");
  const url = await publish(HARIN, { status: "edit" });
  // Once the product is there, nobody needs to know where the performer lives.
  await arrived(true);
  expect(await shown(url)).not.toContain("예시구 모델로 8");
  await arrived(false);
  // Nor once they have been deleted.
  await ask(PM, "DELETE", `/records/influencers/${performer}`);
  expect(await kept()).toEqual([false, true]);
  await ask(PM, "POST", `/records/influencers/${performer}/restore`);
  expect(await kept()).toEqual([true, true]);
  await ask(PM, "PATCH", `/records/campaigns/${id}`, { castId: "inf-005" });
  expect(await kept()).toEqual([false, true]);
  await ask(PM, "PATCH", `/records/campaigns/${id}`, { shareProp: false });
  expect(await kept()).toEqual([false, false]);
  expect(
    (
      await ask(PM, "PUT", `/crm/${crmId}/board`, {
        brand: "",
        contact: "",
        rows: [{ campaignId: id, propUrl: "javascript:alert(1)" }],
      })
    ).status,
  ).toBe(400);
  // Has the rounds and no advertisers: deleting the last round closes its board.
  expect((await ask("100020", "DELETE", `/crm/${crmId}/board`)).body.board).toBeNull();
});

it("takes no parcel for a round that was deleted since, and does not say so", async () => {
  const { ask, app } = company();
  const { id, crmId } = (await ask(PM, "GET", "/records/campaigns/camp-010")).body;
  const board = { brand: "별무리재", contact: "", rows: [{ campaignId: id }] };
  const { url } = (await ask(PM, "PUT", `/crm/${crmId}/board`, board)).body.board;
  const send = async () => {
    const body = new URLSearchParams({ round: id, [`was.${id}`]: "||", [`no.${id}`]: "1234-5678" });
    const { headers } = await app.request(new URL(url).pathname, { method: "POST", body });
    return (await app.request(headers.get("location") ?? "")).text();
  };
  expect(await send()).toContain("저장했습니다");
  await ask(PM, "DELETE", `/records/campaigns/${id}`);
  const page = await send();
  expect(page).toContain("송장을 더 받지 않습니다");
  expect(page).not.toContain("저장했습니다");
});

it("leaves alone what a colleague has entered of the same parcel since a page was opened", async () => {
  const { ask, app } = company();
  const { id, crmId } = (await ask(PM, "GET", "/records/campaigns/camp-010")).body;
  const board = { brand: "별무리재", contact: "", rows: [{ campaignId: id }] };
  const { url } = (await ask(PM, "PUT", `/crm/${crmId}/board`, board)).body.board;
  for (const entered of [{ [`no.${id}`]: "1234-5678" }, { [`at.${id}`]: "2026-08-19" }]) {
    const body = new URLSearchParams({ round: id, [`was.${id}`]: "||", ...entered });
    await app.request(new URL(url).pathname, { method: "POST", body });
  }
  const { body: round } = await ask(PM, "GET", `/records/campaigns/${id}`);
  expect([round.shipTrackingNo, round.shipSentOn]).toEqual(["1234-5678", "2026-08-19"]);
});

it("closes with a board what was opened from it, for good, and leaves alone what went by mail", async () => {
  const { ask, app } = company();
  const { id, crmId } = (await ask(PM, "GET", "/records/campaigns/camp-010")).body;
  const publish = async (key: string) =>
    (await ask(PM, "PUT", `/public-assets/${key}`, { html: `<h1>${key}</h1>` })).body.url as string;
  const share = async (row: object) =>
    (
      await ask(PM, "PUT", `/crm/${crmId}/board`, {
        brand: "",
        contact: "",
        rows: [{ campaignId: id, ...row }],
      })
    ).body.board.url as string;
  const isOpen = async (address: string) => {
    const text = await (await app.request(new URL(address).pathname)).text();
    return !text.includes("<h1>닫혔습니다</h1>");
  };
  const mailed = await publish("proposal-mail-1");
  const [proposal, script] = [await publish("proposal-board-1"), await publish("script-board-1")];
  const board = await share({ propUrl: proposal, scriptUrl: script });
  const all = async () => Promise.all([board, proposal, script, mailed].map(isOpen));
  expect(await all()).toEqual([true, true, true, true]);
  expect([await publish("proposal-board-1"), await share({ propUrl: proposal })]).toEqual([proposal, board]);
  expect(await all()).toEqual([true, true, false, true]);
  // No board closes what it did not open.
  await share({ propUrl: proposal, scriptUrl: mailed });
  await ask(PM, "DELETE", `/crm/${crmId}/board`);
  expect(await all()).toEqual([false, false, false, true]);

  const again = await publish("proposal-board-1");
  expect([again === proposal, await isOpen(again), await isOpen(proposal)]).toEqual([false, true, false]);
  await share({ propUrl: again });
  expect(await publish("proposal-board-1")).toBe(again);
  await ask(PM, "DELETE", `/crm/${crmId}/board`);
  expect(await isOpen(again)).toBe(false);
});

it("serves published pages under the company's site, media in parts, and the feed from those who may", async () => {
  const { ask, app, controls } = company();
  await ask(PM, "PUT", "/public-assets/proposal-rudam", { html: "<h1>제안</h1>" });
  const texts = ["/proposal-rudam", "/assets/proposal-rudam"].map(async (path) =>
    (await app.request(path)).text(),
  );
  expect(await Promise.all(texts)).toEqual(["<h1>제안</h1>", "<h1>제안</h1>"]);
  expect((await app.request("/proposal-nobody")).status).toBe(404);
  const paths = ["/proposal-rudam", "/proposal-nobody", "//", "//elsewhere.example/proposal-rudam"];
  const { results } = (await ask(PM, "POST", "/public-links/check", { paths })).body;
  expect(paths.map((path) => results[path])).toEqual([200, 404, 0, 0]);

  const part = async (Range: string) => {
    const reply = await app.request("/assets/magazine/feed.json", { headers: { Range } });
    return [
      reply.status,
      reply.headers.get("Content-Range")?.replace(/\d+$/, "N"),
      (await reply.text()).length,
    ];
  };
  expect(await part("bytes=0-9")).toEqual([206, "bytes 0-9/N", 10]);
  expect((await part("bytes=-5"))[2]).toBe(5);
  expect((await part("bytes=99999999-"))[0]).toBe(416);

  const form = new FormData();
  form.set("visibility", "public");
  form.set("name", "magazine/feed.json");
  form.set("file", new File(["{}"], "feed.json"));
  const { token } = controls.openSession("100020");
  const headers = { Authorization: `Bearer ${token}` };
  expect(
    (await app.request("/v1/workspaces/kovarin/objects", { method: "POST", body: form, headers })).status,
  ).toBe(403);
});

it("sends nothing by a chat connection that may only read, or into a channel that did not invite us", async () => {
  const { ask, app } = company();
  const send = async (who: string, channel: string) =>
    (await ask(who, "POST", "/slack/send", { channel, text: "안녕하세요" })).body.error?.message;
  expect((await ask("100019", "GET", "/slack/status")).body).toEqual({
    connected: true,
    missing: ["chat:write"],
  });
  expect(await send("100019", "C-general")).toBe("NEED_RELINK");
  expect(await send("100012", "C-partners")).toContain("초대");
  const file = {
    channel: "C-video",
    filename: "콘티.txt",
    dataBase64: Buffer.from("씬 1").toString("base64"),
  };
  await ask("100012", "POST", "/slack/upload", file);
  const { messages } = (await ask("100012", "GET", "/slack/channels/C-video/messages?limit=1")).body;
  expect(await (await app.request(new URL(messages[0].files[0].url).pathname)).text()).toBe("씬 1");
});

it("lets a test answer a mail, take a number off the list, and pass a day without ending a session", async () => {
  const { ask, controls, app } = company();
  const { token } = controls.openSession(HARIN);
  await ask(HARIN, "POST", "/mail/send", { to: "hello@rudam.example", subject: "제안", text: "안녕하세요" });
  controls.answerMail("hello@rudam.example", "좋습니다");
  const { items } = (await ask(HARIN, "GET", "/mailbox/messages?days=60&limit=100")).body;
  expect(items.find(({ snippet }: { snippet: string }) => snippet === "좋습니다")).toMatchObject({
    subject: "Re: 제안",
    out: false,
  });
  const sms = { name: "", ad: false, text: "안내", items: [{ phone: "01012345678", name: "" }] };
  controls.optOutSms("010-1234-5678");
  expect((await ask(HARIN, "POST", "/sms/batches", sms)).body).toMatchObject({ queued: 0, skipped: 1 });
  controls.pass(24 * 60);
  const headers = { Authorization: `Bearer ${token}` };
  expect((await app.request("/v1/workspaces/kovarin/records/rates", { headers })).status).toBe(200);
});
