import type { Measurement } from "../bench";
import { importInPage, openPage } from "../page";

const PROJECTS = 300;
const TASKS = 6000;

/** What a redraw of the projects costs beside the browser's own part: parsing the same markup and laying it out. */
export async function measure(): Promise<Measurement[]> {
  const { page, close } = await openPage();
  try {
    const { redrawProjects } = importInPage<typeof import("./in-page/projects")>(
      page,
      "tools/bench/in-page/projects.ts",
    );
    const results: Measurement[] = [];
    for (const mode of ["list", "board", "people"] as const) {
      const { drawn, bare } = await redrawProjects(mode, PROJECTS, TASKS);
      const name = `redraw of ${PROJECTS} projects as ${mode} (${drawn.toFixed(1)} ms) against its markup alone`;
      results.push({ name, value: drawn / bare, limit: 1.5 });
    }
    return results;
  } finally {
    await close();
  }
}
