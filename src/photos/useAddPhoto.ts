import { useEffect, useRef, useState } from 'react';
import type { PhotoMap } from '../core/records';
import { recordToolUsage } from '../platform/logs/usageLog';
import { type PhotoSource, takePhoto } from '../platform/pictures/photos';

/** Takes photos for points into the photos map. */
export function useAddPhoto(photos: PhotoMap, onPhotosChange: (photos: PhotoMap) => void) {
  // The next photo can be chosen while one is still being made smaller.
  const [pendingCount, setPendingCount] = useState(0);
  const [hasFailed, setFailed] = useState(false);
  // The user can write notes while a photo is taken: it is added to the photos as they are when it arrives.
  const latest = useRef({ photos, onPhotosChange });
  useEffect(() => {
    latest.current = { photos, onPhotosChange };
  });
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const addPhoto = async (pointId: string, source: PhotoSource) => {
    let isFromPicker = false;
    let isCounted = false;
    const result = await takePhoto(source, (file) => {
      isCounted = true;
      setPendingCount((count) => count + 1);
      if (!file) return;
      isFromPicker = true;
      recordToolUsage('export', 'photo_report_file_selected', 'import', {
        label: 'Arquivo de foto selecionado',
        metadata: { type: file.type || 'unknown' },
      });
    });
    if (isCounted) setPendingCount((count) => count - 1);
    if (result.status === 'unreadable') setFailed(true);
    // By now another project may be open.
    if (result.status !== 'taken' || !isOpen.current) return;
    const { photos, onPhotosChange } = latest.current;
    const note = photos.get(pointId)?.note ?? '';
    const changed = new Map(photos).set(pointId, { pointId, dataUrl: result.dataUrl, note });
    // The next photo may be ready before the screen shows this one.
    latest.current = { photos: changed, onPhotosChange };
    onPhotosChange(changed);
    if (!isFromPicker) {
      recordToolUsage('export', 'photo_report_photo_saved', 'save', { label: 'Foto salva no relatorio' });
    }
  };

  return { addPhoto, isWorking: pendingCount > 0, hasFailed, clearFailure: () => setFailed(false) };
}
