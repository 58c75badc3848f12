import { beforeEach, describe, expect, test } from "vitest";
import { type Fields, Office, type Page } from "../../../tests/office";

let office: Office;
let mine: Page;
let theirs: Page;

const wait = () => office.clock.pass(2_000);
const onServer = () => office.record("crm", "b1");
const here = () => mine.find("crm", "b1");

beforeEach(async () => {
  office = new Office({ "100001": "pm", "100002": "member" });
  office.server.controls.seed("crm", [{ id: "b1", brand: "별빛", stage: "new", memo: "", contact: "김" }]);
  mine = office.open(["crm"]);
  theirs = office.open(["crm"], { person: "100002" });
  for (const page of [mine, theirs]) void page.load();
  await wait();
});

type Edit = (brand: Fields) => void;
const set =
  (fields: Partial<Fields>): Edit =>
  (brand) =>
    void Object.assign(brand, fields);

const add =
  (field: string): Edit =>
  (brand) =>
    void Object.assign(brand, { [field]: `${brand[field]}!` });

async function edit(page: Page, write: Edit, concludes = false) {
  page.sync.edit("crm", "b1", write as never, { concludes });
  const saved = page.sync.save("crm", ["b1"]);
  await wait();
  return saved;
}

/** A colleague works on the record, and this page hears of it at once. */
async function change(fields: Partial<Fields>) {
  await edit(theirs, set(fields));
  void mine.sync.read("crm");
  await wait();
}

describe("what follows from a record", () => {
  const contact: Edit = (brand) => {
    if (brand.stage === "new") brand.stage = "contacted";
  };

  test("does not follow once a colleague has gone on, and nobody hears of it", async () => {
    await edit(theirs, set({ stage: "nego" }));
    expect(await edit(mine, contact, true)).toBe("taken");
    expect([onServer()?.stage, here()?.stage]).toEqual(["nego", "nego"]);
    expect([...mine.lost, ...mine.cards]).toEqual([]);
  });

  test("is asked again when the newer record comes in first, until the server has taken it", async () => {
    mine.options.fate = ({ method }) => (method === "PATCH" ? { status: 503 } : undefined);
    void edit(mine, contact, true);
    await wait();
    await change({ stage: "nego" });
    expect(here()?.stage).toBe("nego");
    mine.options.fate = undefined;
    await edit(mine, contact, true);
    await change({ stage: "new" });
    expect([onServer()?.stage, here()?.stage]).toEqual(["new", "new"]);
  });

  test("follows on the newer record though it had written nothing on the old one", async () => {
    await change({ contact: "박", memo: "박 담당 단가" });
    await edit(theirs, set({ contact: "최", memo: "최 담당 단가" }));
    const agree: Edit = (brand) => {
      if (brand.contact !== "박") brand.memo = "";
      brand.contact = "박";
      brand.phone = "010";
    };
    await edit(mine, agree, true);
    expect(onServer()).toMatchObject({ contact: "박", memo: "", phone: "010" });
  });

  test("takes nothing of a colleague's along when the person has chosen once more", async () => {
    mine.options.fate = ({ method }) => (method === "PATCH" ? { status: 503 } : undefined);
    void edit(mine, set({ contact: "최", memo: "최 담당 단가" }), true);
    await wait();
    await change({ contact: "박", memo: "박 담당 단가" });
    mine.options.fate = undefined;
    await edit(mine, set({ contact: "이", memo: "" }), true);
    expect(onServer()).toMatchObject({ contact: "이", memo: "" });
  });

  test("leaves what the person has written over it since", async () => {
    mine.options.fate = ({ method }) => (method === "PATCH" ? { status: 503 } : undefined);
    void edit(mine, contact, true);
    void edit(mine, set({ stage: "live" }));
    await wait();
    mine.options.fate = undefined;
    await change({ stage: "nego" });
    await office.clock.pass(30_000);
    expect(onServer()?.stage).toBe("live");
  });
});

describe("an answer", () => {
  test("changes only what it is about, as its person saw it when the question opened", async () => {
    mine.sync.look();
    await change({ memo: "동료가 쓴 글", contact: "박" });
    await edit(mine, (brand) => {
      brand.memo = `${brand.memo}내가 쓴 글`;
      brand.phone = "010";
    });
    expect(onServer()).toMatchObject({ memo: "내가 쓴 글", contact: "박", phone: "010" });
    expect(mine.lost).toMatchObject([
      { why: "replaced", record: { memo: "동료가 쓴 글" }, fields: ["memo"] },
    ]);
    await edit(mine, add("memo"));
    expect(onServer()?.memo).toBe("내가 쓴 글!");
    expect(mine.lost).toHaveLength(1);
  });

  test("that follows from the record is about the record as it is, and still replaces no words unsaid", async () => {
    mine.sync.look();
    await change({ contact: "최", stage: "nego" });
    const choose: Edit = (brand) => {
      brand.contact = "박";
      if (brand.stage === "new") brand.stage = "contacted";
    };
    await edit(mine, choose, true);
    expect(onServer()).toMatchObject({ contact: "박", stage: "nego" });
    expect(mine.lost).toMatchObject([{ why: "replaced", record: { contact: "최" }, fields: ["contact"] }]);
  });

  test("that waits for an upload keeps what was seen, whatever is pressed meanwhile", async () => {
    mine.sync.look();
    const goOn = mine.sync.hold();
    await change({ memo: "동료가 쓴 글" });
    mine.sync.look();
    await edit(mine, add("contact"));
    expect(mine.lost).toEqual([]);
    goOn();
    await edit(mine, set({ memo: "올린 파일" }));
    expect(onServer()).toMatchObject({ memo: "올린 파일", contact: "김!" });
    expect(mine.lost).toMatchObject([{ why: "replaced", record: { memo: "동료가 쓴 글" } }]);
  });

  test("to delete stops at what a colleague wrote behind the question, and says so once", async () => {
    const remove = async () => {
      mine.sync.remove("crm", ["b1"]);
      const removed = mine.sync.save("crm", ["b1"]);
      await wait();
      return removed;
    };
    mine.sync.look();
    await change({ memo: "동료가 쓴 글" });
    expect(await remove()).toBe("refused");
    expect(here()?.memo).toBe("동료가 쓴 글");
    expect(mine.cards.map(({ message }) => message)).toEqual(["삭제하려는 항목을 다른 분이 방금 고쳤어요."]);
    expect(await remove()).toBe("taken");
    expect(onServer()).toBeUndefined();
  });
});
