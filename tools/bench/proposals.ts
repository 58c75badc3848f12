import type { Measurement } from "../bench";
import { exampleCompany } from "../example-company";
import { importInPage, openPage, serveSources } from "../page";
import { workOf } from "../page-work";

const MANY = 500;
const ROUNDS = 20;

/** What it costs to leave a spot on paper full of pictures, and whether that grows with the number of papers. */
export async function measure(): Promise<Measurement[]> {
  const { page, close } = await openPage("/", undefined, serveSources([exampleCompany()]));
  try {
    const { openAmong, leaveSpots, writeAsText } = importInPage<typeof import("./in-page/proposals")>(
      page,
      "tools/bench/in-page/proposals.ts",
    );
    const worked = await workOf(page);
    const workIn = async (run: (times: number) => Promise<void>): Promise<number> => {
      const before = await worked();
      await run(ROUNDS);
      return (await worked()) - before;
    };
    await openAmong(1);
    const alone = await workIn(leaveSpots);
    await openAmong(MANY);
    const among = await workIn(leaveSpots);
    const written = await workIn(writeAsText);
    return [
      {
        name: `spot left among ${MANY} proposals (${(among / ROUNDS).toFixed(1)} ms), against writing one as text`,
        value: among / written,
        limit: 30,
      },
      { name: "the same against a proposal alone", value: among / alone, limit: 1.5 },
    ];
  } finally {
    await close();
  }
}
