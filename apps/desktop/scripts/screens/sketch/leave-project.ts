import { trashHasRoom } from "../../core/trash/list";
import { delProject, type ProjectContents } from "../../domain/deletes";
import { projEmpty } from "../../domain/projects/projects";

/**
 * A project that nothing belongs to any more goes into the trash. A colleague may have put something into it meanwhile,
 * so what the server says by then decides; whoever may not delete it leaves it where it is.
 */
export async function dropEmptyProject(id: string): Promise<void> {
  // Nobody is asked here: without room for a copy it stays.
  const mayLeave = async ({ project }: ProjectContents) => projEmpty(id) && trashHasRoom({ project });
  if (projEmpty(id)) await delProject({ id }, mayLeave);
}
