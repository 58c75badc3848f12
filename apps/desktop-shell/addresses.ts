/** The identity provider's pages open inside the application. */
const AUTH_HOSTS = ["accounts.google.com", "accounts.youtube.com", "apis.google.com"];

const isAuthUrl = (address: string): boolean => AUTH_HOSTS.includes(URL.parse(address)?.hostname ?? "");

const isWeb = (url: URL): boolean => url.protocol === "http:" || url.protocol === "https:";

/** Whether an address is one of the page's own origins; unset ones are empty. */
export const isInternalUrl = (address: string, origins: readonly string[]): boolean => {
  const url = URL.parse(address);
  return url !== null && isWeb(url) && origins.some((own) => URL.parse(own)?.origin === url.origin);
};

export type Way = "stay" | "sign-in" | "outside" | "refused";

/** What becomes of an address that the page wants to open beside itself. */
export function newWindowWay(address: string): Way {
  const url = URL.parse(address);
  if (!url || !isWeb(url)) return "refused";
  return isAuthUrl(address) ? "sign-in" : "outside";
}

/** What becomes of an address that would replace the page. */
export function navigationWay(address: string, origins: readonly string[]): Way {
  const url = URL.parse(address);
  if (url?.protocol === "mailto:" || url?.protocol === "tel:") return "outside";
  if (!url || !isWeb(url)) return "refused";
  return isInternalUrl(address, origins) || isAuthUrl(address) ? "stay" : "outside";
}

/** Each allowed page is an origin, or an origin with the one path that may be opened there. */
export function isSignInPage(address: string, allowed: readonly string[]): boolean {
  const url = URL.parse(address);
  if (!url || url.username || url.password) return false;
  return allowed.some((text) => {
    const page = URL.parse(text);
    return page?.origin === url.origin && (page.pathname === "/" || page.pathname === url.pathname);
  });
}
