import { useCallback, useEffect, useRef, useState } from 'react';
import { onAppLeaving } from '../../../platform/device/appLeaving';
import { onNetworkBack } from '../../../platform/network/connectivity';
import { onProjectsChanged } from '../../../project/projectChanges';
import { longestUnsavedMs, useTimer } from '../../../ui/hooks/useTimer';
import type { App } from '../../appState';
import { PhotoKeeper, type PhotoKeeping } from './photoKeeper';

const saveDelayMs = 600;
const retryDelayMs = 2000;

/** Keeps the open project's photos on the device: a phone may discard the page just when its camera opens. */
export function useKeptPhotos({ value, latest, update }: App): PhotoKeeping {
  const { photos, project } = value;
  const projectId = project.meta?.id;
  const timer = useTimer(saveDelayMs, longestUnsavedMs);
  const [keeping, setKeeping] = useState<PhotoKeeping>('kept');
  const keeper = useRef<PhotoKeeper>(undefined);

  const keepPhotos = useCallback(() => {
    const { photos: changed } = latest();
    const current = keeper.current;
    if (!current) return;
    timer.start(() => current.keep(changed));
    if (current.hasNewPictures(changed)) timer.flush();
  }, [latest, timer]);

  useEffect(() => {
    timer.flush();
    setKeeping('kept');
    keeper.current = undefined;
    if (!projectId) return;
    const opened = new PhotoKeeper({
      projectId,
      loadStore: () => import('../../../project/photoStore'),
      onFound: (stored) => {
        if (keeper.current !== opened) return;
        update((state) => ({ ...state, photos: new Map([...stored, ...state.photos]) }));
      },
      onTried: (result) => keeper.current === opened && setKeeping(result),
    });
    keeper.current = opened;
  }, [projectId, update, timer]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the photos is stored
  useEffect(keepPhotos, [photos, projectId]);

  const retryTimer = useTimer(retryDelayMs);
  useEffect(() => {
    if (keeping === 'kept') return;
    // Deleting old projects makes room, though only a moment later, when their photos are deleted too.
    const stops = [onProjectsChanged(() => retryTimer.start(keepPhotos)), onNetworkBack(keepPhotos)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [keeping, retryTimer, keepPhotos]);

  useEffect(() => onAppLeaving(timer.flush), [timer]);

  return keeping;
}
