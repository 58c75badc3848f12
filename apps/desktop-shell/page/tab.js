// @ts-check
// The application in a tab of an ordinary browser: the key that makes the tab its window, and the sign-in.

const KEY = "kvos.key";
const query = new URLSearchParams(location.search);
const given = query.get("key");
if (given) {
  sessionStorage.setItem(KEY, given);
  query.delete("key");
  history.replaceState(null, "", location.pathname + (query.size ? `?${query}` : "") + location.hash);
}
const key = sessionStorage.getItem(KEY) ?? "";
let tab = String(Date.now());

/**
 * Covers the page without touching it: work that is still being sent goes on below. `goOn` takes the cover away again.
 * @param {string} line @param {() => Promise<void>} [goOn]
 */
const cover = (line, goOn) => {
  const show = () => {
    const notice = document.createElement("dialog");
    notice.textContent = line;
    notice.style.cssText =
      "width:100vw;height:100vh;max-width:none;max-height:none;box-sizing:border-box;margin:0;padding:40vh 24px 0;border:0;text-align:center;font:600 16px/1.6 Pretendard,sans-serif;color:var(--ink);background:var(--ground,#fff);word-break:keep-all";
    // Escape must not uncover the page. Browsers that do not know the attribute close it, and it opens again.
    notice.setAttribute("closedby", "none");
    notice.addEventListener("close", () => notice.showModal());
    if (goOn) {
      const button = document.createElement("button");
      button.textContent = "이 탭에서 계속";
      button.className = "btn pri";
      button.style.cssText = "display:block;margin:20px auto 0";
      const press = () =>
        goOn().then(
          () => notice.remove(),
          () => cover(ENDED),
        );
      button.addEventListener("click", press, { once: true });
      notice.append(button);
    }
    // Beside the body: the page's lock shuts off everything in there.
    document.documentElement.append(notice);
    notice.showModal();
  };
  if (document.body) show();
  else addEventListener("DOMContentLoaded", show);
};

const ENDED = "앱이 다시 시작되었어요 · 새로 나온 주소로 열어 주세요";

/** @type {Window | null} */
let signInTab = null;

/**
 * A browser opens a tab only within a click, when the address of the sign-in is not known yet: the tab opens
 * empty and is sent there, and a link stands by in case it was blocked.
 */
addEventListener("DOMContentLoaded", () => {
  const error = document.querySelector("#login-err");
  document.querySelector("#google-login-btn")?.addEventListener(
    "click",
    () => {
      signInTab?.close();
      signInTab = open("", "_blank");
    },
    true,
  );
  const closeEmpty = () => {
    if (error?.textContent && !error.classList.contains("calm")) signInTab?.close();
  };
  if (error) new MutationObserver(closeEmpty).observe(error, { childList: true, subtree: true });
});

/** @param {string} address */
const openSignIn = async (address) => {
  // Anything but a web page would run in the application's own name.
  if (!/^https?:/i.test(address)) throw new Error("허용되지 않은 로그인 주소입니다.");
  const link = document.createElement("a");
  link.id = "login-link";
  link.className = "login-h";
  link.style.color = "var(--accent)";
  link.href = address;
  link.target = "_blank";
  link.rel = "noopener";
  link.textContent = "로그인 창이 열리지 않았다면 여기를 눌러 주세요";
  document.querySelector("#login-link")?.remove();
  document.querySelector("#google-login-btn")?.after(link);
  if (!signInTab || signInTab.closed) return;
  signInTab.opener = null;
  signInTab.location.replace(address);
  signInTab = null;
};

if (!key) cover("이 탭은 앱과 연결되어 있지 않아요 · 앱을 켤 때 나온 주소로 열어 주세요");
else {
  /** The session that the page works with. @type {unknown} */
  let token;

  /** @param {string} name @param {any[]} values */
  const request = async (name, values) => {
    const response = await fetch("/bridge/request", {
      method: "POST",
      headers: { "X-Kvos-Key": key, "X-Kvos-Tab": tab },
      body: JSON.stringify({ name, values }),
    });
    const { value, error } = await response.json();
    if (error) throw new Error(error);
    if (name === "kvosSession.get") token = value?.token;
    if (name === "kvosSession.set") token = values[0]?.token;
    return value;
  };
  const deliver = offerBridge((name, values) =>
    name === "kvosOidc.open" ? openSignIn(String(values[0])) : request(name, values),
  );

  /** @param {{ id: string, address: string }} asked */
  const look = async ({ id, address }) => {
    const answer = fetch(address, {
      method: "HEAD",
      mode: "no-cors",
      cache: "no-store",
      credentials: "omit",
    });
    await request("tab.looked", [id, await answer.then(Boolean, () => false)]);
  };

  const connect = () => {
    const events = new EventSource(`/bridge/events?${new URLSearchParams({ key, tab })}`);
    events.onmessage = ({ data }) => {
      const { name, value } = JSON.parse(data);
      if (name === "kvosOidc.onCallback") document.querySelector("#login-link")?.remove();
      if (name === "tab.look") return look(value);
      if (name !== "tab.replaced") return deliver(name, value);
      events.close();
      cover("앱이 다른 탭에서 열려 있어요", goOn);
    };
    events.onerror = () => {
      if (events.readyState === EventSource.CLOSED) cover(ENDED);
    };
  };
  addEventListener("load", connect);

  /** Makes this tab the window again, with everything that was half written in it. */
  const goOn = async () => {
    const before = token;
    tab = String(Date.now());
    const held = await request("kvosSession.get", []);
    connect();
    // Somebody has locked the other tab, or signed out there: nobody else may see what stands here.
    if (held?.locked) globalThis.__lockApp?.("manual");
    else if (held?.token !== before) globalThis.__lockApp?.("expired");
  };
}
