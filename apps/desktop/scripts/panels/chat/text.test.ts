// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { newStaff } from "../../core/people";
import { DB } from "../../core/store";
import { slkPickedMentions } from "./mentions";
import { answerOf } from "./requests";
import { SLK } from "./state";
import { slkText } from "./text";

const names = { U1: "김민", U2: "김민수", U3: "강하린" };

beforeEach(() => {
  DB.staff = Object.values(names).map((name) => newStaff({ id: name, name }));
  SLK.called = new Map(Object.entries(names).map(([id, name]) => [name, id]));
});

const ADDRESS = `https://kovarin.example/${"a".repeat(40)}`;

test.each([
  ["김민 님, 김민수 님 자료예요", "[김민] 님, 김민수 님 자료예요"],
  ["@김민수 확인 부탁해요 <b>", "[@김민수] 확인 부탁해요 &lt;b&gt;"],
  ["a@김민 은 메일이에요", "a@[김민] 은 메일이에요"],
  [`${ADDRESS} 보세요`, `{${ADDRESS} ${ADDRESS.slice(0, 44)}…} 보세요`],
  [
    "https://kovarin.example/@김민 링크",
    "{https://kovarin.example/@%EA%B9%80%EB%AF%BC https://kovarin.example/@김민} 링크",
  ],
  ["javascript:alert(1)", "javascript:alert(1)"],
])("to 김민, %s reads %s", (text, read) => {
  const shown = slkText(text, "김민")
    .text.replace(/<mark[^>]*>(.*?)<\/mark>/g, "[$1]")
    .replace(/<a [^>]*href="([^"]*)"[^>]*>(.*?)<\/a>/g, "{$1 $2}");
  expect(shown).toBe(read);
});

test.each([
  ["@김민수 확인해 주세요", ["U2"]],
  ["@김민 @강하린 같이 봐요", ["U1", "U3"]],
  ["김민 님께 전해 주세요 @모르는사람", []],
])("%s calls %j", (text, called) => expect(slkPickedMentions(text).map(({ id }) => id)).toEqual(called));

test("what the server says null for is missing, as lists are gone through", async () => {
  const message = { ts: "1", text: "안녕하세요", files: null, reactions: null };
  expect(await answerOf(Promise.resolve({ messages: [message] }))).toStrictEqual({
    messages: [{ ts: "1", text: "안녕하세요" }],
  });
});
