import { go } from "../../../core/navigation";
import { findOrTell } from "../../../core/records/missing";
import { lookAgain } from "../../../core/records/read-again";
import { isOpen, render } from "../../../core/render";
import { S } from "../../../core/store";
import { newContract } from "../../../domain/contracts/advertiser";
import { ctNewest, ctOf } from "../../../domain/contracts/contract";
import { mayDraftContract } from "../../../domain/contracts/draft";
import { beginDoc } from "../../../tools/make-doc";
import { openDoc } from "../../../tools/open-record";
import { type Actions, wireActions } from "../../../ui/hand/actions";
import { askOk } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";
import { wireFilters } from "../../../ui/lists/filter-bar";
import { ctImport } from "../templates/import";
import { ctTplSheet } from "../templates/manager";
import { brandOrCompany, chosenTemplate, isWithAdvertiser } from "./view";

/** Opens the advertiser's contract, or makes their first one. */
async function choose(crm: string): Promise<void> {
  const brand = findOrTell("crm", crm);
  if (!brand) return;
  // One that is void can never be signed again.
  const newest = () => ctNewest(ctOf(crm).filter((one) => one.status !== "void" && isWithAdvertiser(one)));
  // A colleague may have made it since the page was read.
  if (!newest()) await lookAgain({ contracts: "all" });
  // Whoever has gone on meanwhile stays there.
  if (S.route !== "contract") return;
  const made = newest();
  if (made) {
    openDoc("contract", made.id);
    return toast(
      `있던 계약서를 열었어요${isOpen("crm") ? " — 새 계약서는 광고주 카드에서 만들 수 있어요" : ""}`,
    );
  }
  const name = brandOrCompany(brand);
  const isSure = await askOk(`${name} 계약서를 만들까요?`, {
    desc: "새 계약서 초안을 만들고 바로 엽니다.",
    ok: "만들기",
  });
  if (!isSure || !findOrTell("crm", crm)) return;
  const make = async () =>
    (await mayDraftContract(crm)) && S.route === "contract"
      ? newContract({ crm, tpl: chosenTemplate() || null })
      : undefined;
  await beginDoc("contract", make, `${name} 계약서를 만들었어요`);
}

const actions: Actions = {
  back: () => void go("crm"),
  brand: (id) => void choose(id),
  import: ctImport,
  templates: () => ctTplSheet(),
  template(id) {
    S.ctPickTpl = id;
    render();
  },
};

export function wireStart(view: HTMLElement, signal: AbortSignal): void {
  wireActions(view, actions, signal);
  const search = (words: string): void => {
    S.ctPickQ = words;
  };
  wireFilters(view, { "cp-q": search }, render, signal);
}
