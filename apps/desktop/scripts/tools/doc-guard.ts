import { codecByName } from "../../../../contracts/registry";
import { device } from "../base/device";
import { 조사 } from "../base/korean";
import { may } from "../core/access";
import { DESKS } from "../core/desks";
import { type DocKind, type Docs, hooks } from "../core/hooks";
import { openDocNow } from "../core/navigation";
import { RECORD_NAME } from "../core/records/record-names";
import { saveText } from "../core/records/save";
import { waitsForButton } from "../core/records/writing";
import { find, S } from "../core/store";
import { trashWarning } from "../core/trash/list";
import { logAct } from "../domain/acts";
import { ctName } from "../domain/contracts/contract";
import { leaveOut } from "../domain/sending/draft";
import { throwAway } from "../domain/trash/throw-away";
import { askPick } from "../ui/layers/ask";
import { toast } from "../ui/layers/toast";

/**
 * Making a document stores it at once. Whoever leaves it without a word written is asked whether it should stay,
 * so that the lists do not fill with empty ones.
 */
declare module "../core/store" {
  interface UiState {
    /** The document just made, who has made it, and what it said then. */
    docJustMade?: string | undefined;
    docJustMadeKind?: DocKind | undefined;
    docJustMadeBy?: string | undefined;
    docJustMadeBase?: string | undefined;
  }
}

interface Doc<Kind extends DocKind> {
  /** What the entry in the trash is filed under. */
  trash: string;
  label(doc: Docs[Kind]): string;
  /** Entered into the advertiser's log. */
  log?: string;
}

const DOCS: { [Kind in DocKind]: Doc<Kind> } = {
  script: {
    trash: "scripts",
    label: ({ scenes, brand }) => scenes?.__head?.title || `${brand || "브랜드 미정"} 촬영 대본`,
    log: "대본 문서 삭제",
  },
  proposal: {
    trash: "proposal",
    label: ({ brand }) => brand || "(브랜드 없음)",
  },
  contract: {
    trash: "contract",
    label: (contract) => ctName(contract, contract.company || "상호 미정"),
    log: "계약서 문서 삭제",
  },
};

/** Entered by the server, and by a script's screen when a field is left. Nobody wrote it. */
const BY_ITSELF = ["createdById", "script"];

/**
 * What a document says. In the server's form and without empty fields: once the record has been read back, the
 * page's own has more of them.
 */
export function docLeaveFingerprint<Kind extends DocKind>(kind: Kind, doc: Docs[Kind]): string {
  const fields = { ...codecByName.get(DESKS[kind].collection)?.fromLegacy(doc), proj: doc.proj };
  const written = Object.entries(fields).filter(
    ([name, value]) => value !== undefined && value !== null && value !== "" && !BY_ITSELF.includes(name),
  );
  return JSON.stringify(written);
}

export function markDocJustMade<Kind extends DocKind>(kind: Kind, doc: Docs[Kind]): void {
  S.docJustMade = doc.id;
  S.docJustMadeKind = kind;
  S.docJustMadeBy = S.me;
  S.docJustMadeBase = docLeaveFingerprint(kind, doc);
}

export function forgetDocJustMade(): void {
  S.docJustMade = S.docJustMadeKind = S.docJustMadeBy = S.docJustMadeBase = undefined;
}

export const emptyDocGuardKey = (): string => `kvos-empty-doc-guard-${S.me || "guest"}`;
export const emptyDocGuardOff = (): boolean => !!device.text(emptyDocGuardKey());

/** The document, as long as it is as empty as the present person has made it. */
function untouched<Kind extends DocKind>(kind: Kind, id: string): Docs[Kind] | undefined {
  const doc = find(DESKS[kind].collection, id) as Docs[Kind] | undefined;
  const isMarked = S.docJustMade === id && S.docJustMadeKind === kind && S.docJustMadeBy === S.me;
  if (!doc || !isMarked || !may("delete", DESKS[kind].collection, doc as never)) return undefined;
  return docLeaveFingerprint(kind, doc) === S.docJustMadeBase ? doc : undefined;
}

async function deleteEmpty<Kind extends DocKind>(kind: Kind, doc: Docs[Kind]): Promise<void> {
  const { collection } = DESKS[kind];
  const { trash, label, log } = DOCS[kind];
  const title = label(doc);
  const isKnown = !waitsForButton(collection, doc.id);
  leaveOut("mailProposalId", [doc.id]);
  const outcome = await throwAway({ kind: trash, label: title, contents: { [kind]: doc } });
  if (log && isKnown && doc.crm && outcome !== "refused")
    void logAct("memo", { crm: doc.crm, title: log, desc: title });
  toast(saveText(outcome, `${조사(RECORD_NAME[collection], "을")} 지웠어요`));
}

/** Before a document is left: deleted, left in its list, or nothing when the person goes on writing. */
export async function askLeaveDoc(kind: DocKind, id: string): Promise<"del" | "keep" | null> {
  const doc = untouched(kind, id);
  if (!doc || emptyDocGuardOff()) {
    forgetDocJustMade();
    return "keep";
  }
  const answer = await askPick(
    `빈 ${조사(RECORD_NAME[DESKS[kind].collection], "을")} 두고 나갈까요?`,
    [
      {
        value: "del",
        label: "지우고 나가기",
        desc: trashWarning({ [kind]: doc }) || "휴지통에 보관한 뒤 목록에서 지웁니다.",
        danger: true,
      },
      { value: "keep", label: "그냥 두기", desc: "빈 문서를 목록에 그대로 둡니다." },
      {
        value: "keep-never",
        label: "그냥 두고 다시 묻지 않기",
        desc: "앞으로 빈 문서를 자동으로 남깁니다.",
      },
    ],
    { no: "계속 쓰기" },
  );
  // A colleague may have begun to write in it meanwhile.
  const empty = untouched(kind, id);
  forgetDocJustMade();
  if (answer === null) return null;
  if (answer === "keep-never") device.setText(emptyDocGuardKey(), "1");
  if (answer !== "del" || !empty) return "keep";
  await deleteEmpty(kind, empty);
  return "del";
}

/**
 * Asks about the untouched document before another one is made, as only one is remembered. False when the
 * person stays.
 */
export async function leaveDocFirst(): Promise<boolean> {
  const open = openDocNow();
  return !open?.record || (await askLeaveDoc(open.kind, open.record.id)) !== null;
}

hooks.askLeaveDoc = askLeaveDoc;
hooks.forgetDocJustMade = forgetDocJustMade;
