import type { Staff } from "../../../../contracts";
import { html, type Markup, nothing, safeColor, safePicture } from "../base/html";
import { personName, staffOf } from "../core/people";
import type { Chip } from "../ui/fields/chips";

/** In pixels: 20, 26, 40, 64. */
type AvatarSize = "sm" | "" | "lg" | "xl";

/** A person's photo, or the first letter of the name on their colour. */
export function av(staffId: string | null | undefined, size: AvatarSize = ""): Markup {
  const { name, color, photo } = staffOf(staffId);
  const picture = safePicture(photo);
  const look = picture ? `background-image:url("${picture}")` : `--c:${safeColor(color)}`;
  return html`<span class="av ${size}" style="${look}" aria-hidden="true">${picture ? "" : name.slice(0, 1)}</span>`;
}

/** People as choices of a row, each with their face. */
export const personChips = (people: readonly Pick<Staff, "id" | "name">[]): Chip[] =>
  people.map(({ id, name }) => ({ value: id, label: html`${av(id, "sm")}${name}` }));

/** Several people as a stack; whoever does not fit is counted. The title names them all. */
export function avs(
  staffIds: readonly (string | null | undefined)[],
  size: AvatarSize = "sm",
  max = 4,
): Markup {
  const people = [...new Set(staffIds.filter((id) => !!id))];
  if (!people.length) return nothing;
  const names = people.map(personName).join(" · ");
  const more = people.length - max;
  return html`<span class="avs" title="${names}">${people.slice(0, max).map((id) => av(id, size))}${
    more > 0 && html`<span class="av ${size}">+${more}</span>`
  }</span>`;
}
