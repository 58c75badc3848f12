import type { Measurement } from "../bench";
import { importInPage, openPage } from "../page";

const FEW = 20;
const MANY = 5000;

/** Whether a task opens more slowly the more projects and advertisers it may belong to. */
export async function measure(): Promise<Measurement[]> {
  const { page, close } = await openPage();
  try {
    const { openTask } = importInPage<typeof import("./in-page/open-task")>(
      page,
      "tools/bench/in-page/open-task.ts",
    );
    const [few = 0, many = 0] = await openTask([FEW, MANY]);
    const name = `opening a task among ${MANY} advertisers (${many.toFixed(1)} ms) against ${FEW}`;
    return [{ name, value: many / few, limit: 3 }];
  } finally {
    await close();
  }
}
