import {
  formatPhone,
  MAIL_CC,
  MAIL_SENDER,
  PP_PRESETS,
  type ProgramKey,
  programRows,
  sceneNames,
} from "../../contracts";
import type { Company } from "../company";
import { type Seed, seed } from "../seed";
import { type Brand, personName, phoneOf, uspOf } from "./brands";
import { at, type Days, dice, numbered } from "./days";
import { RATES, TEMPLATES } from "./offers";
import { MAKERS, SCOUTS, SELLERS } from "./people";

const NICKS = [
  ["소담", "sodam"],
  ["유리온", "yurion"],
  ["해미르", "haemir"],
  ["다솜빛", "dasombit"],
  ["이루", "iru"],
  ["노아린", "noarin"],
  ["봄날결", "bomnalgyeol"],
  ["하루온", "haruon"],
  ["여울", "yeoul"],
  ["미소담", "misodam"],
] as const;
const STYLES = [
  ["", ""],
  [" 스튜디오", ".studio"],
  ["의 하루", ".daily"],
  [" 로그", ".log"],
  ["네 집", ".home"],
] as const;

function influencersOf({ day, time }: Days): Seed<"influencers">[] {
  const roll = dice(33);
  const STATES = ["미컨택", "촬영한적있음", "컨택중", "회신대기", "진행중", "완료", "보류"];
  return Array.from({ length: 48 }, (_, index) => {
    const progress = at(STATES, index);
    const isPaid = progress === "완료" || progress === "진행중";
    const submitted = time(-index - 3, "20:15");
    const [[nick, latin], [style, latinStyle]] = [at(NICKS, index), at(STYLES, Math.floor(index / 10))];
    return {
      id: numbered("inf", index),
      name: nick + style,
      manager: at(SCOUTS, index),
      gender: index % 3 ? "여" : "남",
      instagram: `@${latin}${latinStyle}.example`,
      followers: at(["3.2만", "12만", "5만~", "28만", "8,400", "1.1만", "54만"], index),
      price: String((3 + roll(15)) * 100_000),
      phone: phoneOf(index + 300).replaceAll("-", ""),
      address: `서울특별시 예시구 모델로 ${index + 3}`,
      progress,
      contacted: index % 7 !== 0,
      contactedAt: index % 7 ? day(-index) : "",
      mailing: index % 4 === 0,
      added: day(-index * 3 - 5),
      note: index % 5 ? "" : "오전 촬영 선호",
      ...(isPaid
        ? {
            rrnMask: "950101-2******",
            bankMask: "110-***-****45",
            bankName: "예시은행",
            payeeType: "person",
            payoutAt: submitted,
            proposalOk: index % 2 === 0 ? true : null,
            ...(progress === "완료" ? { payoutDoneAt: time(-1, "11:00"), payoutDoneFor: submitted } : {}),
          }
        : {}),
    };
  });
}

const blockOf = (key: ProgramKey, id: string) => {
  const { n, optional, price, priceNote, shots, links, note } = PP_PRESETS[key];
  return {
    id,
    preset: key,
    title: n,
    optional: optional === true,
    price,
    priceNote: priceNote ?? "",
    shots: Array.from({ length: shots || 4 }, () => null),
    rows: programRows(key),
    links: [...links],
    note: note ?? "",
  };
};

function proposalsOf(brands: readonly Brand[], { day }: Days): Seed<"proposals">[] {
  const asked = brands.filter(({ stage }) => stage === "nego" || stage === "live");
  return Array.from({ length: 16 }, (_, index) => {
    const brand = at(asked, index * 2);
    const id = numbered("prop", index);
    const keys: ProgramKey[] = at(
      [["pklook"], ["pklook", "beforeafter"], ["street", "magazine"], ["morent"]],
      index,
    );
    return {
      id,
      crm: brand.id,
      brand: brand.brand,
      owner: at(SELLERS, index),
      at: day(-index * 4),
      status:
        brand.stage === "live" ? "won" : at(["draft", "sent", "review", "sent", "lost"] as const, index),
      lead: `일상 장면에서 자연스럽게 만나는 ${brand.product} 캠페인입니다.\n메인 콘텐츠 1편으로 반응을 보고 넓혀 갑니다.`,
      bullets: ["1편 테스트 후 확장 가능", "또는 3편 패키지로 효율 극대화 가능"],
      blocks: keys.map((key, n) => blockOf(key, `${id}-${n + 1}`)),
      pkgOn: keys.length > 1,
      pkgDis: keys.length > 1 ? 500_000 : 0,
      commerce: index % 5 ? [] : ["basic"],
      foot: `벤타(VANTU) · 광고 문의 ${MAIL_SENDER}`,
      spawned: brand.stage === "live",
    };
  });
}

function scriptsOf(
  projects: readonly Seed<"projects">[],
  brands: readonly Brand[],
  { day }: Days,
): Seed<"scripts">[] {
  return projects.slice(8, 20).map((project, index) => {
    const product = brands.find(({ id }) => id === project.crm)?.product ?? "제품";
    const key: ProgramKey = index % 2 ? "street" : "pklook";
    const { id: block, preset, title, rows } = blockOf(key, `${numbered("script", index)}-1`);
    const written = index % 3 === 0 ? 3 : index % 3 === 1 ? 1 : 0;
    const LINES = [
      `요즘 제일 잘 쓰는 게 뭐예요? 아, ${product}!`,
      "이거 없으면 허전해요. 하루에 제일 먼저 찾거든요.",
      "여러분은 요즘 뭐 쓰세요? 댓글로 알려 주세요!",
    ];
    const names = (sceneNames(rows) ?? []).slice(0, written);
    const scenes = names.map((_, n) => [
      `${block}:${n}`,
      { act: "자연광, 걸어가며 대화", line: at(LINES, n), memo: n === 1 ? "제품 클로즈업" : "" },
    ]);
    return {
      id: numbered("script", index),
      crm: project.crm ?? null,
      proj: project.id,
      brand: project.brand ?? "",
      product,
      blocks: [{ id: block, preset, title, rows }],
      scenes: Object.fromEntries(scenes),
      status: "draft",
      script: names.map((name, n) => `[${name}]\n${at(LINES, n)}`).join("\n\n"),
      raw: "",
      usp: uspOf(product),
      owner: at(MAKERS, index),
      at: day(-20 + index),
      note: index % 4 ? "" : "로고는 마지막 컷에만",
    };
  });
}

/** Each script's campaign: the round that it stands at, and the one or two before it, which are online. */
function campaignsOf(
  scripts: readonly Seed<"scripts">[],
  proposals: readonly Seed<"proposals">[],
  { workday, day }: Days,
): Seed<"campaigns">[] {
  const STATES = ["live", "review", "edit", "shoot", "plan", "product", "ready", "hold"] as const;
  const rounds = scripts.flatMap((script, index) => {
    const last = index % 3 ? 2 : 3;
    return Array.from({ length: last }, (_, back) => ({
      script,
      channel: at(["벤타 뷰티/포켓룩", "벤타 오피셜/길거리 인터뷰"], index),
      round: last - back,
      // The further off the upload, the less has been done.
      status: back ? "live" : at(STATES, Math.floor((index * STATES.length) / scripts.length)),
      upload: index * 4 - 6 - back * 45,
    }));
  });
  return rounds.map(({ script, channel, round, status, upload }, index) => {
    const isPlanned = status !== "ready" && status !== "product" && status !== "hold";
    return {
      id: numbered("camp", index),
      crm: script.crm ?? null,
      proj: script.proj ?? null,
      round: `${round}차`,
      channel,
      brand: script.brand ?? "",
      product: script.product ?? "",
      planSent: isPlanned ? workday(upload - 30) : "",
      upload: workday(upload),
      status,
      gotProduct: isPlanned,
      gotAt: isPlanned ? day(upload - 32) : "",
      note: index % 6 ? "" : "야외 컷은 비 오면 하루 미룸",
      shareScript: index % 2 === 0,
      script: script.id,
      prop: proposals.find(({ crm }) => crm === script.crm)?.id ?? null,
      cast: isPlanned ? numbered("inf", index) : null,
      at: day(Math.min(0, upload - 35)),
      by: at(SELLERS, index),
      ship: status === "product" ? { co: "예시택배", no: "0000-1234-5678", at: day(-1) } : null,
    };
  });
}

const CONTRACT_BODY = [
  '<h1 class="ct-h1">콘텐츠 출연 계약서</h1>',
  '<p class="ct-p">{{usCompany}}(이하 “갑”)과 {{company}}(이하 “을”)는 {{program}} 출연에 관하여 다음과 같이 계약한다.</p>',
  '<p class="ct-a">제1조 [출연료]</p><p class="ct-p">출연료는 {{amount}}원으로 한다.</p>',
  '<p class="ct-a">제2조 [촬영]</p><p class="ct-p">촬영일은 {{shootDate}}, 장소는 {{address}}로 한다.</p>',
].join("\n");

function contractsOf(
  brands: readonly Brand[],
  projects: readonly Seed<"projects">[],
  { day, workday, time }: Days,
): Seed<"contracts">[] {
  const STATES = ["signed", "draft", "confirmed", "signed", "void", "draft"] as const;
  return projects.slice(4, 16).map((project, index) => {
    const brand = brands.find(({ id }) => id === project.crm);
    const status = at(STATES, index);
    const isAgreed = status === "signed" || status === "void";
    return {
      id: numbered("contract", index),
      crm: project.crm ?? null,
      proj: project.id,
      status,
      tpl: null,
      by: at(SELLERS, index),
      at: time(index - 34, "11:00"),
      company: brand?.bizName ?? "",
      address: brand?.bizAddr ?? "",
      bizNum: brand?.bizNum ?? "",
      ceo: brand?.bizCeo ?? "",
      program: PP_PRESETS.pklook.n,
      amount: 5_000_000 + (index % 3) * 500_000,
      product: brand?.product ?? "",
      usp: uspOf(brand?.product),
      channels: "유튜브, 인스타그램, 틱톡",
      guide: "효능 단정 표현 금지",
      shootDate: workday(isAgreed ? index * 2 - 14 : index * 2 + 4),
      len: "60초 이내",
      fmt: "세로형 숏폼",
      revisions: 2,
      keepMonths: 12,
      termMonths: 6,
      pdfAt: status === "signed" ? day(index - 30) : null,
    };
  });
}

function mailsOf(brands: readonly Brand[], { time, day }: Days): Seed<"mails">[] {
  const asked = brands.filter(({ stage }) => stage !== "new");
  return asked.slice(0, 72).map((brand, index) => {
    const template = at(TEMPLATES, index);
    const fill = (text = "") => text.replaceAll("{{brand}}", brand.brand).replace(/\n*\{\{\w+\}\}/g, "");
    return {
      id: numbered("mail", index),
      to: brand.email,
      brand: brand.brand,
      subject: fill(template.subject),
      body: fill(template.body),
      at: time(-Math.floor(index / 2), `1${index % 8}:${10 + (index % 50)}`),
      sender: MAIL_SENDER,
      cc: MAIL_CC,
      template: template.id,
      followUpAt: day(7 - Math.floor(index / 2)),
      att: index % 3 ? [] : ["제안서 · 견적서"],
      by: at(SELLERS, index),
    };
  });
}

/** Prices, templates, performers, and what has been offered, written and agreed so far. */
export function fillSales(
  company: Company,
  brands: readonly Brand[],
  projects: readonly Seed<"projects">[],
  days: Days,
): void {
  const proposals = proposalsOf(brands, days);
  const scripts = scriptsOf(projects, brands, days);
  seed(company, "rates", RATES);
  seed(company, "templates", TEMPLATES);
  seed(company, "influencers", influencersOf(days), { at: ({ added }) => added });
  seed(company, "proposals", proposals, { at: (proposal) => proposal.at });
  seed(company, "scripts", scripts, { at: (script) => script.at });
  seed(company, "campaigns", campaignsOf(scripts, proposals, days), { at: (campaign) => campaign.at });
  seed(company, "ctTemplates", [
    { id: "ct-cast", name: "출연 계약서 (기본)", body: CONTRACT_BODY, status: "ready", by: "100019" },
    {
      id: "ct-cast-biz",
      name: "출연 계약서 (사업자)",
      body: CONTRACT_BODY,
      status: "ready",
      by: "100019",
      from: "ct-cast",
    },
  ]);
  const cast: Seed<"contracts"> = {
    id: "contract-cast",
    status: "signed",
    tpl: "ct-cast",
    company: personName(5),
    address: "스튜디오 A",
    bizNum: "950101-2******",
    ceo: formatPhone(phoneOf(305)),
    program: PP_PRESETS.pklook.n,
    amount: 700_000,
    product: "수분 장벽 크림",
    by: "100008",
    at: days.time(-16, "14:00"),
    usp: "서울특별시 예시구 모델로 8",
    channels: "유튜브, 인스타그램",
    guide: "예시은행 110-***-****45",
    shootDate: days.day(-9),
  };
  seed(company, "contracts", [...contractsOf(brands, projects, days), cast], {
    at: (contract) => contract.at,
  });
  seed(company, "mails", mailsOf(brands, days));
}
