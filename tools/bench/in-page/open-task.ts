import { DB } from "../../../apps/desktop/scripts/core/store";
import { taskModal } from "../../../apps/desktop/scripts/screens/tasks/editor";
import { closeModal, mdl } from "../../../apps/desktop/scripts/ui/layers/sheet";
import { median } from "../../median";

const ROUNDS = 15;

const nextFrame = () => new Promise((resume) => requestAnimationFrame(resume));

/** Milliseconds until the dialog stands, for each number of projects and advertisers. They take turns. */
export async function openTask(counts: readonly number[]): Promise<number[]> {
  const [project, brand] = [DB.projects[0], DB.crm[0]];
  if (!project || !brand) throw new Error("The page holds no example data.");
  const times = counts.map((): number[] => []);
  for (let round = 0; round < ROUNDS; round++)
    for (const [at, count] of counts.entries()) {
      DB.projects = Array.from({ length: count }, (_, n) => ({ ...project, id: `p${n}` }));
      DB.crm = Array.from({ length: count }, (_, n) => ({ ...brand, id: `b${n}` }));
      await nextFrame();
      const start = performance.now();
      taskModal();
      // Asking for a size makes the browser lay the dialog out now.
      void mdl().scrollHeight;
      times[at]?.push(performance.now() - start);
      closeModal();
    }
  return times.map(median);
}
