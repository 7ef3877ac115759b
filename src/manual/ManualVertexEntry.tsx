import { type KeyboardEvent, type ReactNode, useEffect, useId } from 'react';
import { joinWords } from '../core/format';
import type { ManualVertex } from '../core/manualSurvey';
import { parseVertexList } from '../core/typedVertices';
import { Button } from '../ui/Button';
import { TextAreaField, TextField } from '../ui/Field';
import { Icon } from '../ui/icons';
import styles from './ManualProjectScreen.module.css';
import type { ManualDraft } from './manualDraft';
import { readVertexFields, type VertexTexts } from './manualFields';

interface VertexFieldsProps {
  texts: VertexTexts;
  onEdit: (change: Partial<VertexTexts>) => void;
  zoneLabel: string | undefined;
  eastId?: string;
  onError: (message: string) => void;
  onVertex: (vertex: ManualVertex) => void;
  /** Gets the function that takes the vertex over; undefined while the fields hold no valid one. */
  renderButtons: (take: (() => void) | undefined) => ReactNode;
}

/** The three fields of a vertex, with its latitude and longitude or what is wrong with it. */
function VertexFields({
  texts,
  onEdit,
  zoneLabel,
  eastId,
  onError,
  onVertex,
  renderButtons,
}: VertexFieldsProps) {
  const { eastText, northText, nameText } = texts;
  const { vertex, position, problem } = readVertexFields(texts, zoneLabel);
  const take = () => {
    if (vertex) onVertex(vertex);
    else onError(problem ?? 'Informe E e N numéricos com uma zona válida.');
  };
  const field = {
    autoComplete: 'off',
    style: position ? { borderColor: 'var(--green)' } : undefined,
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key !== 'Enter') return;
      // Taking the vertex over moves the focus to a button, which the same key press would otherwise press.
      event.preventDefault();
      take();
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
        {renderButtons(position ? take : undefined)}
      </div>
      <p
        className={problem ? styles.problem : position ? styles.located : styles.hint}
        role={problem && 'status'}
      >
        {problem ??
          (position ? `${position.lat.toFixed(6)}, ${position.lon.toFixed(6)}` : 'lat, lon aparecem aqui')}
      </p>
    </>
  );
}

interface EntryProps {
  /** Also holds the half-typed texts, so that they survive a reload. */
  draft: ManualDraft;
  onEdit: (change: Partial<ManualDraft>) => void;
  onError: (message: string) => void;
}

interface TypedEntryProps extends EntryProps {
  zoneLabel: string | undefined;
  onAdd: (vertex: ManualVertex) => void;
}

export function TypedEntry({ draft, onEdit, zoneLabel, onError, onAdd }: TypedEntryProps) {
  const eastId = useId();
  return (
    <VertexFields
      texts={draft}
      onEdit={onEdit}
      zoneLabel={zoneLabel}
      eastId={eastId}
      onError={onError}
      onVertex={(vertex) => {
        onAdd(vertex);
        onEdit({ eastText: '', northText: '', nameText: '' });
        document.getElementById(eastId)?.focus();
      }}
      renderButtons={(add) => (
        <Button icon={<Icon name="plus" size={18} strokeWidth={2.2} />} disabled={!add} onClick={add}>
          Adicionar
        </Button>
      )}
    />
  );
}

interface VertexEditorProps {
  texts: VertexTexts;
  onEdit: (change: Partial<VertexTexts>) => void;
  zoneLabel: string | undefined;
  onSave: () => void;
  onCancel: () => void;
}

/** The fields in place of a listed vertex, to correct it. */
export function VertexEditor({ texts, onEdit, zoneLabel, onSave, onCancel }: VertexEditorProps) {
  const eastId = useId();
  useEffect(() => document.getElementById(eastId)?.focus(), [eastId]);
  return (
    <VertexFields
      texts={texts}
      onEdit={onEdit}
      zoneLabel={zoneLabel}
      eastId={eastId}
      onError={() => {}}
      onVertex={onSave}
      renderButtons={(save) => (
        <>
          <Button onClick={onCancel}>Cancelar</Button>
          <Button variant="primary" disabled={!save} onClick={save}>
            Salvar
          </Button>
        </>
      )}
    />
  );
}

const mostNamedLines = 10;

function describeUnread(lines: number[]): string {
  const [noun, verb] = lines.length === 1 ? ['Linha', 'não reconhecida'] : ['Linhas', 'não reconhecidas'];
  const shown = lines.slice(0, mostNamedLines).map(String);
  if (lines.length > shown.length) shown.push(`mais ${lines.length - shown.length}`);
  return `${noun} ${joinWords(shown)} ${verb}. Corrija no texto (E N em metros UTM) e importe de novo.`;
}

interface PasteEntryProps extends EntryProps {
  onAdd: (vertices: ManualVertex[]) => void;
}

export function PasteEntry({ draft, onEdit, onError, onAdd }: PasteEntryProps) {
  const text = draft.pastedText;
  const add = () => {
    const { vertices, unreadLines } = parseVertexList(text);
    if (vertices.length === 0) {
      return onError('Nenhuma coordenada reconhecida. Use uma linha por vértice (E N).');
    }
    // Nothing is added until all lines are correct: added later, the corrected ones would stand at the ring's end.
    if (unreadLines.length > 0) return onError(describeUnread(unreadLines));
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
