// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import type { Influencer } from "../../../../../../../contracts";
import { hooks } from "../../../../core/hooks";
import { DB } from "../../../../core/store";
import { newInfluencer } from "../../../../domain/influencers/influencer";
import { chooseFor, placesChosen, readRequest } from "./choose";

const person = (name: string, followers: string, note = "", fields: Partial<Influencer> = {}) =>
  newInfluencer({ id: name, name, followers, note, ...fields });

beforeEach(() => {
  hooks.pxRaw = undefined;
  DB.influencers = [
    person("유리온", "12만", "분야: 뷰티", { gender: "여" }),
    person("이루", "3만", "분야: 뷰티·패션"),
    person("해미르", "60만", "분야: 스포츠", { gender: "남" }),
    person("소담", "1만 이하", "분야: 패션", { gender: "남" }),
    person("거절", "200만", "분야: 뷰티", { proposalOk: false }),
  ];
});

test.each([
  ["여자 뷰티 인플루언서 5명", "유리온 이루"],
  ["패션 인플루언서 남", "이루 소담"],
  ["남 스포츠", "해미르"],
  ["11만 이상", "이루 소담"],
  ["100만", "해미르"],
  ["10만대", "유리온"],
  ["타투", "해미르 유리온 이루 소담"],
  ["아무나 0명", "해미르"],
])("the rules pick for “%s”", async (request, names) => {
  expect((await chooseFor(request)).map(({ name }) => name).join(" ")).toBe(names);
});

test("a count is between 1 and 50", () => {
  expect(["200명", "0명", "7 명", "뷰티"].map((text) => readRequest(text).count)).toEqual([50, 1, 7, 10]);
});

test("an answer names places, and nothing but places", () => {
  expect(placesChosen("3, 3, 99, 1", 60, 10)).toEqual([3, 1]);
  expect(placesChosen("8월 5일까지 3명이면 좋겠어요", 60, 10)).toEqual([]);
});

test("the assistant chooses among those who fit; out of reach, the rules do", async () => {
  hooks.pxRaw = async () => "1";
  expect((await chooseFor("뷰티 1명")).map(({ name }) => name)).toEqual(["이루"]);
  hooks.pxRaw = () => Promise.reject(new Error("픽셈 두뇌가 꺼져 있어요"));
  expect((await chooseFor("뷰티 1명")).map(({ name }) => name)).toEqual(["유리온"]);
});
