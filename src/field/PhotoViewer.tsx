/*
 * Shows the photo that the field state's openPhoto picks out, in a dialog where its note can be
 * edited or the photo removed. Each edit goes straight to setFieldPhotoNote, while saveNotes waits
 * until the dialog is closed. Visibility follows from the state alone, so closing means clearing
 * openPhoto.
 */
import { Button } from '../ui/Button';
import { Dialog } from '../ui/Dialog';
import { TextField } from '../ui/Field';
import { deleteFieldPhoto, saveNotes, setFieldPhotoNote } from './fieldPhotos';
import { updateField, useFieldState } from './fieldStore';
import styles from './PhotoViewer.module.css';
import { formatLatLonText } from './stakeout';
import { formatLocalTime } from './trackLabels';

/** The photo whose marker was tapped, with its note. */
export function PhotoViewer() {
  // The time t identifies a photo for opening, noting and deleting alike. When no photo in the
  // list matches, nothing is shown, and close is not run for it.
  const photo = useFieldState(({ photos, openPhoto }) => photos.find(({ t }) => t === openPhoto));
  if (!photo) return null;
  const close = () => {
    saveNotes();
    updateField({ openPhoto: undefined });
  };
  return (
    <Dialog
      title="Foto do percurso"
      onClose={close}
      actions={
        <>
          <Button onClick={close}>Fechar</Button>
          <Button variant="danger" onClick={() => deleteFieldPhoto(photo.t)}>
            Remover
          </Button>
        </>
      }
    >
      <img className={styles.photo} src={photo.dataUrl} alt="Foto do percurso" />
      <p className={styles.caption}>
        {formatLocalTime(photo.t)} · {formatLatLonText(photo)}
      </p>
      <TextField
        label="Anotação do marcador"
        placeholder="Anotação do marcador…"
        value={photo.note ?? ''}
        onChange={(note) => setFieldPhotoNote(photo.t, note)}
      />
    </Dialog>
  );
}
