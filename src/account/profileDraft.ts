import { isRecord } from '../core/isRecord';
import { readJson, removeKey, writeJson } from '../platform/keyValueStore';
import { emptyUserProfile, type UserProfile } from './userProfile';

/** What a user typed into the profile and didn't save: it waits for them on this device, whoever signs in meanwhile. */
const draftKey = (email: string | null) => `velunor:profile-draft:v1:${encodeURIComponent(email ?? 'local')}`;

export function loadProfileDraft(email: string | null): UserProfile | null {
  const stored = readJson(draftKey(email));
  if (!isRecord(stored)) return null;
  const isDraft = Object.keys(emptyUserProfile).every((name) => typeof stored[name] === 'string');
  return isDraft ? (stored as unknown as UserProfile) : null;
}

export function keepProfileDraft(email: string | null, draft: UserProfile | null): void {
  if (draft) writeJson(draftKey(email), draft);
  else removeKey(draftKey(email));
}
