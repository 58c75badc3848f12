// @vitest-environment happy-dom
import { expect, it } from "vitest";
import { $ } from "../../base/dom";
import { html } from "../../base/html";
import { redraw } from "./redraw";

const field = () => $<HTMLTextAreaElement>("textarea") as HTMLTextAreaElement;

it("shows what a record says until somebody writes, and then their words, where nothing else holds them", () => {
  const draw = (text: string) =>
    redraw(document.body, html`<textarea data-keep="note">${text}</textarea><input value="${text}">`);
  for (const text of ["하나", "둘", "셋"]) {
    draw(text);
    expect([field().value, $<HTMLInputElement>("input")?.value]).toEqual([text, text]);
  }
  for (const one of [field(), $<HTMLInputElement>("input")]) if (one) one.value = "적던 글";
  draw("넷");
  expect([field().value, $<HTMLInputElement>("input")?.value]).toEqual(["적던 글", "넷"]);
});

it("keeps every row that stays, in whatever order, and no other", () => {
  const draw = (ids: string) =>
    redraw(document.body, html`<ul>${[...ids].map((id) => html`<li data-id="${id}">${id}</li> `)}</ul>`);
  draw("abcde");
  const rows = new Map([..."abcde"].map((id) => [id, $(`[data-id=${id}]`)]));
  for (const order of ["eabcd", "xdbey", "b", ""]) {
    draw(order);
    expect(document.body.textContent?.replaceAll(" ", "")).toBe(order);
    for (const [id, row] of rows) if (order.includes(id)) expect($(`[data-id=${id}]`)).toBe(row);
  }
});
