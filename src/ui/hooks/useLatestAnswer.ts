import { useEffect, useEffectEvent, useState } from 'react';

/**
 * Reads anew whenever the inputs change and keeps the last answer; one whose inputs have changed meanwhile,
 * or that comes after the screen closed, is dropped.
 */
export function useLatestAnswer<Answer>(
  inputs: readonly (string | number | null)[],
  read: () => Promise<Answer>,
): Answer | undefined {
  const [answer, setAnswer] = useState<Answer>();
  const readNow = useEffectEvent(read);
  const key = JSON.stringify(inputs);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the inputs of the read
  useEffect(() => {
    let isDropped = false;
    void readNow().then((latest) => {
      if (!isDropped) setAnswer(latest);
    });
    return () => {
      isDropped = true;
    };
  }, [key]);
  return answer;
}
