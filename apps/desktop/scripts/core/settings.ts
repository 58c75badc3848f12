import { MAIL_CC, MAIL_DOMAIN, MAIL_SENDER } from "../../../../contracts/settings";

/** Addresses and names of this installation. What page and server share stands in `contracts/settings`. */

/** Public address that hands a link to a colleague's application. */
export const OPEN_LINK_GATEWAY = "https://open.kovarin.example";
/** Channel of the company chat that hears of task requests. While it is empty none goes out. */
export const REQUEST_CHANNEL: string = "";

/** The company's wiki, from which its guides come. While it is empty no button leads there. */
export const GUIDE_SOURCE: string = "";

/**
 * Who the company is, in mails and documents. The server's own record `branding` holds over it, field by field. What is
 * empty here shows as missing there: a made-up account or number would go out unnoticed.
 */
export const BRANDING = {
  /** The legal name. */
  company: "코바리",
  companyEn: "KOVARIN",
  short: "코바리",
  mailSender: MAIL_SENDER,
  /** Gets a copy of every mail. */
  mailCC: MAIL_CC,
  /** Published materials and public links stand under it. Without a slash at its end. */
  site: "https://kovarin.example",
  /** As documents show it, without "https://". */
  homepage: "kovarin.example",
  address: "",
  ceoName: "",
  ceoEnName: "",
  ceoTitle: "대표",
  /** In international form. */
  ceoMobile: "",
  /** Pages of the company's channels, without "https://". */
  links: [] as string[],
  emailDomain: MAIL_DOMAIN,
  loginDomains: [MAIL_DOMAIN] as string[],
  /** Ten digits with hyphens. */
  bizNum: "",
  bankName: "",
  bankNo: "",
  bankHolder: "",
  /** The court that contracts name. */
  courtName: "",
};
