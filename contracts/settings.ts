/** Set by whoever starts the page or the server, before anything else is loaded. */
const { KVOS_INSTALLATION: given } = globalThis as { KVOS_INSTALLATION?: { smsUnsubNumber?: string } };

/** Addresses and numbers of this installation. Fill them in before anything is sent to customers. */
export const MAIL_SENDER = "marketing@kovarin.example";
/** Gets a copy of every company mail. */
export const MAIL_CC = "office@kovarin.example";
export const MAIL_DOMAIN = "kovarin.example";
/** The toll-free opt-out number: ten digits, nothing else. While it is empty no advertising SMS goes out. */
export const SMS_UNSUB_NUMBER: string = given?.smsUnsubNumber ?? "";
/** How soon whoever writes to the company hears from it, as every page promises. */
export const REPLY_WITHIN = "영업일 1일";
/** Example videos that proposals show for a format. */
export const EXAMPLE_VIDEOS = {
  pocketLook: "https://www.youtube.com/shorts/vantu-pocketlook",
  beforeAfter: "https://www.youtube.com/shorts/vantu-before-after",
  street: "https://www.youtube.com/shorts/vantu-street-interview",
};
/** Where the company server is unless the installation says otherwise. */
export const COMPANY_API = "https://api.kovarin.example";
/** The small service on the person's own computer that writes into the company calendar. */
export const CALENDAR_BRIDGE = "http://127.0.0.1:4174";
