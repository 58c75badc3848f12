// Runs before the first paint, so that a dark window never flashes light. The page's own theme step follows.
try {
  const kept = JSON.parse(localStorage.getItem("kovi8-prefs") ?? "null");
  const root = document.documentElement;
  if (kept?.theme === "dark") root.dataset.theme = "dark";
  if (/^#[0-9a-f]{6}$/i.test(kept?.accent)) root.style.setProperty("--accent", kept.accent);
} catch {
  // Nothing readable was kept: the light theme and the first accent hold without this script.
}
