import type { KeyboardEvent, ReactNode } from 'react';
import type { ManualVertex } from '../core/survey/manualSurvey';
import { TextField } from '../ui/fields/Field';
import { coordinatesWanted, type ReadFields, readVertexFields, type VertexTexts } from './manualFields';
import styles from './VertexFields.module.css';

interface VertexFieldsProps {
  texts: VertexTexts;
  onEdit: (change: Partial<VertexTexts>) => void;
  zoneLabel: string | undefined;
  eastId?: string;
  /** Told why the Enter key took nothing over. */
  onError?: (message: string) => void;
  onVertex: (vertex: ManualVertex) => void;
  /** Gets the function that takes the vertex over; undefined while the fields hold no valid one. */
  renderButtons: (take: (() => void) | undefined) => ReactNode;
}

/** The three fields of a vertex, with its latitude and longitude or what is wrong with it. */
export function VertexFields({
  texts,
  onEdit,
  zoneLabel,
  eastId,
  onError,
  onVertex,
  renderButtons,
}: VertexFieldsProps) {
  const { eastText, northText, nameText } = texts;
  const read = readVertexFields(texts, zoneLabel);
  const take = () => {
    if (read.state === 'valid') onVertex(read.vertex);
    else onError?.(read.state === 'wrong' ? read.problem : coordinatesWanted);
  };
  const validity = read.state === 'valid' ? styles.valid : '';
  const field = {
    autoComplete: 'off',
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key !== 'Enter') return;
      // Taking the vertex over moves the focus to a button, which the same key press would otherwise press.
      event.preventDefault();
      take();
    },
  };
  return (
    <>
      <div className={`${styles.pair} ${validity}`}>
        <TextField
          id={eastId}
          label="E (m)"
          value={eastText}
          onChange={(text) => onEdit({ eastText: text })}
          inputMode="decimal"
          {...field}
        />
        <TextField
          label="N (m)"
          value={northText}
          onChange={(text) => onEdit({ northText: text })}
          inputMode="decimal"
          {...field}
        />
      </div>
      <div className={`${styles.nameRow} ${validity}`}>
        <TextField
          label="Nome (opcional)"
          value={nameText}
          onChange={(text) => onEdit({ nameText: text })}
          {...field}
        />
        {renderButtons(read.state === 'valid' ? take : undefined)}
      </div>
      <ReadingNote read={read} />
    </>
  );
}

function ReadingNote({ read }: { read: ReadFields }) {
  switch (read.state) {
    case 'valid':
      return (
        <p className={styles.located}>
          {read.position.lat.toFixed(6)}, {read.position.lon.toFixed(6)}
        </p>
      );
    case 'wrong':
      return (
        <p className={styles.problem} role="status">
          {read.problem}
        </p>
      );
    case 'incomplete':
      return <p className={styles.hint}>lat, lon aparecem aqui</p>;
  }
}
