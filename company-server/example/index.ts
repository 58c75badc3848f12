/*
 * Runs the steps that fill a company, all from one Days made from a single reading of the clock,
 * so their dates fit together. Brands come first, orders are made from them, and the fill
 * functions get these same lists.
 */
import type { Company } from "../company";
import { fillAgreements } from "./agreements";
import { brandsOf, fillBrands } from "./brands";
import { fillContent } from "./content";
import { daysFrom } from "./days";
import { fillInquiries } from "./inquiries";
import { fillMails } from "./mails";
import { ordersOf } from "./orders";
import { fillPeople } from "./people";
import { fillPerformers } from "./performers";
import { fillSales } from "./sales";
import { fillTalk } from "./talk";
import { fillWork } from "./work";

/** A made-up company in the middle of its work, with dates around today. Ids are the same each time. */
export function fillExample(company: Company): void {
  const days = daysFrom(company.now());
  company.store.write(() => {
    const brands = brandsOf(days);
    const orders = ordersOf(brands);
    fillPeople(company, days);
    fillBrands(company, brands);
    // Has to come before fillContent, whose file box goes through the inquiries to store their
    // attachments.
    fillInquiries(company, brands, days);
    fillWork(company, brands, orders, days);
    fillPerformers(company, orders, days);
    fillSales(company, brands, orders, days);
    fillAgreements(company, orders, days);
    fillMails(company, brands, days);
    fillContent(company, orders, days);
    fillTalk(company, brands, days);
  });
}
