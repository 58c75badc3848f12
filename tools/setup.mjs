// Runs before `npm start` and `npm test`, on a machine that may have nothing but Node.
import { execFileSync } from "node:child_process";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";

const root = path.resolve(import.meta.dirname, "..");
const done = path.join(root, "node_modules", ".installed-lock");

function run(command, args, options = {}) {
  execFileSync(command, args, { cwd: root, stdio: "inherit", ...options });
}

function answers(command, args) {
  try {
    return execFileSync(command, args, { stdio: ["ignore", "pipe", "ignore"], encoding: "utf8" }).trim();
  } catch {
    return "";
  }
}

function installPackages() {
  const lock = readFileSync(path.join(root, "package-lock.json"), "utf8");
  if (existsSync(done) && readFileSync(done, "utf8") === lock) return;
  console.log("Installing packages …");
  run("npm", ["ci", "--no-audit", "--no-fund", "--loglevel=error"], { shell: process.platform === "win32" });
  writeFileSync(done, lock);
}

const CHROMIUM_PLACES = [
  "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome",
  "/Applications/Chromium.app/Contents/MacOS/Chromium",
  "/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge",
  "C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe",
  "C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe",
];

function missingOnLinux() {
  const missing = [];
  const names = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable", "microsoft-edge"];
  if (!process.env.KVOS_CHROMIUM && !names.some((name) => answers("which", [name])))
    missing.push("chromium", "chromium-l10n");
  if (!answers("fc-list", [":lang=ko"])) missing.push("fonts-noto-cjk");
  if (!answers("fc-list", [":charset=1f600"])) missing.push("fonts-noto-color-emoji");
  return missing;
}

function installBrowser() {
  if (process.platform !== "linux") {
    if (!process.env.KVOS_CHROMIUM && !CHROMIUM_PLACES.some((place) => existsSync(place)))
      console.log("Please install Chrome, Chromium or Edge, or name one in KVOS_CHROMIUM.");
    return;
  }
  const missing = missingOnLinux();
  if (!missing.length) return;
  if (process.getuid?.() !== 0 || !answers("which", ["apt-get"])) {
    console.log(`Please install: ${missing.join(" ")}`);
    return;
  }
  console.log(`Installing ${missing.join(", ")} …`);
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  run("apt-get", ["update", "-qq"], { env });
  run("apt-get", ["install", "-y", "-qq", "--no-install-recommends", "fontconfig", ...missing], {
    env,
    stdio: ["ignore", "ignore", "inherit"],
  });
}

installPackages();
installBrowser();
