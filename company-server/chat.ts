import { randomBytes } from "node:crypto";
import { html } from "hono/html";
import { z } from "zod";
import { DateOnly, newId, type Principal } from "../contracts";
import { answerOnce, FILES_LIMIT, readJson } from "./bodies";
import type { Company } from "./company";
import { checked, forbidden, notFound } from "./errors";
import { keepFile } from "./files/stored-files";
import { type App, countIn, originOf, sendContent } from "./http";
import { showPage } from "./public/pages";
import type { ChatChannel, ChatMessage } from "./store/spaces";

const Channel = z.string().min(1);
const SendBody = z.strictObject({
  channel: Channel,
  text: z.string().min(1).max(40_000),
  thread: z.string().nullish(),
  mentions: z.array(z.strictObject({ id: z.string(), name: z.string() })).default([]),
});
const CardBody = z.looseObject({
  channel: Channel,
  kind: z.string(),
  title: z.string(),
  rows: z.array(z.looseObject({ k: z.string(), v: z.unknown() })).default([]),
  note: z.string().nullish(),
  link: z.string().nullish(),
  due: z.union([z.literal(""), DateOnly]).nullish(),
  mentionStaffIds: z.array(z.string()).default([]),
});
const UploadBody = z.strictObject({ channel: Channel, filename: z.string().min(1), dataBase64: z.base64() });

/** The company's chat workspace, as each person's own connection shows it. */
export function chatRoutes(workspace: App, open: App, company: Company): void {
  const { store } = company;
  const { channels, messages, connected } = company.spaces;
  /** Addresses of the allow page that have not been used yet. */
  const tickets = new Map<string, string>();
  /** Files sent into channels, by the key in their address. */
  const shared = store.space<string>("chat/files");

  const staff = (id: string) => company.collections.of("staff").get(id)?.record;
  const personOf = (id: string) => ({
    user: `U${id}`,
    name: String(staff(id)?.name ?? "나간 사람"),
    avatar: String(staff(id)?.photo ?? ""),
    bot: false,
  });

  const enter = ({ staffId }: Principal, id: string): ChatChannel => {
    if (!connected.has(staffId)) throw forbidden("not_connected");
    const channel = channels.get(id);
    if (!channel) throw notFound("그런 채널이 없습니다.");
    if (!channel.members.includes(staffId)) throw forbidden("이 채널에 참여하고 있지 않습니다.");
    return channel;
  };

  const say = (
    principal: Principal,
    channel: string,
    content: Pick<ChatMessage, "text"> & Partial<ChatMessage>,
  ) => {
    const { uninvited } = enter(principal, channel);
    if (connected.get(principal.staffId)?.length) throw forbidden("NEED_RELINK");
    if (uninvited) throw forbidden("이 채널에 KOVARIN OS를 먼저 초대해 주세요.");
    if (content.thread && !messages.has(`${channel} ${content.thread}`))
      throw notFound("답할 메시지가 없습니다.");
    // The time stamp is the message's id: it has to grow even within one moment.
    const last = Number([...messages.values()].at(-1)?.ts ?? 0);
    const ts = Math.max(company.now() / 1000, last + 0.000001).toFixed(6);
    const at = company.nowIso();
    const message = {
      ts,
      thread: ts,
      staffId: principal.staffId,
      at,
      reactions: [],
      files: [],
      ...content,
      channel,
    };
    messages.put(`${channel} ${ts}`, message);
    return { ok: true, ts };
  };

  workspace.get("/slack/status", (c) => {
    const missing = connected.get(c.get("principal").staffId);
    return c.json({ connected: missing !== undefined, missing: missing ?? [] });
  });

  workspace.post("/slack/connect-url", (c) => {
    const ticket = newId();
    tickets.set(ticket, c.get("principal").staffId);
    return c.json({ url: `${originOf(c)}/chat/allow/${ticket}` });
  });

  open.on(["GET", "POST"], "/chat/allow/:ticket", (c) => {
    const ticket = c.req.param("ticket");
    const staffId = tickets.get(ticket);
    if (!staffId) throw notFound("이미 쓴 주소입니다.");
    const isAllowed = c.req.method === "POST";
    if (isAllowed) {
      tickets.delete(ticket);
      connected.put(staffId, []);
    }
    const body = isAllowed
      ? html`<h1>연결했습니다</h1><p class="lead">이 창을 닫으면 앱에서 대화가 열립니다.</p>`
      : html`<h1>대화 연결</h1>
          <p class="lead">${personOf(staffId).name} 님이 속한 채널을 앱에서 보고 쓸 수 있게 합니다.</p>
          <form method="post"><button class="btn main" autofocus>허용</button></form>`;
    return showPage(c, "대화 연결", body);
  });

  workspace.delete("/slack/connection", (c) => {
    connected.remove(c.get("principal").staffId);
    return c.json({ ok: true });
  });

  workspace.get("/slack/channels", (c) => {
    const { staffId } = c.get("principal");
    if (!connected.has(staffId)) throw forbidden("not_connected");
    const own = [...channels.values()].filter(({ members }) => members.includes(staffId));
    return c.json({ channels: own.map((channel) => ({ ...channel, members: channel.members.length })) });
  });

  workspace.get("/slack/members", (c) => {
    const { members } = enter(c.get("principal"), c.req.query("channel") ?? "");
    const list = members.flatMap((id) => {
      const person = staff(id);
      if (!person) return [];
      const account = String(person.workEmail).split("@")[0];
      return {
        id: `U${id}`,
        name: person.name,
        alts: [account],
        avatar: person.photo ?? "",
        title: person.role,
      };
    });
    return c.json({ members: list });
  });

  workspace.get("/slack/channels/:channel/messages", (c) => {
    const { id } = enter(c.get("principal"), c.req.param("channel"));
    const thread = c.req.query("thread");
    const here = [...messages.values()].filter(({ channel }) => channel === id);
    const shown = here.filter((message) => message.thread === (thread || message.ts));
    const newest = shown.slice(-countIn(c, "limit", 40));
    // A thread begins with its parent, however long it is.
    if (thread && shown[0]) newest[0] = shown[0];
    const list = newest.map(({ staffId, channel: _, thread: __, ...message }) => ({
      ...message,
      ...personOf(staffId),
      replies: here.filter(({ thread: parent, ts }) => parent === message.ts && ts !== parent).length,
    }));
    return c.json({ messages: list });
  });

  workspace.post("/slack/send", async (c) => {
    const { channel, text, thread, mentions } = checked(SendBody, await readJson(c));
    const called = mentions.map(({ id }) => id.replace(/^U/, ""));
    return answerOnce(c, company, () =>
      say(c.get("principal"), channel, { text, mentions: called, ...(thread ? { thread } : {}) }),
    );
  });

  workspace.post("/slack/share-card", async (c) => {
    const card = checked(CardBody, await readJson(c));
    const { channel, kind, title, rows, note, link, due, mentionStaffIds: mentions } = card;
    const lines = [
      mentions.map((id) => `@${personOf(id).name}`).join(" "),
      `${kind} · ${title}`,
      ...rows.map(({ k, v }) => `${k}: ${v}`),
      due && `날짜: ${due}`,
      note,
      link,
    ];
    return answerOnce(c, company, () =>
      say(c.get("principal"), channel, {
        text: lines.filter(Boolean).join("\n"),
        mentions,
        ...(due ? { due } : {}),
      }),
    );
  });

  workspace.post("/slack/upload", async (c) => {
    const { channel, filename, dataBase64 } = checked(UploadBody, await readJson(c, FILES_LIMIT));
    const id = newId();
    // Whoever reads the message opens it in a browser, which is not signed in: only the address lets them.
    const key = randomBytes(16).toString("base64url");
    const files = [{ name: filename, url: `${originOf(c)}/chat/files/${key}` }];
    return c.json(
      store.write(() => {
        keepFile(company, { id, name: filename, type: "" }, Buffer.from(dataBase64, "base64"));
        shared.put(key, id);
        return say(c.get("principal"), channel, { text: "", files });
      }),
    );
  });

  open.get("/chat/files/:key", (c) => {
    const id = shared.get(c.req.param("key")) ?? "";
    const content = store.openFile(id);
    if (!content) throw notFound("없는 파일입니다.");
    const name = encodeURIComponent(company.spaces.files.get(id)?.name ?? "file");
    return sendContent(c, content, {
      "Content-Type": "application/octet-stream",
      "Content-Disposition": `attachment; filename*=UTF-8''${name}`,
    });
  });
}
