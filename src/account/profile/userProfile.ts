/*
 * Turns the loosely typed metadata of a backend user into a profile whose six fields are always
 * strings, so that forms and drafts need no checks for missing values.
 */
import type { User } from '@supabase/supabase-js';
import { readBackendUser } from '../../platform/backend/askBackend';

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

/**
 * Its keys also serve as the list of fields that a stored draft must have to be accepted.
 */
export const emptyUserProfile: UserProfile = {
  name: '',
  company: '',
  phone: '',
  role: '',
  city: '',
  uf: '',
};

export function profileFromUserMetadata(user: Pick<User, 'user_metadata'> | null | undefined): UserProfile {
  const text = (key: string) => {
    const value: unknown = user?.user_metadata?.[key];
    return typeof value === 'string' ? value : '';
  };
  // An empty `full_name` falls through to `name`; saving writes only `full_name`.
  return {
    name: text('full_name') || text('name'),
    company: text('company'),
    phone: text('phone'),
    role: text('role'),
    city: text('city'),
    uf: text('uf'),
  };
}

export async function fetchUserProfile(): Promise<UserProfile | null> {
  const user = await readBackendUser();
  // Null without a user, which differs from a user whose profile is empty.
  return user && profileFromUserMetadata(user);
}
