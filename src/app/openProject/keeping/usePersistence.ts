import type { SavedProject } from '../../../project/savedProject';
import type { App } from '../../appState';
import { type SwitchUserScope, useUserScope } from '../useUserScope';
import type { PhotoKeeping } from './photoKeeper';
import { type AutoSave, useAutoSave } from './useAutoSave';
import { useKeptPhotos } from './useKeptPhotos';
import { type CloudSync, useSyncSchedule } from './useSyncSchedule';

export interface Persistence {
  openSavedProject: (saved: SavedProject) => void;
  autoSave: AutoSave;
  cloudSync: CloudSync;
  /** Whether the device holds the open project's photos. */
  photoKeeping: PhotoKeeping;
  switchUserScope: SwitchUserScope;
  /** After stored projects were added, renamed or deleted beside the open one, which may be gone. */
  followProjectList: () => void;
}

/** What keeps the user's work: on the device, in the cloud, and apart from other users'. */
export function usePersistence(app: App): Persistence {
  const autoSave = useAutoSave(app);
  const cloudSync = useSyncSchedule(autoSave);
  const switchUserScope = useUserScope(app, autoSave, cloudSync);
  const photoKeeping = useKeptPhotos(app);
  return {
    openSavedProject: autoSave.keeper.openSavedProject,
    autoSave,
    cloudSync,
    photoKeeping,
    switchUserScope,
    followProjectList() {
      autoSave.keeper.closeDeleted();
      void dropPhotosOfDeleted();
      cloudSync.scheduleCloudSync();
    },
  };
}

async function dropPhotosOfDeleted(): Promise<void> {
  try {
    const { dropOrphanedPhotos } = await import('../../../project/photoStore');
    await dropOrphanedPhotos();
  } catch {
    // The code for it hasn't arrived: they are dropped after the next change.
  }
}
