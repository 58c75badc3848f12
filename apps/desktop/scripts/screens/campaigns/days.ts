import { CAMP_STEPS } from "../../../../../contracts";
import { 조사 } from "../../base/korean";
import { conclude, saveText } from "../../core/records/save";
import { render } from "../../core/render";
import { find, S } from "../../core/store";
import { type DayField, setGotProduct, setRoundDay } from "../../domain/campaigns/changes";
import { dayFor, wireDates } from "../../ui/fields/date-fields";
import { rememberSeen, textIn } from "../../ui/fields/field-text";
import { idOf } from "../../ui/hand/actions";
import { whenHandFree } from "../../ui/hand/hand";
import { toast } from "../../ui/layers/toast";
import { fixName } from "./state";

/** A day that is fixed by hand is called after its step. */
function refusedText(field: DayField): string {
  const step = Object.values(CAMP_STEPS).find(({ fix }) => fix?.some((one) => one === field));
  return `서버가 받지 않아 ${조사(step ? `${step.label}일` : "날짜", "을")} 바꾸지 못했어요 — 다시 적어 주세요`;
}

async function take(input: HTMLInputElement): Promise<void> {
  const id = idOf(input);
  const field = input.dataset.field as DayField;
  const round = find("campaigns", id);
  if (!round) return;
  const before = round[field] ?? "";
  const day = dayFor(input, before);
  if (day === undefined || day === before) return;
  toast(
    saveText(await conclude("campaigns", id, (one) => setRoundDay(one, field, day)), "", refusedText(field)),
  );
}

export function takeReceipt(id: string, button: HTMLElement): void {
  const { checked } = button as HTMLInputElement;
  void conclude("campaigns", id, (one) => setGotProduct(one, checked));
}

/** Opens the fields in which a step is fixed by hand. */
export function openFix(id: string, { dataset }: HTMLElement): void {
  S.campFix = fixName(id, dataset.step ?? "");
  render();
  document
    .querySelector<HTMLElement>(`#view [data-id="${CSS.escape(id)}"] [data-fixing] [data-field]`)
    ?.focus();
}

/** Fields that were left empty make room for the worked-out day again. */
function closeFix(view: HTMLElement): void {
  if (!S.campFix || view.querySelector("[data-fixing]")?.contains(document.activeElement)) return;
  S.campFix = undefined;
  render();
}

export function wireDays(view: HTMLElement, signal: AbortSignal): void {
  // A colleague's day shows in a field in use, but never over one that is half written.
  view.addEventListener(
    "focusin",
    ({ target }) => {
      const field = target as HTMLElement;
      if (field.matches("[data-field]")) rememberSeen(field, textIn(field));
    },
    { signal },
  );
  wireDates(view, (field) => void take(field), signal);
  // Drawn once the mouse is free: by then the person may be in these fields again.
  const leave = (): void => whenHandFree(() => closeFix(view));
  view.addEventListener("focusout", () => S.campFix && setTimeout(leave), { signal });
}
