import { reduceMo } from "../../base/dom";

const COLORS = ["var(--accent)", "#ffd76a", "#7ad3a2", "#f59ab5", "#8e4ec6"];

/** A burst from the middle of an element, for a finished piece of work. */
export function confetti(from: DOMRect | null | undefined, count = 16, spread = 76): void {
  if (reduceMo || !from) return;
  for (let i = 0; i < count; i++) {
    const angle = Math.random() * 2 * Math.PI;
    const distance = spread * (0.5 + Math.random());
    const x = Math.cos(angle) * distance;
    const y = Math.sin(angle) * distance - 34;
    const dot = document.createElement("i");
    dot.className = "confetti";
    dot.style.left = `${from.left + from.width / 2}px`;
    dot.style.top = `${from.top + from.height / 2}px`;
    dot.style.background = COLORS[i % COLORS.length] ?? "";
    if (Math.random() < 0.4) dot.style.borderRadius = "50%";
    document.body.append(dot);
    const turn = 540 * Math.random() - 270;
    const duration = 600 + 450 * Math.random();
    dot.animate(
      { transform: ["none", `translate(${x}px, ${y}px) rotate(${turn}deg)`] },
      { duration, easing: "cubic-bezier(.2, .7, .4, 1)", fill: "forwards" },
    );
    dot.animate({ opacity: [1, 1, 0], offset: [0, 0.6, 1] }, { duration, fill: "forwards" });
    setTimeout(() => dot.remove(), 1150);
  }
}
