import type { FileRecord, Proposal, Script } from "../../../../contracts";
import { today } from "../base/dates";
import { device } from "../base/device";
import { messageOf } from "../base/errors";
import { hooks } from "../core/hooks";
import { addDerived } from "../core/records/derived";
import { changeAll, type Outcome, type Step } from "../core/records/save";
import { DB, find, S } from "../core/store";
import { derivedId, inquiryPapers, licenceAdds, takeLicence } from "./inquiries";

/** The shape of data that this build expects. */
const SCHEMA_VERSION = 4;
const VERSION_KEY = "kvos_schema_ver";

/** Fails when the server did not take everything: the step runs again at the next start. */
function settled(outcome: Outcome): void {
  if (outcome !== "taken") throw new Error(`저장되지 않았습니다 (${outcome})`);
}

/** Business details and documents that came with inquiries belong to the advertiser. */
async function businessDetails(): Promise<void> {
  let brands = 0;
  const papers: FileRecord[] = [];
  const fill = (step: Step): void => {
    for (const inquiry of DB.inquiries) {
      const brand = find("crm", inquiry.crmId);
      if (!brand) continue;
      if (licenceAdds(brand, inquiry).length) {
        brands++;
        step.conclude("crm", brand.id, (record) => {
          // Whoever has entered the details may have taken out what was misread.
          if (record.bizFrom !== "hand") takeLicence(record, inquiry);
        });
      }
      papers.push(...inquiryPapers(inquiry, brand.id));
    }
  };
  settled(await changeAll(fill));
  await addDerived("files", papers);
  if (brands || papers.length)
    console.info(`[마이그레이션] 사업자 정보 ${brands}곳 · 서류 ${papers.length}건`);
}

/** Proposals once held the script as well. */
type OldProposal = Proposal & { script?: string; scenes?: Script["scenes"]; scriptNote?: string };

function scriptOf(proposal: OldProposal): Script | undefined {
  const { id, blocks = [], scenes = {}, script = "" } = proposal;
  const hasScenes = Object.keys(scenes ?? {}).length > 0;
  if (!hasScenes && !script?.trim()) return undefined;
  return {
    id: derivedId(id, "script"),
    crm: proposal.crm || null,
    fromProp: id,
    brand: proposal.brand || "",
    product: "",
    blocks: blocks.map(({ id, preset, title, rows }) => ({ id, preset, title, rows })),
    scenes: structuredClone(scenes ?? {}),
    raw: hasScenes ? "" : script,
    script: hasScenes ? script : "",
    usp: "",
    note: proposal.scriptNote || "",
    status: "draft",
    owner: proposal.owner || S.me || null,
    at: proposal.at || today(),
    updated: proposal.updated || today(),
  };
}

async function scriptsOfTheirOwn(): Promise<void> {
  const done = new Set(DB.scripts.map(({ fromProp }) => fromProp));
  const scripts = DB.proposals.flatMap((proposal) =>
    done.has(proposal.id) ? [] : (scriptOf(proposal as OldProposal) ?? []),
  );
  if (!scripts.length) return;
  await addDerived("scripts", scripts);
  console.info(`[마이그레이션] 대본 ${scripts.length}건을 독립 문서로 옮겼습니다`);
}

/** Each step changes only what is still missing, since every computer runs it over the same data. */
const MIGRATIONS = [
  { to: 3, run: businessDetails },
  { to: 4, run: scriptsOfTheirOwn },
];

/** Brings older records into the present shape. Call it on a PM's page that has read everything. */
export async function runMigrations(): Promise<void> {
  const version = Number.parseInt(device.text(VERSION_KEY) ?? "", 10) || 0;
  if (version >= SCHEMA_VERSION) return;
  for (const { to, run } of MIGRATIONS) {
    if (to <= version) continue;
    try {
      await run();
      console.info("[마이그레이션] 단계", to, "적용됨");
    } catch (error) {
      console.warn("[마이그레이션] 단계", to, "실패 — 중단", messageOf(error));
      return;
    }
  }
  device.setText(VERSION_KEY, String(SCHEMA_VERSION));
}

hooks.runMigrations = runMigrations;
