// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { createServer } from "../../../../company-server/server";
import { signIn } from "../../../../tests/sit-down";
import type { RecordServer } from "../../backend/records";
import { loadCompany } from "./company";
import { hooks } from "./hooks";
import { READ_LAST } from "./records/reading";
import { untilRead } from "./records/sync";
import { server } from "./server";

const [PM, MEMBER] = ["100001", "100005"];
const company = createServer();

/** Somebody signs in, and has all lists but the last. Gives what lets that one arrive. */
async function enter(person: string): Promise<() => void> {
  await signIn(company, person);
  const records = server.client?.records as RecordServer;
  const { listRecords } = records;
  let arrive = () => {};
  const arrival = new Promise<void>((done) => {
    arrive = done;
  });
  const asked = vi.spyOn(records, "listRecords").mockImplementation(async (name, begun) => {
    if (name === READ_LAST) await arrival;
    return listRecords(name, begun);
  });
  await loadCompany();
  await vi.waitFor(() => expect(asked).toHaveBeenCalledWith(READ_LAST, expect.anything()), 5_000);
  return arrive;
}

test("older records are brought up to date once the PM has all lists, and by nobody else", async () => {
  const run = vi.fn(async () => {});
  hooks.runMigrations = run;
  const arriveForMember = await enter(MEMBER);
  arriveForMember();
  await untilRead([READ_LAST]);
  const arrive = await enter(PM);
  await new Promise((done) => setTimeout(done, 50));
  expect(run).not.toHaveBeenCalled();
  arrive();
  await vi.waitFor(() => expect(run).toHaveBeenCalledOnce(), 5_000);
});
