/*
 * Drives a whole server through requests and checks mail, text messages, boards, threads and
 * published material from the outside. Each test builds its own server with `company()`, so no
 * state passes from one to the next. Time stands still until `pass` moves it, and even then the
 * queues do their work only at the next request or outbox call that looks at them. Expected counts
 * therefore follow from the start time, the whole minutes passed and five mails a minute.
 */
import { expect, it } from "vitest";
import { createServer } from "../server";

const HARIN = "100005";

function company(strict = false) {
  // In Korea this is 23:00:30. The half minute keeps the clock off the minute's edge, and the
  // day's end is less than an hour away, which the test of the daily limit uses.
  const clock = { now: Date.parse("2026-08-11T14:00:30Z") };
  const { app, controls } = createServer({ now: () => clock.now, strict });
  const ask = async (method: string, path: string, body?: unknown) =>
    controls.requestAs(HARIN, method, path, body);
  // Only moves the clock; nothing is sent by this alone. Fractions work too: 9.5 takes 14:00:30 to
  // 14:10:00.
  const pass = (minutes: number) => {
    clock.now += minutes * 60_000;
  };
  return { app, ask, pass, controls };
}

const mail = (index: number, to = `a${index}@brand.example`) => ({
  to,
  subject: `제안 ${index}`,
  text: "안녕하세요",
  brand: "루담",
});
/**
 * Advertising by default, so subjects come out with the mark and texts with an opt-out link.
 * `more` overrides any field, such as `batchId` and `offset` for a later slice.
 */
const batch = (items: object[], more = {}) => ({
  offset: 0,
  items,
  name: "루담 외",
  cc: "",
  ad: true,
  ...more,
});

it("sends a batch of mail five a minute, marked as advertising, and leaves out who has opted out", async () => {
  const { app, ask, pass, controls } = company();
  const items = [...Array.from({ length: 11 }, (_, index) => mail(index)), mail(11, "bounce@brand.example")];
  const { batchId, queued } = (await ask("POST", "/mail/batches", batch(items))).body;
  expect(queued).toBe(12);
  const status = async () => (await ask("GET", "/mail/batches")).body;

  // The batch is due from 14:01, the minute after it was handed in. At 14:01:30 exactly one minute
  // has been worked off, hence five mails.
  pass(1);
  expect(await status()).toMatchObject({
    batches: [{ id: batchId, sent: 5, status: "active" }],
    today: { sent: 5, perMinute: 5 },
  });
  // 14:02 sends five more; 14:03 sends the eleventh and makes the first try at the bouncing
  // address.
  pass(2);
  // One address takes nothing: it is tried again after one minute and after five.
  expect((await status()).batches[0]).toMatchObject({ sent: 11, failed: 0, status: "active" });
  // The second try falls at 14:04 and the third at 14:09, where the mail is given up. `doneAt` is
  // the minute of that last try, 23:09 in Korea, and not the moment somebody looked.
  pass(6);
  expect((await status()).batches[0]).toMatchObject({
    sent: 11,
    failed: 1,
    status: "done",
    doneAt: expect.stringMatching(/^2026-08-11T23:09.*\+09:00$/),
  });

  const [first] = controls.outbox().mail;
  expect(first).toMatchObject({ subject: "(광고) 제안 0", to: "a0@brand.example" });
  // The link is taken from the mail's text, where it ends a line; the signature is the 32 hex
  // digits at its end.
  const link = /\S+\/public\/opt-out\/\S+\/[0-9a-f]{32}$/m.exec(first?.text ?? "")?.[0] ?? "";
  const again = async () => (await ask("POST", "/mail/batches", batch([mail(0), mail(1)]))).body.queued;
  // A mail program that looks at the link takes nobody off the list.
  expect((await app.request(link)).status).toBe(200);
  expect(await again()).toBe(2);
  expect((await app.request(link, { method: "POST" })).status).toBe(200);
  expect(await again()).toBe(1);
  // The signature was made for a0, so it does not fit the address of a1.
  expect((await app.request(link.replace("a0", "a1"), { method: "POST" })).status).toBe(404);
});

it("tells which mails have never left and why, and who wants no more; a strict one tells neither", async () => {
  const { app, ask, pass, controls } = company();
  const status = async () => (await ask("GET", "/mail/batches")).body;
  const missed = async (): Promise<string[]> =>
    (await status()).batches[0].leftOut.map(
      ({ to, why }: Record<"to" | "why", string>) => `${to.split("@")[0]} ${why}`,
    );
  await ask("POST", "/mail/batches", batch([mail(0)]));
  pass(1);
  const link = /\S+\/public\/opt-out\/\S+/.exec(controls.outbox().mail[0]?.text ?? "")?.[0] ?? "";
  await app.request(link, { method: "POST" });

  // a0 has opted out by now, so seven mails wait: the bouncing one and a2 to a7.
  const bounce = mail(1, "bounce@brand.example");
  const others = Array.from({ length: 6 }, (_, at) => mail(at + 2));
  const { batchId } = (await ask("POST", "/mail/batches", batch([mail(0), bounce, ...others]))).body;
  // The minute takes five from the front: the bouncing one and a2 to a5. A failed try uses up a
  // place too, which is why a6 and a7 are still waiting, along with the bouncing one, when the
  // batch is stopped.
  pass(1);
  await ask("POST", `/mail/batches/${batchId}/cancel`);
  expect(await missed()).toEqual(["a0 opted out", "bounce stopped", "a6 stopped", "a7 stopped"]);
  const { optOuts, batches } = await status();
  expect(optOuts).toEqual(["a0@brand.example"]);
  // `at` is when the batch was handed in, one minute before it was stopped.
  expect(batches[0].leftOut[2]).toMatchObject({ subject: "(광고) 제안 6", at: "2026-08-11T14:01:30.000Z" });

  await ask("POST", "/mail/batches", batch([bounce]));
  // Tries at 14:03, 14:04 and 14:09 all lie within these ten minutes, so the mail has failed for
  // good.
  pass(10);
  expect(await missed()).toEqual(["bounce failed"]);
  // Empty subject and text are allowed, so the 400 comes from the address that takes nothing.
  const single = { to: bounce.to, subject: "", text: "" };
  expect((await ask("POST", "/mail/send", single)).status).toBe(400);

  const strict = company(true);
  await strict.ask("POST", "/mail/batches", batch([mail(1)]));
  const { body } = await strict.ask("GET", "/mail/batches");
  expect([body.optOuts, body.batches[0].leftOut]).toEqual([undefined, undefined]);
});

it("keeps answers in sight after a bulk mail, and gives a batch no minute that began before it", async () => {
  const { ask, pass } = company();
  const inbox = async () => (await ask("GET", "/mailbox/messages?days=60&limit=20")).body.items;
  const answers = async () => (await inbox()).filter(({ out }: { out: boolean }) => !out).length;
  const before = await answers();
  expect(before).toBeGreaterThan(0);
  // Ten minutes, 14:01 to 14:10, are now waiting to be worked off. Were the new batch due in them,
  // the next look would send 50 mails at once.
  pass(9.5);
  await ask("POST", "/mail/batches", batch(Array.from({ length: 60 }, (_, index) => mail(index))));
  expect((await ask("GET", "/mail/batches")).body.today.sent).toBe(0);
  // From 14:11 to 14:22 there are twelve minutes of five mails, exactly the 60.
  pass(12);
  expect((await ask("GET", "/mail/batches")).body.today.sent).toBe(60);
  expect(await answers()).toBe(before);
  // Twenty is the limit for the sent side; the answers come on top of it.
  expect((await inbox()).length).toBe(before + 20);
});

it("refuses mail that is too much, and joins the slices of one batch in their order", async () => {
  const { ask } = company();
  const many = (count: number, from = 0) => Array.from({ length: count }, (_, index) => mail(from + index));
  expect((await ask("POST", "/mail/batches", batch(many(201)))).status).toBe(400);
  const { batchId } = (await ask("POST", "/mail/batches", batch(many(200)))).body;
  // The batch holds 200 items, so a slice starting at 100 would overlap and one starting at 200
  // fits.
  expect((await ask("POST", "/mail/batches", batch(many(50, 200), { batchId, offset: 100 }))).status).toBe(
    409,
  );
  expect(
    (await ask("POST", "/mail/batches", batch(many(50, 200), { batchId, offset: 200 }))).body,
  ).toMatchObject({ batchId });
  // The slices taken so far hold 250 mails and these six add 1,200. Another 200 would make 1,650
  // for one person on one day, which is refused.
  for (let slice = 0; slice < 6; slice++) await ask("POST", "/mail/batches", batch(many(200)));
  expect((await ask("POST", "/mail/batches", batch(many(200)))).body.error.code).toBe("backend/rate-limited");
  expect(
    (await ask("POST", "/mail/send", { to: "a@b.example\nBcc: c@d.example", subject: "", text: "" })).status,
  ).toBe(400);
});

it("sends once what one key asks for twice, and takes the key for nothing else", async () => {
  const { controls } = company();
  const send = (text: string) =>
    controls.requestAs(
      HARIN,
      "POST",
      "/mail/send",
      { to: "a@b.example", subject: "", text },
      { "Idempotency-Key": "1" },
    );
  const first = await send("안녕하세요");
  // An equal answer means an equal id. As each sending makes a new id, the second request must
  // have been given the stored answer.
  expect(await send("안녕하세요")).toEqual(first);
  expect((await send("다른 글")).status).toBe(409);
  expect(controls.outbox().mail).toHaveLength(1);
});

it("leaves what is over the day's limit for the next day, and stops when asked", async () => {
  const { ask, pass } = company();
  for (let slice = 0; slice < 3; slice++)
    await ask("POST", "/mail/batches", batch(Array.from({ length: 200 }, (_, index) => mail(index))));
  const sent = async () =>
    (await ask("GET", "/mail/batches")).body.batches.reduce(
      (sum: number, { sent }: { sent: number }) => sum + sent,
      0,
    );
  // The Korean day ends within the hour.
  pass(59);
  // From 23:01 to 23:59 there are 59 minutes of five mails, which makes 295 of the 600.
  expect(await sent()).toBe(295);
  // The other 305 need 61 minutes, and they count towards the new Korean day.
  pass(24 * 60);
  expect(await sent()).toBe(600);
  const { batchId } = (await ask("POST", "/mail/batches", batch([mail(1), mail(2)]))).body;
  // Stopped in the same minute it was handed in, before any of it was due, so nothing has been
  // sent.
  await ask("POST", `/mail/batches/${batchId}/cancel`);
  pass(5);
  expect((await ask("GET", "/mail/batches")).body.batches[0]).toMatchObject({ status: "cancelled", sent: 0 });
});

it("fills a text message for each recipient and refuses numbers that take none", async () => {
  const { ask, pass, controls } = company();
  const sms = (items: object[], text = "{{brand}}님, 일정 안내드립니다") => ({
    name: "안내",
    ad: false,
    text,
    items,
  });
  expect((await ask("POST", "/sms/batches", sms([{ phone: "02-123-4567", name: "사무실" }]))).status).toBe(
    400,
  );
  expect(
    (await ask("POST", "/sms/batches", sms([{ phone: "01012345678", name: "루담" }], "가".repeat(1001))))
      .status,
  ).toBe(400);
  const empty = await ask("POST", "/sms/send", { to: "01012345678", text: " " });
  expect([empty.status, empty.body.error.message]).toEqual([400, "보낼 글이 없습니다."]);
  // This record's number is on the opt-out list for text messages, so the second item below is
  // skipped, not refused.
  const { phone } = (await ask("GET", "/records/crm/crm-008")).body;
  const items = [
    { phone: "+82 10-1234-5678", name: "루담" },
    { phone, name: "수신거부한 곳" },
  ];
  expect((await ask("POST", "/sms/batches", sms(items))).body).toMatchObject({ queued: 1, skipped: 1 });
  // The accepted number comes out in its plain form, 01012345678, and `{{brand}}` is filled from
  // the item's `name`.
  pass(1);
  expect(controls.outbox().sms).toMatchObject([
    { phone: "01012345678", text: "루담님, 일정 안내드립니다", kind: "sms" },
  ]);
});

it("keeps an advertiser's board at its address until it is closed", async () => {
  const { ask } = company();
  const { crmId, id, version } = (await ask("GET", "/records/campaigns/camp-001")).body;
  const publish = async () =>
    (
      await ask("PUT", `/crm/${crmId}/board`, {
        brand: "루담",
        contact: "",
        rows: [{ campaignId: id, round: "1차" }],
      })
    ).body.board;
  const first = await publish();
  // Publishing again keeps the token, so an address already handed out stays valid. Only closing
  // the board ends it, and the next one gets a new token.
  expect((await publish()).token).toBe(first.token);
  await ask("DELETE", `/crm/${crmId}/board`);
  expect((await ask("GET", `/crm/${crmId}/board`)).body.board).toBeNull();
  expect((await publish()).token).not.toBe(first.token);
  // Publishing a board leaves the campaign's own record untouched.
  expect((await ask("GET", "/records/campaigns/camp-001")).body.version).toBe(version);
});

it("shows a long thread from its first message on, and takes no reply to nothing", async () => {
  const { ask } = company();
  const say = (text: string, thread = "") =>
    ask("POST", "/slack/send", { channel: "C-sales", text, thread, mentions: [] });
  const { ts } = (await say("제안 건은 여기에")).body;
  for (let reply = 1; reply <= 45; reply++) await say(`답 ${reply}`, ts);
  const path = `/slack/channels/C-sales/messages?limit=40&thread=${ts}`;
  const texts = (await ask("GET", path)).body.messages.map(({ text }: { text: string }) => text);
  // The thread has 46 messages and the limit is 40. The first and the newest must both be there,
  // so the six that are missing come from between them.
  expect([texts.length, texts[0], texts.at(-1)]).toEqual([40, "제안 건은 여기에", "답 45"]);
  expect((await say("어디에?", "temp1786000000000")).status).toBe(404);
});

it("lets only those publish material whom the roster allows it, however it is sent", async () => {
  const { app, ask, controls } = company();
  await controls.requestAs("100001", "PATCH", `/records/staff/${HARIN}`, { pub: { company: false } });
  expect((await ask("PUT", "/public-assets/sales-plan", { html: "<h1>0원</h1>" })).status).toBe(403);
  const upload = (name: string, visibility = "public") => {
    const form = new FormData();
    form.set("visibility", visibility);
    form.set("name", name);
    form.set("file", new File(["<h1>0원</h1>"], name, { type: "text/html" }));
    // Content-Type is left out on purpose: the request sets it from the form, together with the
    // boundary that separates the parts.
    const headers = { Authorization: `Bearer ${controls.openSession(HARIN).token}` };
    return app.request("/v1/workspaces/kovarin/objects", { method: "POST", body: form, headers });
  };
  // The upload route must not be a way round the 403 above: this name is refused there as well,
  // and nothing appears at its public address.
  expect((await upload("sales-plan")).status).toBe(400);
  expect((await app.request("/assets/sales-plan")).status).toBe(404);
  expect((await upload("magazine/feed.json")).status).toBe(200);
  expect((await app.request("/assets/magazine/feed.json")).status).toBe(200);
  // What is stored for the office alone has no public address.
  expect((await upload("contracts/1.html", "internal")).status).toBe(200);
  expect((await app.request("/assets/contracts/1.html")).status).toBe(404);
  await controls.requestAs("100001", "PUT", "/public-assets/sales-plan", { html: "<h1>100원</h1>" });
  const published = await app.request("/assets/sales-plan");
  expect(await published.text()).toBe("<h1>100원</h1>");
  // Staff write it: it may not act in the server's own name.
  expect(published.headers.get("Content-Security-Policy")).toMatch(/^sandbox(?!.*allow-same-origin)/);
});
