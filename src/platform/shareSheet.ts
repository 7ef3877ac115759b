import { useSyncExternalStore } from 'react';

/** A finished file that the share sheet takes only at another tap. */
export interface WaitingFile {
  name: string;
  /** Within a tap. The file waits on while the user closes the sheet again. */
  share: () => void;
  drop: () => void;
}

let waiting: readonly WaitingFile[] = [];
const listeners = new Set<() => void>();

function changeWaiting(next: readonly WaitingFile[]): void {
  waiting = next;
  for (const listener of listeners) listener();
}

function follow(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export const useWaitingFiles = () => useSyncExternalStore(follow, () => waiting);

const isNamed = (failure: unknown, name: string) => failure instanceof Error && failure.name === name;

/** Opens the browser's share sheet, at another tap if need be. False when the user closed it. */
export async function shareFile(file: File): Promise<boolean> {
  try {
    await navigator.share({ files: [file] });
    return true;
  } catch (failure) {
    if (isNamed(failure, 'AbortError')) return false;
    // Some seconds after a tap the sheet no longer opens.
    if (!isNamed(failure, 'NotAllowedError')) throw failure;
  }
  return shareAtNextTap(file);
}

function shareAtNextTap(file: File): Promise<boolean> {
  return new Promise((resolve, reject) => {
    let isOpen = false;
    const leave = () => changeWaiting(waiting.filter((other) => other !== offer));
    const offer: WaitingFile = {
      name: file.name,
      async share() {
        if (isOpen) return;
        isOpen = true;
        try {
          await navigator.share({ files: [file] });
          leave();
          resolve(true);
        } catch (failure) {
          isOpen = false;
          if (isNamed(failure, 'AbortError')) return;
          leave();
          reject(failure);
        }
      },
      drop() {
        leave();
        resolve(false);
      },
    };
    changeWaiting([...waiting, offer]);
  });
}
