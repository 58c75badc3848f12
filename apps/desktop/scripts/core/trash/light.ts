/**
 * Copies in the trash leave pictures out: those of a few papers would fill this device, and the server keeps them. A
 * mark holds the place of each, so that nothing is taken for a place that was empty.
 */
const LEFT_OUT = "on the server";

const isPicture = (value: unknown): boolean => typeof value === "string" && value.startsWith("data:image/");
const isHeld = (value: unknown): value is object => typeof value === "object" && value !== null;

/** The same content without its pictures. */
export function lightCopy<Of>(value: Of): Of {
  if (isPicture(value)) return LEFT_OUT as Of;
  if (Array.isArray(value)) return value.map(lightCopy) as Of;
  if (!isHeld(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([key, part]) => [key, lightCopy(part)])) as Of;
}

/** A copy with its pictures, as far as what the server has brought back shows them. */
export function wholeCopy<Of>(copy: Of, found?: unknown): Of {
  if (copy === LEFT_OUT) return (isPicture(found) ? found : null) as Of;
  if (Array.isArray(copy)) {
    const items = Array.isArray(found) ? found : [];
    const twin = (item: { id?: unknown } | null, at: number): unknown =>
      item?.id ? items.find((other) => other?.id === item.id) : items[at];
    return copy.map((item, at) => wholeCopy(item, twin(item, at))) as Of;
  }
  if (!isHeld(copy)) return copy;
  return Object.fromEntries(
    Object.entries(copy).map(([key, part]) => [key, wholeCopy(part, (found as typeof copy)?.[key as never])]),
  ) as Of;
}
