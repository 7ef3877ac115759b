import type { SavedProject } from './savedProject';

type Version = Pick<SavedProject, 'id' | 'updatedAt'>;

/** What a window knows of the open project when the store changed. */
interface OpenVersions {
  openId?: string;
  /** The version that this window last saved or took from the store. */
  known: Version | null;
  /** Whether the store has a record of it, readable or not. */
  isStored: boolean;
  storedVersion?: number;
  /** What this window last wrote. */
  written: Version | null;
  /** The store is back at a version that this window has written over. */
  isBack: boolean;
  /** The device refused the last save. */
  isRefused: boolean;
  /** Edits wait to be saved. */
  isPending: boolean;
  /** Another window made the change. */
  isElsewhere: boolean;
}

/**
 * How long an edit waits before it is saved. Windows see each other's writes a moment late: two versions that are
 * closer together than this can't build on each other, so the later one has overwritten the other.
 */
export const saveDelayMs = 600;

/** An edit goes on as a copy when another window has saved the same project since this one last saw it. */
export function decideSave(
  id: string,
  known: Version | null,
  storedVersion: number | undefined,
): 'save' | 'save as copy' {
  const isNewer = known?.id === id && storedVersion !== undefined && storedVersion !== known.updatedAt;
  return isNewer ? 'save as copy' : 'save';
}

/** What a change of the store asks of the window that has the project open. */
export function decideOnStoreChange({
  openId,
  known,
  isStored,
  storedVersion,
  written,
  isBack,
  isRefused,
  isPending,
  isElsewhere,
}: OpenVersions): 'nothing' | 'save again' | 'take over' | 'put back' | 'restore as copy' {
  // After old projects were deleted there may be room for the one that the device refused.
  if (isRefused && openId && (known?.id !== openId || isStored)) return 'save again';
  if (!known || known.id !== openId || isPending) return 'nothing';
  if (storedVersion === undefined || storedVersion === known.updatedAt) return 'nothing';
  const isOwn = written?.id === known.id && written.updatedAt === known.updatedAt;
  if (!isElsewhere || !isOwn) return 'take over';
  // The other window noted on what it still saw in the store that the cloud has it.
  if (isBack) return 'put back';
  return Math.abs(storedVersion - written.updatedAt) < saveDelayMs ? 'restore as copy' : 'take over';
}
