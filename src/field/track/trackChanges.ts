/** Other windows of the program hear of what changed, except of single points. */
const changes = typeof BroadcastChannel === 'undefined' ? undefined : new BroadcastChannel('velunor-field');

export function onTrackStoreChange(listener: () => void): void {
  if (changes) changes.onmessage = listener;
}

export function announceChange(): void {
  changes?.postMessage('changed');
}

/** Tells the other windows once something was written, or refused. */
export async function announceWritten(writing: Promise<boolean>): Promise<boolean> {
  const isWritten = await writing;
  announceChange();
  return isWritten;
}
