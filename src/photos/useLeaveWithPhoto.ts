import { useEffect, useState } from 'react';

/**
 * Going back waits for a photo that is still being processed, which would be lost. If that photo can't be read the
 * screen stays, so that the user sees it. A second tap leaves at once.
 */
export function useLeaveWithPhoto(isWorking: boolean, hasFailed: boolean, onBack: () => void): () => void {
  const [isLeaving, setLeaving] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: decided once, when the photo is there
  useEffect(() => {
    if (!isLeaving || isWorking) return;
    setLeaving(false);
    if (!hasFailed) onBack();
  }, [isLeaving, isWorking]);
  return () => (isWorking && !isLeaving ? setLeaving(true) : onBack());
}
