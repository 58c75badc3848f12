// Runs before `npm start` and `npm test`, on a machine that may have nothing but Node.
import { execFileSync } from "node:child_process";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { findChromium, findHeadless } from "../apps/desktop-shell/window/find-chromium.mjs";

if (process.versions.node.localeCompare("20.19", "en", { numeric: true }) < 0) {
  console.error(`This is Node ${process.versions.node}. Please install 20.19 or newer.`);
  process.exit(1);
}

const root = path.resolve(import.meta.dirname, "..");
const isRoot = process.getuid?.() === 0;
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
  console.log("Installing packages, which can take a minute or two …");
  const options = { shell: process.platform === "win32" };
  try {
    // The tools too, also on a computer that is set up for "production".
    run("npm", ["ci", "--include=dev", "--no-audit", "--no-fund", "--loglevel=error"], options);
    // The npm of Node 20 may call it a success when the network has failed: what it writes last is missing then.
    if (!existsSync(path.join(root, "node_modules", ".package-lock.json"))) throw new Error("incomplete");
  } catch {
    console.error(
      "The packages could not be installed: npm says why above, or the disk is full. Then run this again.",
    );
    process.exit(1);
  }
  writeFileSync(done, lock);
}

/** Debian keeps the browser's languages apart. Without Korean, date fields show month, day and year. */
const LANGUAGES = "/usr/lib/chromium/locales";

function missingOnLinux() {
  const missing = [];
  if (!findChromium()) missing.push("chromium", "chromium-l10n");
  else if (existsSync(LANGUAGES) && !existsSync(path.join(LANGUAGES, "ko.pak")))
    missing.push("chromium-l10n");
  // Tests take longer without it, and nobody has to install it by hand.
  if (isRoot && !findHeadless()) missing.push("chromium-headless-shell");
  if (!answers("fc-list", [":lang=ko"])) missing.push("fonts-noto-cjk");
  // By language: plain text fonts hold a few of the signs too.
  if (!answers("fc-list", [":lang=und-zsye"])) missing.push("fonts-noto-color-emoji");
  return missing;
}

/** True when they are there. Only root may install, and only Debian and its kin do it this way. */
function installed(names) {
  if (!isRoot) return false;
  console.log(`Installing ${names.join(", ")} …`);
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  const install = ["install", "-y", "-qq", "--no-install-recommends", "fontconfig", ...names];
  try {
    run("apt-get", ["update", "-qq"], { env });
    run("apt-get", install, { env, stdio: ["ignore", "ignore", "inherit"] });
    return true;
  } catch {
    return false;
  }
}

function installBrowser() {
  if (process.platform !== "linux") {
    if (!findChromium())
      console.log("Please install Chrome, Chromium or Edge, or name one in KVOS_CHROMIUM.");
    return;
  }
  const missing = missingOnLinux();
  if (missing.length && !installed(missing)) console.log(`Please install: ${missing.join(" ")}`);
}

installPackages();
installBrowser();
