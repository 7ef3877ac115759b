/*
 * Shows a survey point with its name, its coordinates and either its photo or a large button to
 * add one. The card keeps no state: taps and typed notes go up through the callbacks, and the
 * changed photo comes back as a prop.
 */
import { formatCoordinate } from '../core/format/format';
import type { PhotoEntry, SurveyPoint } from '../core/records';
import { Button } from '../ui/Button';
import { Icon } from '../ui/drawing/icons';
import { TextAreaField } from '../ui/fields/Field';
import { Chip } from '../ui/Notice';
import { SpokenOnly } from '../ui/SpokenOnly';
import styles from './PhotoCard.module.css';

interface PhotoActions {
  /**
   * Serves both for the first photo and for replacing one, so the caller must cope with a point
   * that already has an entry.
   */
  onAdd: (pointId: string) => void;
  onRemove: (pointId: string) => void;
  /**
   * Gets the whole entry, since the note is stored with the picture and the caller writes both
   * back together.
   */
  onNoteChange: (photo: PhotoEntry, note: string) => void;
}

interface PhotoCardProps extends PhotoActions {
  point: SurveyPoint;
  /**
   * Undefined as long as the point has no photo; this alone decides which half of the card is
   * drawn.
   */
  photo: PhotoEntry | undefined;
}

/** A point of the survey with its photo, or with the place for one. */
export function PhotoCard({ point, photo, ...actions }: PhotoCardProps) {
  return (
    <article className={styles.card} aria-label={point.name}>
      <div className={styles.head}>
        <div>
          <h2>{point.name}</h2>
          <p>
            E {formatCoordinate(point.e)} · N {formatCoordinate(point.n)}
          </p>
        </div>
        <Chip tone={photo ? 'success' : 'neutral'}>
          <Icon name="camera" size={16} />
          {photo ? 'Com foto' : 'Sem foto'}
        </Chip>
      </div>
      {photo ? (
        <TakenPhoto point={point} photo={photo} {...actions} />
      ) : (
        <button type="button" className={styles.add} onClick={() => actions.onAdd(point.id)}>
          <Icon name="camera" size={32} />
          <strong>Adicionar foto</strong>
          <span>Toque para abrir câmera ou galeria</span>
          <SpokenOnly>do ponto {point.name}</SpokenOnly>
        </button>
      )}
    </article>
  );
}

interface TakenPhotoProps extends PhotoActions {
  point: SurveyPoint;
  /**
   * Required here, because the card renders this part only when there is a photo.
   */
  photo: PhotoEntry;
}

/** The photo with its buttons and its note. */
function TakenPhoto({ point, photo, onAdd, onRemove, onNoteChange }: TakenPhotoProps) {
  return (
    <>
      <div className={styles.photo}>
        <img src={photo.dataUrl} alt={`Foto do vértice ${point.name}`} />
        <div>
          <Button onClick={() => onAdd(point.id)}>
            Trocar
            <SpokenOnly>foto do ponto {point.name}</SpokenOnly>
          </Button>
          <Button onClick={() => onRemove(point.id)}>
            Remover
            <SpokenOnly>foto do ponto {point.name}</SpokenOnly>
          </Button>
        </div>
      </div>
      <TextAreaField
        label="Observação (opcional)"
        rows={2}
        placeholder="Ex.: Marco de concreto em bom estado"
        value={photo.note}
        onChange={(note) => onNoteChange(photo, note)}
      />
    </>
  );
}
