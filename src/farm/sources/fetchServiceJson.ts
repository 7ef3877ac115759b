import { isFieldMode } from '../../platform/fieldMode';
import { limitTime } from '../../platform/limitTime';

/** The answer is what its reader takes it for: whatever doesn't fit fails there. */
export async function fetchServiceJson<Answer>(
  address: string,
  limitMs = 20_000,
  options: RequestInit = {},
): Promise<Answer> {
  if (isFieldMode()) throw new Error('Field mode asks nothing of the network.');
  const answer = await fetch(address, { ...options, signal: limitTime(limitMs) });
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
  return answer.json();
}
