import { delProject } from "../../domain/deletes";
import { projEmpty } from "../../domain/projects/projects";

/**
 * A project that nothing belongs to any more goes into the trash. A colleague may have put something into it meanwhile,
 * so what the server says by then decides; whoever may not delete it leaves it where it is.
 */
export async function dropEmptyProject(id: string): Promise<void> {
  if (projEmpty(id)) await delProject({ id }, async () => projEmpty(id));
}
