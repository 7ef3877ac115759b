/** How many milliseconds the work takes, and what it answers. What comes to nothing tells nothing about the time. */
export async function measureTime<Answer>(work: () => Answer | Promise<Answer>) {
  const startedAt = performance.now();
  const answer = await work();
  if (!answer) throw new Error('The work came to nothing');
  return { ms: performance.now() - startedAt, answer };
}
