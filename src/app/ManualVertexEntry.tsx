/*
 * Gives the two ways to enter vertices by hand: one by one in fields, or as a pasted list. Neither
 * keeps state of its own; texts are read from the draft and written back through onEdit. An entry
 * is parsed, checked, handed to onAdd and only then cleared, so a refused text stays for
 * correction.
 */
import { type KeyboardEvent, useId } from 'react';
import { locateVertex, type ManualVertex, parseTypedNumber, parseVertexList } from '../core/manualSurvey';
import { Button } from '../ui/Button';
import { TextAreaField, TextField } from '../ui/Field';
import { Icon } from '../ui/icons';
import styles from './ManualProjectScreen.module.css';
import type { ManualDraft } from './manualDraft';

interface EntryProps {
  /** Holds the half-typed texts, which outlast the page. */
  draft: ManualDraft;
  onEdit: (change: Partial<ManualDraft>) => void;
  onError: (message: string) => void;
}

interface TypedEntryProps extends EntryProps {
  zoneLabel: string | undefined;
  onAdd: (vertex: ManualVertex) => void;
}

export function TypedEntry({ draft, onEdit, zoneLabel, onError, onAdd }: TypedEntryProps) {
  const { eastText, northText, nameText } = draft;
  const eastId = useId();
  // Parsed on every render, so the border, the hint and the button follow the typing. Without a
  // zone or a place for the point, position is falsy.
  const point = { e: parseTypedNumber(eastText), n: parseTypedNumber(northText) };
  const position = zoneLabel && locateVertex(point, zoneLabel);

  const add = () => {
    // The button is disabled in this case, but Enter in a field gets here all the same.
    if (!position) return onError('Informe E e N numéricos com uma zona válida.');
    // A name of blanks becomes undefined, the same as no name.
    onAdd({ ...point, name: nameText.trim() || undefined });
    onEdit({ eastText: '', northText: '', nameText: '' });
    // The focus returns to the first field, so a series of vertices can be typed without leaving
    // the keyboard.
    document.getElementById(eastId)?.focus();
  };
  // Shared by the three fields: Enter adds from any of them, and the border turns green once the
  // point has a place.
  const field = {
    autoComplete: 'off',
    style: position ? { borderColor: 'var(--green)' } : undefined,
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key === 'Enter') add();
    },
  };
  return (
    <>
      <div className={styles.pair}>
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
      <div className={styles.nameRow}>
        <TextField
          label="Nome (opcional)"
          value={nameText}
          onChange={(text) => onEdit({ nameText: text })}
          {...field}
        />
        <Button icon={<Icon name="plus" size={18} strokeWidth={2.2} />} disabled={!position} onClick={add}>
          Add
        </Button>
      </div>
      <p className={position ? styles.located : styles.hint}>
        {position ? `${position.lat.toFixed(6)}, ${position.lon.toFixed(6)}` : 'lat, lon aparecem aqui'}
      </p>
    </>
  );
}

const lineList = new Intl.ListFormat('pt-BR');

function describeUnread(lines: number[]): string {
  const [noun, verb] = lines.length === 1 ? ['Linha', 'não reconhecida'] : ['Linhas', 'não reconhecidas'];
  const shown = lines.slice(0, 10).map(String);
  if (lines.length > shown.length) shown.push(`mais ${lines.length - shown.length}`);
  return `${noun} ${lineList.format(shown)} ${verb}. Corrija no texto (E N em metros UTM) e importe de novo.`;
}

interface PasteEntryProps extends EntryProps {
  onAdd: (vertices: ManualVertex[]) => void;
}

export function PasteEntry({ draft, onEdit, onError, onAdd }: PasteEntryProps) {
  const text = draft.pastedText;
  const add = () => {
    const { vertices, unreadLines } = parseVertexList(text);
    // Comes before the check for unread lines, so a text without one usable line gets the hint on
    // the format instead of a list of line numbers. An empty text ends here too.
    if (vertices.length === 0) {
      return onError('Nenhuma coordenada reconhecida. Use uma linha por vértice (E N).');
    }
    // The rest waits with them, or the corrected vertices would join at the end of the ring.
    if (unreadLines.length > 0) return onError(describeUnread(unreadLines));
    // Reached only when no line was left unread, so the list joins the ring whole and in its
    // pasted order.
    onAdd(vertices);
    onEdit({ pastedText: '' });
  };
  return (
    <>
      <TextAreaField
        label="Lista de coordenadas"
        value={text}
        onChange={(pastedText) => onEdit({ pastedText })}
        placeholder={'Uma linha por vértice:\n234567.89 8245678.12\nM-02, 234667, 8245678'}
        rows={5}
      />
      <Button block onClick={add}>
        Importar coordenadas
      </Button>
    </>
  );
}
