import {
  type Contract,
  type ContractTemplate,
  CT_CAST_BIZ_TPL_NAME,
  CT_CAST_SEED,
  CT_CAST_TPL_NAME,
  ctCastBizBody,
  ctCastWithAddress,
} from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { today } from "../../base/dates";
import { add, conclude, type Outcome, saveText } from "../../core/records/save";
import { find, S } from "../../core/store";
import { newAct } from "../../domain/acts";
import { ctNewest, ctTpls } from "../../domain/contracts/contract";
import { newCastContract } from "../../domain/contracts/performer";
import { payeeIsBiz, payoutHas } from "../../domain/influencers/payouts";
import { makeDoc } from "../../tools/make-doc";
import { toast } from "../../ui/layers/toast";

/** The contract with the performer of a round. Its templates are made with the first of them. */

/** The last that was given this name: whoever leaves signed contracts their template goes on with a copy. */
const named = (wanted: string): ContractTemplate | undefined =>
  ctNewest(ctTpls().filter(({ name }) => name === wanted));

async function addTemplate(
  name: string,
  body: string,
  refused: string,
): Promise<ContractTemplate | undefined> {
  const now = today();
  const template = newRecord("ctTemplates", { name, body, status: "ready", by: S.me, at: now, updated: now });
  if ((await add("ctTemplates", template)) !== "refused") return template;
  toast(refused);
  return undefined;
}

async function baseTemplate(): Promise<ContractTemplate | undefined> {
  const base = named(CT_CAST_TPL_NAME);
  if (!base)
    return addTemplate(CT_CAST_TPL_NAME, CT_CAST_SEED, "서버가 받지 않아 출연 계약서 틀을 만들지 못했어요");
  if (ctCastWithAddress(base.body) !== base.body)
    await conclude("ctTemplates", base.id, (one) => {
      const body = ctCastWithAddress(one.body);
      if (body !== one.body) Object.assign(one, { body, updated: today() });
    });
  return find("ctTemplates", base.id);
}

async function businessTemplate(base: ContractTemplate): Promise<ContractTemplate | undefined> {
  const known = named(CT_CAST_BIZ_TPL_NAME);
  if (known) return known;
  const { body, found } = ctCastBizBody(base.body);
  const made = await addTemplate(
    CT_CAST_BIZ_TPL_NAME,
    body,
    "서버가 받지 않아 사업자 출연 계약서 틀을 만들지 못했어요",
  );
  if (made && !found)
    toast("사업자 계약서 틀의 지급 조항을 확인해 주세요 — 「3.3% 원천세」 문장을 찾지 못했어요");
  return made;
}

/** Says why there can be no contract yet. */
function obstacle(roundId: string): string | undefined {
  const round = find("campaigns", roundId);
  if (!round) return "그 회차를 찾지 못했어요";
  const performer = find("influencers", round.cast);
  if (!performer) return "이 회차에 출연자가 정해지지 않았어요";
  if (!payoutHas(performer)) return "아직 정산 정보를 못 받았어요 — 요청 링크를 먼저 보내 주세요";
  return undefined;
}

export async function ctCastNew(roundId: string): Promise<void> {
  const why = obstacle(roundId);
  if (why) return toast(why);
  let done = "";
  let outcome: Outcome | undefined;
  const make = async (): Promise<Contract | undefined> => {
    const isBusiness = payeeIsBiz(find("influencers", find("campaigns", roundId)?.cast));
    const base = await baseTemplate();
    const template = base && isBusiness ? await businessTemplate(base) : base;
    // Both may have changed while the templates were stored.
    const round = find("campaigns", roundId);
    const performer = find("influencers", round?.cast);
    if (!template || !round || !performer) return undefined;
    const contract = newCastContract(round, performer, template.id);
    outcome = await add("contracts", contract);
    if (outcome === "refused") {
      toast("서버가 받지 않아 만들지 못했어요");
      return undefined;
    }
    // A member who has cast them settled none, and their usual fee can change before this has to be drafted again.
    void conclude("campaigns", roundId, (one) => {
      if (one.cast === performer.id && !one.castFee && contract.amount) one.castFee = contract.amount;
    });
    const { crm } = round;
    const desc = `${performer.name} · ${round.round}`;
    if (crm) void add("acts", newAct("memo", { crm, title: "출연 계약서 작성", desc }));
    done = `${performer.name}님 출연 계약서를 만들었어요 — 내용을 확인해 주세요`;
    return find("contracts", contract.id);
  };
  await makeDoc("contract", make);
  if (outcome && done) toast(saveText(outcome, done));
}
