/** What photos and maps leave free on the device: projects and tracks need room, too. */
export const bytesForProjects = 30_000_000;

/** Bytes that this program may still store on the device; undefined where nobody says. */
export async function readFreeBytes(): Promise<number | undefined> {
  try {
    const { quota, usage } = await navigator.storage.estimate();
    return quota === undefined || usage === undefined ? undefined : Math.max(0, quota - usage);
  } catch {
    return undefined;
  }
}

/** Whether the device promised to keep what is stored; null where it can't be asked. */
export async function requestPersistentStorage(): Promise<boolean | null> {
  try {
    return await navigator.storage.persist();
  } catch {
    return null;
  }
}

let isAsked = false;

/** Called where the user's work is stored: without this a browser short of room may clear it away. Asks once a run. */
export function protectWork(): void {
  if (isAsked) return;
  isAsked = true;
  void requestPersistentStorage();
}
