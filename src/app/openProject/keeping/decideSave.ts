import type { SavedProject } from '../../../project/savedProject';

/**
 * How long an edit waits before it is saved. Windows see each other's writes a moment late: two versions that are
 * closer together than this can't build on each other, so the later one has overwritten the other.
 */
export const saveDelayMs = 600;

type Version = Pick<SavedProject, 'id' | 'updatedAt'>;

/** An edit goes on as a copy when another window has saved the same project since this one last saw it. */
export function decideSave(
  id: string,
  known: Version | null,
  storedVersion: number | undefined,
): 'save' | 'save as copy' {
  const isNewer = known?.id === id && storedVersion !== undefined && storedVersion !== known.updatedAt;
  return isNewer ? 'save as copy' : 'save';
}

interface ProjectChange {
  /** A project with a survey is open. */
  isOpen: boolean;
  /** It is exactly what the store has of it, and was not on the screen yet. */
  isAsStored: boolean;
  /** The project itself changed, not only the screen or the company. */
  isEdited: boolean;
  /** One of the project's own screens is shown. */
  isShown: boolean;
}

/** What becomes of the open project when it, the company or the screen changed. */
export function decideOnChange({
  isOpen,
  isAsStored,
  isEdited,
  isShown,
}: ProjectChange): 'save nothing' | 'leave as is' | 'save soon' | 'save now' | 'save what waits' {
  if (!isOpen) return 'save nothing';
  if (isAsStored) return 'leave as is';
  if (isShown) return 'save soon';
  // Another project may be opened next.
  return isEdited ? 'save now' : 'save what waits';
}

/** What a window knows of its open project when the store changed. */
interface StoreChange {
  /** The version that it last saved or took from the store. */
  known?: { updatedAt: number; isOwn: boolean };
  /** The version in the store now, which may be one that this window has written over. */
  stored?: { updatedAt: number; isReplaced: boolean };
  isDeleted: boolean;
  /** The device refused the last save. */
  isRefused: boolean;
  /** Edits wait to be saved. */
  isPending: boolean;
  /** Another window made the change. */
  isElsewhere: boolean;
}

/** What a change of the store asks of the window that has the project open. */
type StoreReaction = 'nothing' | 'save again' | 'take over' | 'put back' | 'restore as copy';

export function decideOnStoreChange({
  known,
  stored,
  isDeleted,
  isRefused,
  isPending,
  isElsewhere,
}: StoreChange): StoreReaction {
  // After old projects were deleted there may be room for the one that the device refused.
  if (isRefused && !isDeleted) return 'save again';
  if (!known || !stored || isPending || stored.updatedAt === known.updatedAt) return 'nothing';
  if (!isElsewhere || !known.isOwn) return 'take over';
  // The other window noted on what it still saw in the store that the cloud has it.
  if (stored.isReplaced) return 'put back';
  return Math.abs(stored.updatedAt - known.updatedAt) < saveDelayMs ? 'restore as copy' : 'take over';
}
