/** Addresses and names of this installation. What page and server share stands in `contracts/settings`. */

/** Public address that hands a link to a colleague's application. */
export const OPEN_LINK_GATEWAY = "https://open.kovarin.example";
/** The small service on the person's own computer that writes into the company calendar. */
export const CALENDAR_BRIDGE = "http://127.0.0.1:4174";
/** Channel of the company chat that hears of task requests. While it is empty none goes out. */
export const REQUEST_CHANNEL: string = "";
