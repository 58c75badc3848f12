import type { Company } from "../company";
import { brandsOf, fillBrands, fillInquiries } from "./brands";
import { fillContent } from "./content";
import { daysFrom } from "./days";
import { fillPeople } from "./people";
import { fillSales } from "./sales";
import { fillTalk } from "./talk";
import { fillWork } from "./work";

/** A made-up company in the middle of its work, with dates around today. Ids are the same each time. */
export function fillExample(company: Company): void {
  const days = daysFrom(company.now());
  company.store.write(() => {
    const brands = brandsOf(days);
    fillPeople(company, days);
    fillBrands(company, brands);
    fillInquiries(company, brands, days);
    const projects = fillWork(company, brands, days);
    fillSales(company, brands, projects, days);
    fillContent(company, brands, projects, days);
    fillTalk(company, brands, days);
  });
}
