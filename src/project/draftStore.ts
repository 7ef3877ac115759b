import { readJson, writeJson } from '../platform/store/keyValueStore';
import { keyPrefix } from './projectChanges';

/** What is typed before there is a project. */
export function loadDraft(): unknown {
  return readJson(keyPrefix('draft'));
}

export function saveDraft(draft: unknown): boolean {
  return writeJson(keyPrefix('draft'), draft);
}

/** Calls back when another window has stored the scope's draft. */
export function onDraftChangedElsewhere(callback: () => void): () => void {
  const follow = ({ key }: StorageEvent) => {
    if (key === keyPrefix('draft')) callback();
  };
  window.addEventListener('storage', follow);
  return () => window.removeEventListener('storage', follow);
}
