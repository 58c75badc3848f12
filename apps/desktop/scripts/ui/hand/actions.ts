/** The record that an element of a screen belongs to. */
export const idOf = (element: Element | null | undefined): string =>
  element?.closest<HTMLElement>("[data-id]")?.dataset.id ?? "";

/** What a button does, by the name in its `data-a`. The id is the `data-id` nearest around it. */
export type Actions = Readonly<Record<string, (id: string, button: HTMLElement, event: MouseEvent) => void>>;

/** One listener for all buttons of a screen or a dialog, however many rows it has. */
export function wireActions(root: HTMLElement | null, actions: Actions, signal?: AbortSignal): void {
  root?.addEventListener(
    "click",
    (event) => {
      const button = (event.target as Element).closest<HTMLElement>("[data-a]");
      if (!button || !root.contains(button)) return;
      actions[button.dataset.a ?? ""]?.(idOf(button), button, event);
    },
    { signal },
  );
}
