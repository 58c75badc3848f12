import { ApiBackend } from "../../apps/desktop/backend/api-adapter";
import { createSync } from "../../apps/desktop/backend/sync";
import { COLLECTIONS } from "../../apps/desktop/scripts/core/store";
import { listen } from "../../company-server/listen";
import { createServer } from "../../company-server/server";
import type { PageRecord } from "../../contracts/entity";
import type { Measurement } from "../bench";
import { timeOf } from "../median";

const BRANDS = 10_000;
const RECORDS = 50_000;

/** Without the moment in which further changes are gathered: it costs nothing but patience. */
const eager = {
  now: Date.now,
  after(_ms: number, run: () => void) {
    const turn = setImmediate(run);
    return () => clearImmediate(turn);
  },
};
const silent = { changed() {}, failed() {}, lost() {}, progress() {} };

/** Saving one record of many, and reading a company at start, each against the work that cannot be spared. */
export async function measure(): Promise<Measurement[]> {
  const company = createServer({ example: false });
  company.controls.seed("staff", [{ id: "100001", name: "PM", perm: "pm", color: "#888", menusFull: true }]);
  const memo = "지난주에 전화로 여름 캠페인 일정을 물어보셨고, 견적서를 다시 보내 드리기로 했습니다.";
  const brands = (from: number, count: number) =>
    Array.from({ length: count }, (_, at) => ({ id: `b${from + at}`, brand: `브랜드 ${from + at}`, memo }));
  const task = { memo, created: "2026-03-02", owner: "100001" };
  company.controls.seed("crm", brands(0, BRANDS));
  company.controls.seed(
    "tasks",
    Array.from({ length: RECORDS - BRANDS }, (_, at) => ({ id: `t${at}`, text: `업무 ${at}`, ...task })),
  );
  const { url, close } = await listen(company, { port: 0 });
  const { token } = company.controls.openSession("100001");
  const api = new ApiBackend({ config: { baseUrl: url, workspace: "kovarin" }, getToken: () => token });
  const open = () => {
    const records: Record<string, PageRecord[]> = Object.fromEntries(COLLECTIONS.map((name) => [name, []]));
    return { records, sync: createSync({ records, server: () => api.records, on: silent, clock: eager }) };
  };
  try {
    const reading = await timeOf(() => Promise.all(COLLECTIONS.map((name) => api.records.listRecords(name))));
    const starting = await timeOf(() => {
      const { sync } = open();
      return Promise.all(COLLECTIONS.map((name) => sync.read(name)));
    });

    const { records, sync } = open();
    await sync.read("crm");
    const one = records.crm?.[BRANDS >> 1] as PageRecord & { memo: string };
    let round = 0;
    const saving = await timeOf(() => {
      one.memo = `${round++}`;
      return sync.save("crm", [one.id]);
    });
    const writing = await timeOf(() => JSON.stringify(records.crm));
    return [
      {
        name: "one changed advertiser of 10,000 saved, against writing the list as text",
        value: saving / writing,
        limit: 1,
      },
      {
        name: "50,000 records at start, against fetching and parsing alone",
        value: starting / reading,
        limit: 2,
      },
    ];
  } finally {
    close();
  }
}
