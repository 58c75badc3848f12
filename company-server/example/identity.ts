import { MAIL_CC, MAIL_DOMAIN, MAIL_SENDER } from "../../contracts/settings";

/** Who the example company is, in mails and contracts. Its site is the server itself, wherever that runs. */
export const BRANDING = {
  company: "주식회사 코바리",
  companyEn: "KOVARIN",
  short: "코바리",
  mailSender: MAIL_SENDER,
  mailCC: MAIL_CC,
  homepage: "kovarin.example",
  address: "서울특별시 예시구 보기로 100, 7층",
  ceoName: "윤가람",
  ceoEnName: "Yoon Garam",
  ceoTitle: "대표",
  ceoMobile: "+82 10-0100-1001",
  links: ["vantu.example", "magazine.vantu.example"],
  emailDomain: MAIL_DOMAIN,
  loginDomains: [MAIL_DOMAIN],
  bizNum: "000-81-10001",
  bankName: "예시은행",
  bankNo: "000-000-100001",
  bankHolder: "주식회사 코바리",
  courtName: "서울중앙지방법원",
};
