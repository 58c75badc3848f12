import { device } from "../../base/device";
import { $ } from "../../base/dom";
import { hooks } from "../hooks";
import { readAnew } from "../records/save";
import { COLLECTIONS, S } from "../store";
import { enterApp } from "./enter";

/** The development server puts this script into every page it serves; the installed application never has it. */
const DEV_CLIENT = /^\/@vite\/client(?:\?|$)/;

function onOfficeNetwork(host: string): boolean {
  const [first, second] = host.split(".").map(Number);
  if (host === "localhost") return true;
  if (!/^\d+(?:\.\d+){3}$/.test(host)) return false;
  return (
    first === 10 ||
    first === 127 ||
    (first === 192 && second === 168) ||
    (first === 172 && second !== undefined && second >= 16 && second <= 31)
  );
}

/** What else speaks for a real sign-in: a server connection, or a Google identity. */
interface SignInState {
  connected: boolean;
  signedIn: boolean;
}

/**
 * Whether the page opens on example data. It must show positive signs of a development server: the installed
 * application is served from a loopback address too.
 */
export function devLocalMode({ connected, signedIn }: SignInState): boolean {
  const page = globalThis as { kvosUpdate?: unknown; kvosPyxi?: unknown };
  if (!onOfficeNetwork(location.hostname) || page.kvosUpdate || page.kvosPyxi) return false;
  const served = [...document.scripts].some((script) => DEV_CLIENT.test(script.getAttribute("src") ?? ""));
  return served && !new URLSearchParams(location.search).has("login") && !connected && !signedIn;
}

export async function devLocalSeed(): Promise<void> {
  const examples = (await hooks.exampleRecords?.()) ?? {};
  for (const [name, records] of Object.entries(examples)) device.write(`kovi8:${name}`, records);
  await Promise.all(COLLECTIONS.map(readAnew));
}

export async function enterDevLocal(): Promise<void> {
  await devLocalSeed();
  S.me = "100001";
  enterApp();
  if (!$("#devbadge")) {
    const badge = document.createElement("div");
    badge.id = "devbadge";
    badge.className = "devbadge";
    badge.textContent = "로컬 테스트 · 예시 데이터";
    badge.title =
      "서버에 연결되지 않은 개발용 화면입니다. 실제 업무 데이터가 아닙니다.\n로그인 화면을 보려면 주소 끝에 ?login 을 붙이세요.";
    document.body.append(badge);
  }
  console.log("[KOVARIN] 로컬 테스트 모드 — 예시 데이터로 열었습니다. 로그인 화면은 ?login");
}
