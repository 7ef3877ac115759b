/**
 * Remembers what was loaded for each key: an answer for `lifeMs`, a failure for `missLifeMs`; `load` answers nothing then
 * and never throws. Callers at the same time share one request.
 */
export function keepAnswers<Key, Answer>(
  load: (key: Key) => Promise<Answer | undefined>,
  lifeMs: number,
  missLifeMs: number,
) {
  const kept = new Map<Key, { answer: Promise<Answer | undefined>; expiresAt: number }>();
  return {
    get(key: Key): Promise<Answer | undefined> {
      const known = kept.get(key);
      if (known && known.expiresAt > Date.now()) return known.answer;
      const own = { answer: load(key), expiresAt: Number.POSITIVE_INFINITY };
      kept.set(key, own);
      void own.answer.then((answer) => {
        own.expiresAt = Date.now() + (answer ? lifeMs : missLifeMs);
      });
      return own.answer;
    },
    /** Has the next caller soon ask anew. */
    expireSoon(key: Key, withinMs = missLifeMs): void {
      const known = kept.get(key);
      if (known) known.expiresAt = Math.min(known.expiresAt, Date.now() + Math.max(0, withinMs));
    },
  };
}
