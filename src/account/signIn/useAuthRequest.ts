import { useState } from 'react';
import { type AuthResult, noAnswer } from '../authResult';

/** A form's request to the backend: one at a time, its failure kept as a sentence until the next try. */
export function useAuthRequest() {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);

  /** After a success the form stays busy until the program moves on or `release` is called. */
  async function send(request: () => Promise<AuthResult>): Promise<AuthResult> {
    setBusy(true);
    setError(null);
    let result: AuthResult;
    try {
      result = await request();
    } catch {
      result = noAnswer();
    }
    if (!result.ok) {
      setError(result.message);
      setBusy(false);
    }
    return result;
  }

  return { isBusy, error, setError, send, release: () => setBusy(false) };
}
