import type { Influencer } from "../../../../../../../contracts";
import { messageOf } from "../../../../base/errors";
import { hooks } from "../../../../core/hooks";
import { infFollowerVal } from "../../../../domain/influencers/followers";
import { byFollowers } from "../../../../domain/sending/lineup";
import { lineupCandidates } from "./people";

const FIELDS = ["뷰티", "패션", "스포츠", "모터스", "타투", "광고추천", "벤타"];

/** How large, in units of 10,000 followers. The first one named counts. */
const SIZES: readonly (readonly [words: readonly string[], fits: (value: number) => boolean])[] = [
  [["메가", "대형", "20만", "50만", "100만"], (value) => value >= 20],
  [["10만"], (value) => value >= 10 && value < 50],
  [["마이크로", "소형", "1만"], (value) => value < 5],
];

const USUAL = 10;
const MOST = 50;
const SHORTLIST = 60;
const NOTED = 60;

function genderIn(request: string): string | undefined {
  if (/여성|여자|여\s|여$/.test(request)) return "여";
  return /남성|남자|남\s/.test(request) ? "남" : undefined;
}

/** What somebody asks for, in plain words. */
export function readRequest(request: string) {
  const written = /(\d+)\s*명/.exec(request)?.[1];
  return {
    fields: FIELDS.filter((field) => request.includes(field)),
    gender: genderIn(request),
    isSize: SIZES.find(([words]) => words.some((word) => request.includes(word)))?.[1],
    count: written ? Math.min(MOST, Math.max(1, Number(written))) : USUAL,
  };
}

/** Those who fit, largest first. Everybody, when nobody does. */
export function fitting(people: readonly Influencer[], request: string): Influencer[] {
  const { fields, gender, isSize } = readRequest(request);
  const fits = people.filter(
    (person) =>
      (!fields.length || fields.some((field) => person.note?.includes(field))) &&
      (!gender || !person.gender || person.gender === gender) &&
      (!isSize || isSize(infFollowerVal(person.followers))),
  );
  return byFollowers(fits.length ? fits : people);
}

/** The places in a list that an answer names. One that says anything beside them may mean a day or an amount. */
export function placesChosen(answer: string, length: number, count: number): number[] {
  if (!/^[\d\s,]+$/.test(answer)) return [];
  const places = (answer.match(/\d+/g) ?? []).map(Number).filter((at) => at < length);
  return [...new Set(places)].slice(0, count);
}

const SYSTEM = "너는 목록에서 번호를 고르는 도우미다. 번호만 답한다.";

async function askWhom(people: readonly Influencer[], request: string, count: number): Promise<Influencer[]> {
  if (people.length <= count || !hooks.pxRaw) return [];
  const shortlist = people.slice(0, SHORTLIST);
  const lines = shortlist.map(
    ({ name, gender, followers, note }, at) =>
      `${at}. ${name} | ${gender || "-"} | ${followers || "-"} | ${(note ?? "").slice(0, NOTED)}`,
  );
  const question = [
    `아래 목록에서 "${request}" 에 가장 맞는 ${count}명을 골라라.`,
    "번호만 쉼표로 답하고 다른 말은 하지 마라.",
    "",
    ...lines,
  ];
  try {
    const answer = await hooks.pxRaw(question.join("\n"), SYSTEM);
    return placesChosen(answer, shortlist.length, count).flatMap((at) => shortlist[at] ?? []);
  } catch (error) {
    console.warn("[픽셈 선택]", messageOf(error));
    return [];
  }
}

/** Whom the assistant would take; out of reach, the rules alone decide. */
export async function chooseFor(request: string): Promise<Influencer[]> {
  const { open } = lineupCandidates();
  const people = fitting(open, request);
  const { count } = readRequest(request);
  const chosen = await askWhom(people, request, count);
  return chosen.length ? chosen : people.slice(0, count);
}
