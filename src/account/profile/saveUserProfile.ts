import { isRecord } from '../../core/checks';
import { getBackend } from '../../platform/backend/backend';
import { readJson, removeKey, writeJson } from '../../platform/store/keyValueStore';
import { type AuthResult, refusal, unavailable } from '../authResult';
import { emptyUserProfile, type UserProfile } from './userProfile';

/** Keeps the profile in the account. Every field may be left empty. */
export async function saveUserProfile(profile: UserProfile): Promise<AuthResult> {
  const backend = await getBackend();
  if (!backend) return unavailable('Perfil');
  const { error } = await backend.auth.updateUser({
    data: {
      full_name: profile.name.trim(),
      company: profile.company.trim(),
      phone: profile.phone.trim(),
      role: profile.role.trim(),
      city: profile.city.trim(),
      uf: profile.uf.trim(),
    },
  });
  if (error) return refusal(error);
  return { ok: true, message: 'Perfil atualizado!' };
}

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
