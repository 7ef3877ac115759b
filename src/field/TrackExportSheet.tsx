/*
 * Offers the track's export formats as a list of buttons, under a line that counts what there is
 * to export. A click runs exportTrack and shows the problem it reports, if any. The sheet does not
 * close itself after an export, so another format can be taken right away.
 */
import { useState } from 'react';
import { countOf } from '../core/format';
import { Button } from '../ui/Button';
import { Dialog } from '../ui/Dialog';
import styles from './FieldDialogs.module.css';
import { closeFieldSheet, useFieldState } from './fieldState';
import { exportTrack, trackFormats } from './trackExport';

/** The files that a track can be taken away in. */
export function TrackExportSheet() {
  const points = useFieldState((field) => field.track.points.length);
  const marks = useFieldState((field) => field.marks.length);
  const photos = useFieldState((field) => field.photos.length);
  // Each export overwrites this with its result, so one that returns undefined clears an earlier
  // message.
  const [problem, setProblem] = useState<string>();
  const formats = trackFormats.filter(({ isForPhotos }) => photos > 0 || !isForPhotos);
  // A count of zero leaves a 0 here, which filter(Boolean) drops: 120 points, no marks and 2
  // photos give two parts. Points are listed even at zero.
  const counts = [
    countOf(points, 'ponto'),
    marks && countOf(marks, 'marco'),
    photos && countOf(photos, 'foto'),
  ];
  return (
    <Dialog
      title="Exportar trilha"
      place="sheet"
      onClose={closeFieldSheet}
      actions={<Button onClick={closeFieldSheet}>Cancelar</Button>}
    >
      <p className={styles.text}>
        {counts.filter(Boolean).join(' · ')} — gerado no aparelho, funciona offline.
      </p>
      {problem && (
        <p className={styles.problem} role="alert">
          {problem}
        </p>
      )}
      {formats.map((format) => (
        <button
          key={format.id}
          type="button"
          className={styles.option}
          onClick={async () => setProblem(await exportTrack(format))}
        >
          <span>
            <strong>{format.title}</strong>
            <span>{format.description}</span>
          </span>
          <span aria-hidden>⬇</span>
        </button>
      ))}
    </Dialog>
  );
}
