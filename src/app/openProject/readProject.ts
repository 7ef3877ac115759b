import { nextFrame } from '../../core/nextTask';
import { loadProject } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';

/** A large survey takes a while to read: the frame that answers the tap goes first, and one before it is shown. */
export async function readProject(id: string): Promise<SavedProject | undefined> {
  const project = loadProject(id);
  if (!project) return undefined;
  await nextFrame();
  void project.snapshot.parsedData;
  await nextFrame();
  return project;
}
