/** Tells people who hear the page what others see at a glance. */
let place: HTMLElement | undefined;

export function announce(text: string): void {
  if (!place?.isConnected) {
    place = document.createElement("div");
    place.className = "unseen";
    place.setAttribute("role", "status");
    document.body.append(place);
  }
  place.textContent = text;
}
