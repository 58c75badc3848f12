import { html, type Markup } from "../../../base/html";
import { may } from "../../../core/access";
import { DESKS } from "../../../core/desks";
import { type DocKind, type Docs, hooks } from "../../../core/hooks";
import { findOrTell } from "../../../core/records/missing";
import { RECORD_NAME } from "../../../core/records/record-names";
import { saveText } from "../../../core/records/save";
import { isOpen } from "../../../core/render";
import { inquiryOf } from "../../../domain/brands/brands";
import { addNextRound, knowsRounds } from "../../../domain/campaigns/next-round";
import { newContract } from "../../../domain/contracts/advertiser";
import { mayDraftContract } from "../../../domain/contracts/draft";
import { newProposal } from "../../../domain/proposals/proposal";
import { newScript } from "../../../domain/scripts/script";
import { beginDoc } from "../../../tools/make-doc";
import { openCampaigns } from "../../../tools/open-record";
import { icon } from "../../../ui/drawing/icons";
import { withButton } from "../../../ui/fields/with-button";
import { closeModal, isShown, sheetNow } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";

interface Paper<Kind extends DocKind> {
  make(crm: string): Docs[Kind];
  done: string;
}

/** The documents that are begun on the card. */
const NEW_PAPERS: { [Kind in DocKind]: Paper<Kind> } = {
  proposal: {
    make: (crm) => newProposal({ crm }),
    done: "제안서를 만들었어요",
  },
  script: {
    make(crm) {
      const inquiry = inquiryOf(crm);
      return newScript({ crm }, inquiry && { inquiry });
    },
    done: "대본을 만들었어요",
  },
  contract: {
    make: (crm) => newContract({ crm }),
    done: "사업자등록증·제안서 내용을 채웠어요 — 원본과 대조해 주세요",
  },
};

export const mayMake = (kind: DocKind): boolean =>
  isOpen(DESKS[kind].route) && may("create", DESKS[kind].collection);

/** The next thing to do for an advertiser. Each press makes another one, whatever is there already. */
export function makeBar(): Markup {
  const button = (act: string, label: string): Markup =>
    html`<button type="button" class="btn" data-a="${act}">${icon("plus", "s")}${label}</button>`;
  const offered = [
    !!hooks.projModal && button("project", "프로젝트"),
    isOpen("campaign") && may("create", "campaigns") && button("new-round", "진행표"),
    ...(["proposal", "script", "contract"] as const).map(
      (kind) => mayMake(kind) && button(`new-${kind}`, RECORD_NAME[DESKS[kind].collection]),
    ),
  ].filter((one) => !!one);
  return html`${offered.length > 0 && html`<div class="evenly below">${offered}</div>`}`;
}

/** Nothing is made until the dialog is saved. */
export function makeProject(crm: string): void {
  const brand = findOrTell("crm", crm);
  if (brand) hooks.projModal?.(null, { crm, brand: brand.brand });
}

export async function makeRound(crm: string, button: HTMLButtonElement): Promise<void> {
  if (!findOrTell("crm", crm)) return;
  const sheet = sheetNow();
  if (!(await withButton(button, () => knowsRounds(crm))) || !isShown(sheet)) return;
  closeModal(sheet);
  openCampaigns(crm, async () => {
    const { round, saved } = addNextRound(crm);
    hooks.campEdit?.(round.id);
    toast(saveText(await saved, "", "서버가 받지 않아 진행표를 만들지 못했어요"));
  });
}

export async function makePaper<Kind extends DocKind>(
  kind: Kind,
  crm: string,
  done = NEW_PAPERS[kind].done,
): Promise<void> {
  if (!findOrTell("crm", crm)) return;
  const make = async (): Promise<Docs[Kind] | undefined> => {
    const sheet = sheetNow();
    // Whoever has closed the card while it was looked at is taken nowhere.
    if (kind === "contract" && !((await mayDraftContract(crm)) && isShown(sheet))) return undefined;
    return NEW_PAPERS[kind].make(crm);
  };
  await beginDoc(kind, make, done);
}
