import { getUserScope } from '../platform/userScope';

type ScopedArea = 'project' | 'draft' | 'image' | 'company' | 'deletion' | 'sent' | 'unread';

/** How the keys of an area begin for the current user. One user's keys can't begin like another's. */
export function keyPrefix(area: ScopedArea): string {
  const scope = getUserScope();
  const owner = scope === null ? 'local' : `user=${scope.replace(/[%:]/g, encodeURIComponent)}`;
  return `velunor:${area}:v1:${owner}:`;
}
