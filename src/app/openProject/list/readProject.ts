import { nextFrame } from '../../../core/tasks';
import { loadProject } from '../../../project/projectStore';
import type { SavedProject } from '../../../project/savedProject';

/**
 * A stored survey is only parsed when it is first used, and a large one takes a while: that happens here, between two
 * frames, so that the screen first shows the pressed button and then answers again before the project opens.
 */
export async function readProject(id: string): Promise<SavedProject | undefined> {
  const project = loadProject(id);
  if (!project) return undefined;
  await nextFrame();
  void project.snapshot.parsedData;
  await nextFrame();
  return project;
}
