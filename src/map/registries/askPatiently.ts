const attempts = 4;
const pauseMs = 1500;

/** Asks a few times until an answer says something: right after the start some services aren't ready yet. */
export async function askPatiently<Answer>(
  ask: () => Promise<Answer>,
  saysSomething: (answer: Answer) => boolean,
  signal: AbortSignal,
): Promise<Answer> {
  for (let attempt = 1; ; attempt++) {
    const answer = await ask();
    if (saysSomething(answer) || attempt === attempts || signal.aborted) return answer;
    await new Promise((resolve) => setTimeout(resolve, pauseMs));
  }
}
