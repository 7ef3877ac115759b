/*
 * Reads and writes the user's profile, which lives in the metadata of the backend's user record.
 * Saving answers with an AuthResult, while reading turns whatever the metadata holds into a
 * complete UserProfile of strings.
 */
import type { User } from '@supabase/supabase-js';
import { getBackend } from '../platform/backend';
import { readBackendUser } from '../platform/backendUser';
import { type AuthResult, refusal, unavailable } from './authResult';

/** What users say about themselves. */
export interface UserProfile {
  name: string;
  company: string;
  phone: string;
  role: string;
  city: string;
  /** State abbreviation. */
  uf: string;
}

/** The backend refuses profiles that are much longer. */
export const longestProfileText = 200;

export const emptyUserProfile: UserProfile = {
  name: '',
  company: '',
  phone: '',
  role: '',
  city: '',
  uf: '',
};

export async function saveUserProfile(profile: UserProfile): Promise<AuthResult> {
  const backend = await getBackend();
  if (!backend) return unavailable('Perfil');
  // The name is stored under full_name, the key that profileFromUserMetadata reads first. Renaming
  // a key on one side only would make saved values come back empty.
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

export function profileFromUserMetadata(user: Pick<User, 'user_metadata'> | null | undefined): UserProfile {
  // Metadata is untyped, so a missing key, a number or a null user all become an empty string.
  const text = (key: string) => {
    const value: unknown = user?.user_metadata?.[key];
    return typeof value === 'string' ? value : '';
  };
  // The fallback needs ||, not ??, because text gives an empty string, never null, for a missing
  // full_name.
  return {
    name: text('full_name') || text('name'),
    company: text('company'),
    phone: text('phone'),
    role: text('role'),
    city: text('city'),
    uf: text('uf'),
  };
}

/**
 * Null means that no user could be read, unlike a profile whose fields are all empty.
 */
export async function fetchUserProfile(): Promise<UserProfile | null> {
  const user = await readBackendUser();
  return user && profileFromUserMetadata(user);
}
