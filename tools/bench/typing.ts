import type { Measurement } from "../bench";
import { importInPage, openPage } from "../page";
import { FRAME_MS, workOf, workPerLetter } from "../page-work";

const FEW = 20;
const MANY = 2000;

/** What a letter typed into quick entry costs the page, and whether that grows with the number of tasks. */
export async function measure(): Promise<Measurement[]> {
  const { page, close } = await openPage();
  try {
    const { showTasks } = importInPage<typeof import("./in-page/many-tasks")>(
      page,
      "tools/bench/in-page/many-tasks.ts",
    );
    const worked = await workOf(page);
    const perLetter = async (tasks: number): Promise<number> => {
      await showTasks(tasks);
      return workPerLetter(page, worked);
    };
    const few = await perLetter(FEW);
    const many = await perLetter(MANY);
    return [
      { name: `letter typed among ${MANY} tasks`, value: many, limit: FRAME_MS, unit: " ms" },
      { name: `the same against a letter among ${FEW}`, value: many / few, limit: 1.5 },
    ];
  } finally {
    await close();
  }
}
