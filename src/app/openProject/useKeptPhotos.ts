import { useCallback, useEffect, useRef, useState } from 'react';
import type { PhotoMap } from '../../core/records';
import { onAppLeaving } from '../../platform/appLeaving';
import { onProjectsChanged } from '../../project/projectChanges';
import { longestUnsavedMs, useTimer } from '../../ui/hooks/useTimer';
import type { App } from '../appState';

const saveDelayMs = 600;
const retryDelayMs = 2000;

type PhotoStore = typeof import('../../project/photoStore');

let photoStore: Promise<PhotoStore> | undefined;

/** Loaded only once: a page that is being closed has no time to load it and must store its photos at once. */
function loadStore(): Promise<PhotoStore> {
  photoStore ??= import('../../project/photoStore').catch((reason) => {
    photoStore = undefined;
    throw reason;
  });
  return photoStore;
}

const hasOtherPictures = (before: PhotoMap, after: PhotoMap) =>
  before.size !== after.size ||
  [...after].some(([pointId, { dataUrl }]) => before.get(pointId)?.dataUrl !== dataUrl);

/**
 * Keeps the open project's photos on the device: a phone may discard the page just when its camera opens. Returns false
 * when the device has no room for them.
 */
export function useKeptPhotos({ value, latest, update }: App): boolean {
  const { photos, project } = value;
  const projectId = project.meta?.id;
  const timer = useTimer(saveDelayMs, longestUnsavedMs);
  const [areKept, setKept] = useState(true);
  /** What the device holds of the open project, once that is known. */
  const kept = useRef<{ projectId: string; photos: PhotoMap } | null>(null);

  const schedule = useCallback(() => {
    const { photos: changed, project: open } = latest();
    const before = kept.current;
    if (!before || before.projectId !== open.meta?.id || before.photos === changed) return;
    timer.start(async () => {
      const next = { projectId: before.projectId, photos: changed };
      kept.current = next;
      const { savePhotos } = await loadStore();
      const isSaved = await savePhotos(before.projectId, before.photos, changed);
      // If the device refused them, the next change stores them again.
      if (!isSaved && kept.current === next) kept.current = before;
      setKept(isSaved);
    });
    // Captions can wait, new pictures can't: the page may be discarded as soon as the camera opens again.
    if (hasOtherPictures(before.photos, changed)) timer.flush();
  }, [latest, timer]);

  useEffect(() => {
    timer.flush();
    kept.current = null;
    setKept(true);
    if (!projectId) return;
    if (latest().photos.size > 0) {
      // The project went on as a copy and took its photos along.
      kept.current = { projectId, photos: new Map() };
      return;
    }
    void loadStore()
      .then(({ loadPhotos }) => loadPhotos(projectId))
      .then((stored) => {
        if (latest().project.meta?.id !== projectId) return;
        kept.current = { projectId, photos: stored };
        if (stored.size > 0) update((state) => ({ ...state, photos: new Map([...stored, ...state.photos]) }));
        else schedule();
      });
  }, [projectId, latest, update, timer, schedule]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the photos is stored
  useEffect(schedule, [photos, projectId]);

  // Deleting old projects makes room, though only a moment later, when their photos are deleted too.
  const retryTimer = useTimer(retryDelayMs);
  useEffect(
    () => (areKept ? undefined : onProjectsChanged(() => retryTimer.start(schedule))),
    [areKept, retryTimer, schedule],
  );

  useEffect(() => onAppLeaving(timer.flush), [timer]);

  return areKept;
}
