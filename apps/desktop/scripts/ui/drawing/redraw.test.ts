// @vitest-environment happy-dom
import { expect, it } from "vitest";
import { $, $$, fill } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { redraw } from "./redraw";

const field = () => $<HTMLTextAreaElement>("textarea") as HTMLTextAreaElement;

it("shows what a record says until somebody writes, and then their words, where nothing else holds them", () => {
  const draw = (text: string) =>
    redraw(document.body, html`<textarea data-keep>${text}</textarea><input value="${text}">`);
  // Three texts in a row, because the draw that brings the second must not make the field look
  // written in when the third comes.
  for (const text of ["하나", "둘", "셋"]) {
    draw(text);
    expect([field().value, $<HTMLInputElement>("input")?.value]).toEqual([text, text]);
  }
  // Neither field has the focus here, so only `data-keep` decides which of the two keeps its
  // words.
  for (const one of [field(), $<HTMLInputElement>("input")]) if (one) one.value = "적던 글";
  draw("넷");
  expect([field().value, $<HTMLInputElement>("input")?.value]).toEqual(["적던 글", "넷"]);
});

it("keeps every row that stays, in whatever order, and no other", () => {
  const draw = (ids: string) =>
    redraw(document.body, html`<ul>${[...ids].map((id) => html`<li data-id="${id}">${id}</li> `)}</ul>`);
  draw("abcde");
  const rows = new Map([..."abcde"].map((id) => [id, $(`[data-id=${id}]`)]));
  // One row jumps to the front, then rows go, swap and come, then one is left, then none. A row
  // that has gone does not return in a later order, so comparing with the elements of the first
  // draw holds throughout.
  for (const order of ["eabcd", "xdbey", "b", ""]) {
    draw(order);
    expect(document.body.textContent?.replaceAll(" ", "")).toBe(order);
    for (const [id, row] of rows) if (order.includes(id)) expect($(`[data-id=${id}]`)).toBe(row);
  }
});

it("keeps a piece without a name when another one comes before it or goes", () => {
  const draw = (isChosen: boolean) =>
    redraw(
      document.body,
      html`<div class="sortbar">찾기</div>${isChosen && html`<div class="tip">2건 선택</div>`}<div class="card">표</div>`,
    );
  draw(false);
  const table = $(".card");
  // First the tip comes before the table, then it goes. Both are a `div` without an id, so only
  // the first class tells them apart.
  for (const isChosen of [true, false]) {
    draw(isChosen);
    expect($(".card")).toBe(table);
  }
});

it("leads the keyboard to the next card when the one it was on has gone, and reads no screen out as one name", () => {
  const draw = (ids: string) =>
    redraw(
      document.body,
      html`<div class="cards">${[...ids].map((id) => html`<div data-id="${id}"><button>${id}</button></div>`)}</div>`,
    );
  draw("abc");
  $("[data-id=b] > button")?.focus();
  // The row after the lost one is tried before the row in front of it, hence "c" and not "a".
  draw("ac");
  expect(document.activeElement?.textContent).toBe("c");
  // With no card left to go to, the focus falls to the nearest box still on the page, here
  // `.cards`.
  draw("");
  expect(document.activeElement?.role).toBe("group");
});

it("ends with what the markup says, whatever stood there before, and whatever somebody draws on leaving a field", () => {
  let seed = 7;
  const dice = (sides: number) => {
    // The fixed seed makes each run the same, so a failure can be repeated. The first throw: 7 *
    // 48271 = 337897, and 337897 % 6 = 1, so the first draw has one piece at its top level.
    seed = (seed * 48271) % 2147483647;
    return seed % sides;
  };
  const some = (depth: number): Markup =>
    html`${Array.from({ length: dice(6) }, () => {
      const [id, more] = [dice(4), depth ? some(depth - 1) : ""];
      return [
        html`<li data-id="${id}">${more}</li>`,
        html`<p class="${id}">${more}</p>`,
        html`<select><option>${id}</option><option selected>${dice(3)}</option></select>`,
        html`<input id="${id}">`,
        html` ${id} `,
        html`<!-- ${id} -->`,
      ][dice(6)];
    })}`;
  const root = document.createElement("div");
  document.body.append(root);
  let last = html``;
  const draw = (depth: number): void => {
    // Set before the draw, since a field left during it draws again from the listener below. That
    // inner content is then what stands on the page and what has to be compared.
    last = some(depth);
    redraw(root, last);
  };
  let left = 0;
  root.addEventListener("focusout", () => {
    left++;
    draw(2);
  });
  const whole = document.createElement("div");
  for (let turn = 0; turn < 400; turn++) {
    draw(3);
    fill(whole, last);
    for (const one of [root, whole]) one.normalize();
    // Where what had the focus has gone, the part around it has that for a while.
    expect(root.innerHTML.replaceAll(' tabindex="-1"', "")).toBe(whole.innerHTML);
    const fields = $$("input", root);
    // Gives the next draw a field in use that it must hold or take away, which is what sets off
    // `focusout`.
    fields[dice(fields.length || 1)]?.focus();
  }
  // Makes sure that drawing on leaving a field really happened during the run.
  expect(left).toBeGreaterThan(10);
});
