import { segment, tabs } from "../state";

export function wireBrands(view: HTMLElement, signal: AbortSignal): void {
  if (segment() === "inq") tabs.inquiries?.wire(view, signal);
}
