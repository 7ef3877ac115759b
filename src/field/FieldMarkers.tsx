/*
 * Lays the recorded marks and photos over the map as positioned HTML elements. Both layers take
 * their records from the field state and the board from the stage, and share one function that
 * turns a coordinate into an offset. Positions are computed at each render and not stored, so a
 * new board moves the markers with it.
 */
import { Camera } from 'lucide-react';
import type { LatLon } from '../core/records';
import { type Board, placeOnBoard } from '../surface/board';
import type { Stage } from '../surface/surface';
import styles from './FieldMarkers.module.css';
import { updateField, useFieldState } from './fieldState';

/** The corners marked on the way. */
export function MarksLayer({ stage: { board } }: { stage: Stage }) {
  const marks = useFieldState((field) => field.marks);
  // The time `t` serves as the key, so it has to differ between marks.
  return marks.map((mark) => (
    <span
      key={mark.t}
      className={styles.mark}
      style={placeMarker(board, mark)}
      role="img"
      aria-label={`Marco ${mark.name}`}
    >
      {mark.name}
    </span>
  ));
}

function placeMarker(board: Board, place: LatLon): React.CSSProperties {
  const { x, y } = placeOnBoard(board, place);
  return { left: x, top: y };
}

/** Where photos were taken; a tap opens one. */
export function PhotosLayer({ stage: { board } }: { stage: Stage }) {
  const photos = useFieldState((field) => field.photos);
  // Here `t` is more than the key: a tap stores it as openPhoto, so it must identify one photo.
  return photos.map((photo) => (
    <button
      key={photo.t}
      type="button"
      className={styles.photo}
      style={placeMarker(board, photo)}
      aria-label={photo.isUnplaced ? 'Ver foto do percurso (local não medido)' : 'Ver foto do percurso'}
      data-map-control
      onClick={() => updateField({ openPhoto: photo.t })}
    >
      <span className={photo.isUnplaced ? styles.unplaced : undefined} aria-hidden="true">
        <Camera size={16} />
      </span>
    </button>
  ));
}
