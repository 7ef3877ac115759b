import { createSharedValue } from '../store/sharedValue';

/** A finished file that the share sheet takes only at another tap. */
interface WaitingFile {
  name: string;
  /** Within a tap. The file waits on while the user closes the sheet again. */
  share: () => void;
  drop: () => void;
}

const waiting = createSharedValue<readonly WaitingFile[]>([]);

export const useWaitingFiles = waiting.use;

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
    const leave = () => waiting.write(waiting.read().filter((other) => other !== offer));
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
    waiting.write([...waiting.read(), offer]);
  });
}
