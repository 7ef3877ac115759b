/** What the promise answers, or what `late` does when that takes longer. The work behind the promise goes on. */
export async function waitAtMost<Answer, Late>(
  limitMs: number,
  answer: Answer,
  late: () => Late,
): Promise<Awaited<Answer> | Late> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeIsUp = new Promise<void>((resolve) => {
    timer = setTimeout(resolve, limitMs);
  });
  try {
    return await Promise.race([answer, timeIsUp.then(late)]);
  } finally {
    clearTimeout(timer);
  }
}
