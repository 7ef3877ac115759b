/*
 * Shows the photo whose time `t` equals `openPhoto` in the field state, and lets the user
 * annotate, download or remove it. The field state holds the note: each letter goes there through
 * `setFieldPhotoNote` and comes back as a new photo object. The picture is read separately, by
 * time, so typing doesn't touch it. Removal first swaps the dialog for a question.
 */
import { useEffect, useLayoutEffect, useState } from 'react';
import { countOf } from '../../core/format/format';
import { Button } from '../../ui/Button';
import { ConfirmDialog } from '../../ui/ConfirmDialog';
import { Dialog } from '../../ui/Dialog';
import { TextField } from '../../ui/fields/Field';
import { updateField, useFieldState } from '../fieldState';
import { formatLatLonText } from '../stakeout/navigationTexts';
import { formatLocalTime, type TrackPhoto } from '../track/track';
import { readTrackPicture } from '../track/trackStore';
import { exportTrack, photosFormat } from '../trackFiles/trackExport';
import { deleteFieldPhoto, downloadFieldPhoto, saveNote, setFieldPhotoNote } from './fieldPhotos';
import styles from './PhotoViewer.module.css';

/** The photo whose marker was tapped, with its note. */
export function PhotoViewer() {
  // Undefined when no photo is open, and also once the open one is deleted: the view then vanishes
  // though `openPhoto` still holds its time.
  const photo = useFieldState(({ photos, openPhoto }) => photos.find(({ t }) => t === openPhoto));
  const count = useFieldState(({ photos }) => photos.length);
  // Holds the time of the photo in question, not a flag, so that the question can't pass on to
  // another photo opened later.
  const [removing, setRemoving] = useState<number>();
  // The effect depends on the time, not on the photo: each letter makes a new photo object, and
  // the blur would then take the focus from the note being typed.
  const openedAt = photo?.t;
  useLayoutEffect(() => {
    // The keyboard for its note would cover the photo.
    if (openedAt !== undefined && document.activeElement instanceof HTMLInputElement) {
      document.activeElement.blur();
    }
  }, [openedAt]);
  // Stays below the hooks, which React needs to be called in the same order on each render.
  if (!photo) return null;
  const close = () => {
    // Stores a waiting note at once instead of leaving it to its timer; without one it does
    // nothing.
    saveNote();
    updateField({ openPhoto: undefined });
  };
  // Replaces the dialog, so the picture is unmounted and read again if the user keeps the photo.
  if (removing === photo.t) return <RemovalQuestion t={photo.t} onKeep={() => setRemoving(undefined)} />;
  return (
    <Dialog
      title="Foto do percurso"
      onClose={close}
      actions={
        <>
          <Button onClick={close}>Fechar</Button>
          <Button variant="danger" onClick={() => setRemoving(photo.t)}>
            Remover
          </Button>
        </>
      }
    >
      <Picture key={photo.t} t={photo.t} dataUrl={photo.dataUrl} />
      <p className={styles.caption}>
        {formatLocalTime(photo.t)} · {photo.isUnplaced ? 'Local não medido' : formatLatLonText(photo)}
      </p>
      {photo.isUnplaced && (
        <p className={styles.caption}>
          O GPS não deu a posição desta foto. O marcador só mostra onde achar a foto no mapa: ela não leva
          coordenada para os arquivos exportados.
        </p>
      )}
      <TextField
        label="Anotação do marcador"
        placeholder="Anotação do marcador…"
        value={photo.note ?? ''}
        onChange={(note) => setFieldPhotoNote(photo.t, note)}
      />
      <div className={styles.downloads}>
        <Button onClick={() => void downloadFieldPhoto(photo)}>Baixar foto</Button>
        {count > 1 && (
          <Button onClick={() => void exportTrack(photosFormat)}>
            Todas: {countOf(count, 'foto')} (KMZ)
          </Button>
        )}
      </div>
    </Dialog>
  );
}

/**
 * The deletion isn't awaited: it takes the photo out of the field state before its first wait, and
 * with it this question goes.
 */
function RemovalQuestion({ t, onKeep }: { t: number; onKeep: () => void }) {
  return (
    <ConfirmDialog
      title="Remover esta foto?"
      verb="Remover"
      wayBack="Manter"
      onClose={onKeep}
      onConfirm={() => void deleteFieldPhoto(t)}
    >
      <p className={styles.caption}>
        A foto e a anotação são apagadas deste aparelho, e não há outra cópia. Para guardá-la, baixe-a antes.
      </p>
    </ConfirmDialog>
  );
}

/** Not given the whole photo, which each letter of its note replaces: the picture would be read anew each time. */
function Picture({ t, dataUrl }: Pick<TrackPhoto, 't' | 'dataUrl'>) {
  const [picture, setPicture] = useState<string>();
  const [isMissing, setMissing] = useState(false);
  // Runs again for the same photo when its `dataUrl` is dropped from memory after the device has
  // stored it.
  useEffect(() => {
    let isOpen = true;
    void readTrackPicture({ t, dataUrl }).then((read) => {
      // A read that ends after the photo was closed, or after a newer read began, must not set
      // anything.
      if (!isOpen) return;
      if (read) setPicture(read);
      else setMissing(true);
    });
    return () => {
      isOpen = false;
    };
  }, [t, dataUrl]);
  // A later read that fails leaves the picture that an earlier one brought in view.
  if (isMissing && !picture)
    return <p className={styles.caption}>Esta foto não pôde ser lida do aparelho.</p>;
  // Until the read ends `picture` is undefined, and React leaves `src` out.
  return <img className={styles.photo} src={picture} alt="Foto do percurso" />;
}
