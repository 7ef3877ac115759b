import { getUserScope } from '../platform/store/userScope';

/** Announced on the window after every change to the scope's saved projects. */
export const projectsChangedEvent = 'velunor:projects-changed';

export function announceChange(): void {
  if (typeof window !== 'undefined') window.dispatchEvent(new Event(projectsChangedEvent));
}

/** Calls back after every change to the scope's saved projects, telling whether another window made it. */
export function onProjectsChanged(callback: (isElsewhere: boolean) => void): () => void {
  const followWindow = () => callback(false);
  const followOthers = ({ key }: StorageEvent) => {
    if (key === null || key.startsWith(keyPrefix('project'))) callback(true);
  };
  window.addEventListener(projectsChangedEvent, followWindow);
  window.addEventListener('storage', followOthers);
  return () => {
    window.removeEventListener(projectsChangedEvent, followWindow);
    window.removeEventListener('storage', followOthers);
  };
}

/** Whoever deletes old projects makes room for what was refused. Answers the function that ends the wait. */
export function waitForRoom(keep: () => boolean): () => void {
  const stop = onProjectsChanged(() => {
    if (keep()) stop();
  });
  return stop;
}

type ScopedArea = 'project' | 'draft' | 'image' | 'company' | 'deletion' | 'sent' | 'unread';

/** How the keys of an area begin for the current user. One user's keys can't begin like another's. */
export function keyPrefix(area: ScopedArea): string {
  const scope = getUserScope();
  const owner = scope === null ? 'local' : `user=${scope.replace(/[%:]/g, encodeURIComponent)}`;
  return `velunor:${area}:v1:${owner}:`;
}
