import { Refusal } from './refusal.ts';

const maxWrong = 10;
const windowMs = 5 * 60_000;

/** Checks passwords until too many were wrong for the same account from the same place. */
export function createGuessLimit() {
  const guesses = new Map<string, { count: number; endsAt: number }>();

  return async (key: string, check: () => Promise<boolean>) => {
    const now = Date.now();
    for (const [other, { endsAt }] of guesses) if (endsAt < now) guesses.delete(other);
    const entry = guesses.get(key) ?? { count: 0, endsAt: now + windowMs };
    if (entry.count >= maxWrong) throw new Refusal(429, 'over_request_rate_limit', 'Too many attempts');
    guesses.set(key, { ...entry, count: entry.count + 1 });
    const isRight = await check();
    if (isRight) guesses.delete(key);
    return isRight;
  };
}
