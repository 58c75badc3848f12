import type { Contract } from "../../../../../../contracts";
import { dayInName, today } from "../../../base/dates";
import { may } from "../../../core/access";
import { reasonOf } from "../../../core/reason";
import { findOrTell } from "../../../core/records/missing";
import { type Outcome, saveText } from "../../../core/records/save";
import { render } from "../../../core/render";
import { server } from "../../../core/server";
import { DB, find, S } from "../../../core/store";
import { newAct } from "../../../domain/acts";
import { ctIsCast, ctName, ctWasSigned } from "../../../domain/contracts/contract";
import { ctFilmingMoved } from "../../../domain/contracts/filming";
import { ctSays } from "../../../domain/contracts/holes";
import { ctCastInf, ctSwapMasks, type Revealed } from "../../../domain/contracts/performer";
import { letOutPaper, withNews } from "../../../domain/leaving/gate";
import { wordsOf } from "../../../domain/leaving/news";
import { fileDocument, pdfFailed, standalone, toPDF } from "../../../pieces/documents/print";
import { toast } from "../../../ui/layers/toast";
import { aboutEmptyPlaces, contractPaper, isContractUnsure } from "./paper";

const MARGINS = "18mm 16mm";

/** The contract as a page of its own, exactly as the screen shows it, with nothing to write in. */
const ctPrintHTML = (contract: Contract): string =>
  standalone(ctName(contract, contract.company), contractPaper(contract, { fixed: true }), MARGINS);

/**
 * The real numbers of a contract's performer. The server gives them to PMs alone and notes each time; here they go into
 * the one document that leaves and nowhere else. Nothing comes back once the person was told why.
 */
async function ctCastReveal(contract: Contract): Promise<Revealed | undefined> {
  const performer = ctCastInf(contract);
  if (!performer) {
    const namesakes = DB.influencers.filter(({ name }) => name === contract.company);
    toast(
      namesakes.length === 1
        ? `출연자가 다시 보낸 정산 정보가 계약서와 달라요${contract.status === "signed" ? "" : " — 지우고 새로 만들어 주세요"}`
        : "이 계약서의 출연자를 특정하지 못했어요 — 이름이 겹치는지 확인해 주세요",
    );
    return undefined;
  }
  const { client } = server;
  if (!client?.payoutReveal) {
    toast("서버에 연결된 뒤에 만들 수 있어요");
    return undefined;
  }
  try {
    const numbers = await client.payoutReveal(performer.id);
    if (!numbers.rrn && !numbers.bank) throw new Error("빈 값");
    return { ...numbers, phone: performer.phone };
  } catch (error) {
    toast(`주민번호·계좌 원본을 받지 못했어요 — ${reasonOf(error)}`);
    return undefined;
  }
}

/** The paper that both sides have signed stays in the file box, and the day on which it was printed in the contract. */
const keepsLast = (id: string): boolean => {
  const contract = find("contracts", id);
  return !!contract && ctWasSigned(contract);
};

/** Puts it where only PMs see it. Others can add to the box, but not see what lies there. */
const file = (
  { id, crm }: Contract,
  brand: string,
  name: string,
  content: Blob,
): Promise<Outcome | undefined> =>
  fileDocument(
    {
      folder: "contracts",
      storedAs: `${brand}_계약서_${dayInName()}`,
      content,
      entry: { name, glyph: "📄", doc: "contract", crm, contract: id, pmOnly: true, tags: ["계약서"] },
      isLast: (one) => !keepsLast(id) && one.doc === "contract" && one.contract === id && one.pmOnly,
    },
    (step) => {
      if (!keepsLast(id))
        step.change("contracts", id, (one) => {
          one.pdfAt = today();
        });
      const desc = `${name} · PM 전용`;
      if (crm) step.add("acts", newAct("upload", { crm, title: "계약서 PDF 발행", desc }));
    },
  );

/** Phone and account are those of today. An address or a day may have been written for this contract alone, and stays. */
function aboutChanges(contract: Contract): string[] {
  if (ctWasSigned(contract)) return [];
  const performer = ctIsCast(contract) ? ctCastInf(contract) : undefined;
  const [known, written] = [performer?.address.trim(), contract.usp.trim()];
  const hasMoved = ctSays(contract, "usp") && known && written && known !== written;
  return [
    hasMoved ? "제품 수령 주소가 인플루언서 명부와 달라요" : "",
    ctFilmingMoved(contract) ? "촬영일이 진행표와 달라요" : "",
  ];
}

const textOf = (contract: Contract): string => wordsOf(contractPaper(contract, { fixed: true }).text);

async function make(contract: Contract, news: readonly string[]): Promise<void> {
  const isCast = ctIsCast(contract);
  const numbers = isCast ? await ctCastReveal(contract) : undefined;
  if (isCast && !numbers) return;
  const brand = find("crm", contract.crm)?.brand || contract.company || "미지정";
  const name = `${brand}_${isCast ? "출연계약서" : "PPL광고계약서"}_${dayInName()}.pdf`;
  try {
    const printed = numbers ? ctSwapMasks(contract, numbers) : contract;
    const told = [...news, aboutEmptyPlaces(printed), ...aboutChanges(contract)].filter(Boolean);
    const content = await toPDF(ctPrintHTML(printed), name, told);
    if (!content) return;
    const outcome = await file(contract, brand, name, content);
    const isOld = !server.client?.internalUpload && may("create", "files");
    const done = outcome
      ? saveText(outcome, "PDF 를 만들고 파일함(PM 전용)에 넣었어요")
      : `PDF 를 내려받았어요${isOld ? " — 파일함 저장은 앱을 업데이트해 주세요" : ""}`;
    toast(withNews(done, told));
  } catch (error) {
    pdfFailed(error);
  }
}

export async function ctMakePDF(id: string): Promise<void> {
  const contract = findOrTell("contracts", id);
  if (!contract || S.ctMaking?.has(id)) return;
  if (isContractUnsure(contract)) return toast("사업자등록증에서 읽은 값을 먼저 확인해 주세요");
  S.ctMaking = new Set(S.ctMaking).add(id);
  render();
  try {
    const { tpl } = contract;
    const performer = ctIsCast(contract) ? ctCastInf(contract) : undefined;
    const passed = await letOutPaper("contracts", id, "저장", textOf, {
      ctTemplates: tpl ? [tpl] : [],
      influencers: performer ? [performer.id] : [],
    });
    if (!passed) return;
    if (isContractUnsure(passed.made)) return toast("사업자등록증에서 읽은 값을 먼저 확인해 주세요");
    await make(structuredClone(passed.made), passed.news);
  } finally {
    S.ctMaking = new Set([...(S.ctMaking ?? [])].filter((one) => one !== id));
    render();
  }
}
