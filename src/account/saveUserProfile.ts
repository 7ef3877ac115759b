/*
 * Writes the profile, trimmed, into the metadata of the backend's user and turns the outcome into
 * an `AuthResult` that a screen can show.
 */
import { getBackend } from '../platform/backend';
import { type AuthResult, refusal, unavailable } from './authResult';
import type { UserProfile } from './userProfile';

/** Keeps the profile in the account. Every field may be left empty. */
export async function saveUserProfile(profile: UserProfile): Promise<AuthResult> {
  const backend = await getBackend();
  if (!backend) return unavailable('Perfil');
  // The name goes to `full_name`, the key that `profileFromUserMetadata` reads first.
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
