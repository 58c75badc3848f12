import { createServer as createHttp } from "node:http";
import type { AddressInfo } from "node:net";
import { listen } from "../../company-server/listen";
import { createServer } from "../../company-server/server";
import type { Measurement } from "../bench";
import { timeOf } from "../median";

const RECORDS = 50_000;
const PAGE = 1000;

/** Every page of a collection, one after another, as their texts. */
async function readAll(url: string, headers: HeadersInit): Promise<string[]> {
  const pages: string[] = [];
  let cursor: string | undefined = "";
  while (cursor !== undefined) {
    const reply = await fetch(`${url}?limit=${PAGE}${cursor && `&cursor=${cursor}`}`, { headers });
    const text: string = await reply.text();
    pages.push(text);
    cursor = /"nextCursor":"([^"]+)"\}$/.exec(text.slice(-200))?.[1];
  }
  return pages;
}

/** What reading a large collection costs beside a server that only writes the same pages from memory. */
export async function measure(): Promise<Measurement[]> {
  const company = createServer();
  const tasks = Array.from({ length: RECORDS }, (_, index) => ({
    id: `bench-${index}`,
    text: `${index}번째 업무: 제안서 초안 보내기`,
    owner: "100005",
    created: "2026-08-11",
    memo: "지난번 의견 반영해서 한 장으로",
    due: "2026-08-20",
  }));
  company.controls.seed("tasks", tasks);
  const headers = { Authorization: `Bearer ${company.controls.openSession("100005").token}` };
  const server = await listen(company, { port: 0 });
  let pages: string[] = [];
  const read = await timeOf(async () => {
    pages = await readAll(`${server.url}/v1/workspaces/kovarin/records/tasks`, headers);
  });

  const plain = createHttp((request, response) => {
    response.setHeader("Content-Type", "application/json; charset=utf-8");
    response.end(pages[Number(request.url?.slice(1))]);
  });
  await new Promise<void>((ready) => plain.listen(0, "127.0.0.1", ready));
  const { port } = plain.address() as AddressInfo;
  const written = await timeOf(async () => {
    for (const index of pages.keys())
      await (await fetch(`http://127.0.0.1:${port}/${index}`, { headers })).text();
  });
  plain.close();
  plain.closeAllConnections();
  await server.close();
  const name = `reading ${RECORDS} records (${read.toFixed(0)} ms) against writing the same JSON from memory`;
  return [{ name, value: read / written, limit: 2.5 }];
}
