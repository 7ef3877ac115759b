import { readSecret, removeSecret, writeSecret } from '../../platform/protectedStore';
import { userKey } from '../../platform/userScope';
import { LoginRefusal, type MapbiomasCredentials, mapbiomasSignIn } from './mapbiomasService';

/** The user's own account at the alerts service. */
export interface MapbiomasAccount extends MapbiomasCredentials {
  /** The service didn't take it the last time: nothing is watched with it. */
  isRefused?: boolean;
}

const secretName = () => userKey('velunor:mapbiomas:cred:v1');

export async function loadMapbiomasAccount(): Promise<MapbiomasAccount | null> {
  try {
    const { email, senha, isRefused } = JSON.parse((await readSecret(secretName())) ?? '{}');
    return email && senha ? { email, senha, ...(isRefused && { isRefused }) } : null;
  } catch {
    return null;
  }
}

/** Null removes it. False when the device refuses, or keeps no secrets. */
export function saveMapbiomasAccount(account: MapbiomasAccount | null): Promise<boolean> {
  return account ? writeSecret(secretName(), JSON.stringify(account)) : removeSecret(secretName());
}

/** Connects the account once the service takes it, unless the user cancels before. */
export async function connectMapbiomasAccount(
  account: MapbiomasCredentials,
  cancel?: AbortSignal,
): Promise<'connected' | 'refused' | 'failed' | 'not-kept' | 'canceled'> {
  const name = secretName();
  try {
    await mapbiomasSignIn(account, cancel);
  } catch (error) {
    if (cancel?.aborted) return 'canceled';
    return error instanceof LoginRefusal ? 'refused' : 'failed';
  }
  if (cancel?.aborted) return 'canceled';
  // Another user has signed in meanwhile.
  if (secretName() !== name) return 'failed';
  return (await saveMapbiomasAccount(account)) ? 'connected' : 'not-kept';
}

/** Unless the user has connected with something else meanwhile. */
export async function noteRefusal({ email, senha }: MapbiomasAccount, isRefused: boolean): Promise<void> {
  const stored = await loadMapbiomasAccount();
  if (stored?.email === email && stored.senha === senha) {
    await saveMapbiomasAccount({ email, senha, ...(isRefused && { isRefused }) });
  }
}
