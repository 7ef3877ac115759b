import { useState } from 'react';
import { hasRequiredInfo } from '../core/propertyInfo';
import type { AppState } from './appState';
import { type AppStep, hasVerticesFor, laterStep, stepWithinReach } from './steps';

/** The furthest wizard step that the user may go to in the open project. */
export function useFurthestStep({ step, project }: AppState): AppStep {
  const projectId = project.meta?.id;
  const [visited, setVisited] = useState({ projectId, step });
  const furthestVisited = visited.projectId === projectId ? laterStep(step, visited.step) : step;
  if (visited.projectId !== projectId || visited.step !== furthestVisited) {
    setVisited({ projectId, step: furthestVisited });
  }
  const vertexCount = project.orderedVertices.length;
  // The perimeter may have lost vertices since.
  const furthest = hasVerticesFor(furthestVisited, vertexCount) ? furthestVisited : step;
  if (!projectId) return furthest;
  return laterStep(stepWithinReach(vertexCount, hasRequiredInfo(project.propertyInfo)), furthest);
}
