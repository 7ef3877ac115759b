/*
 * Adds vertices to the draft by three routes that meet in one append step. Typed and pasted
 * vertices pass through `add`, which also clears the shown problem, while a GPS position goes
 * straight to `append`. The half-typed vertex and the pasted text are kept in the draft rather
 * than here; the local state holds just which of the two panels is visible. Once a vertex or a
 * list has been handed over, its fields are emptied by a second draft change.
 */
import { useId, useState } from 'react';
import type { ManualVertex } from '../core/survey/manualSurvey';
import { Button } from '../ui/Button';
import { Icon } from '../ui/drawing/icons';
import { TextAreaField } from '../ui/fields/Field';
import { SpokenOnly } from '../ui/SpokenOnly';
import styles from './ManualVertexEntry.module.css';
import { type ChangeDraft, changeGround, type ManualDraft } from './manualDraft';
import { emptyVertexTexts, takePastedList, type VertexTexts } from './manualFields';
import { useGpsCapture, vibrate } from './useGpsCapture';
import { VertexFields } from './VertexFields';

interface ManualVertexEntryProps {
  /** Also holds the half-typed texts, so that they survive a reload. */
  draft: ManualDraft;
  onDraftChange: ChangeDraft;
  zoneLabel: string | undefined;
  onError: (message: string | undefined) => void;
}

/** The three ways to add vertices: typed in the fields, pasted as a list, captured by GPS. */
export function ManualVertexEntry({ draft, onDraftChange, zoneLabel, onError }: ManualVertexEntryProps) {
  // A pasted text left in the draft opens its panel at the first render, so that it isn't
  // overlooked behind the fields. Later changes of the text don't affect this.
  const [isPasting, setPasting] = useState(draft.pastedText !== '');
  // Leaves the vertices array as it is, on which the memoized rows and totals rely to skip
  // rendering while someone types.
  const edit = (change: Partial<ManualDraft>) => onDraftChange((latest) => ({ ...latest, ...change }));
  // `make` gets the list inside the change function, so it sees the latest vertices even if the
  // caller was created in an earlier render.
  const append = (make: (listed: readonly ManualVertex[]) => ManualVertex[]) => {
    onDraftChange((latest) =>
      changeGround(latest, { vertices: [...latest.vertices, ...make(latest.vertices)] }),
    );
    vibrate();
  };
  const add = (vertices: ManualVertex[]) => {
    append(() => vertices);
    onError(undefined);
  };
  // A capture ends some time after the button was pressed, so the name is chosen from the list at
  // that moment. The source `walked` marks the vertex as captured, which the other two routes
  // don't do here.
  const gps = useGpsCapture(zoneLabel, onError, ({ e, n }) =>
    append((listed) => [{ e, n, name: nameCaptured(listed), source: 'walked' }]),
  );
  return (
    <section className={styles.entry}>
      <div className={styles.entryHead}>
        <h2>Novo vértice</h2>
        <Button icon={<Icon name="gnss" size={18} />} onClick={gps.toggle}>
          {gps.isCapturing ? 'Capturando…' : 'GPS'}
          <SpokenOnly>{gps.isCapturing ? 'Cancelar captura de GPS' : 'Capturar posição GPS'}</SpokenOnly>
        </Button>
        <Button
          onClick={() => {
            // The problem shown may concern the panel being closed, so it goes too. Both panels
            // stay mounted and are merely hidden.
            setPasting(!isPasting);
            onError(undefined);
          }}
        >
          {isPasting ? 'Fechar' : 'Colar lista'}
        </Button>
      </div>
      <div className={styles.fields} hidden={!isPasting}>
        <PastedVertices
          text={draft.pastedText}
          onEdit={(pastedText) => edit({ pastedText })}
          onError={onError}
          onAdd={(pasted) => {
            add(pasted);
            setPasting(false);
          }}
        />
      </div>
      <div className={styles.fields} hidden={isPasting}>
        <TypedVertex
          texts={draft}
          onEdit={edit}
          zoneLabel={zoneLabel}
          onError={onError}
          onAdd={(vertex) => add([vertex])}
        />
      </div>
    </section>
  );
}

/** By its place in the list, unless another vertex has that name since one was removed. */
function nameCaptured(listed: readonly ManualVertex[]): string {
  // After GPS 1, GPS 2 and GPS 3 the first is removed: two are left, the count suggests GPS 3,
  // that is taken, and the result is GPS 4. Typed vertices count as well, so the first capture
  // after three of them is also GPS 4.
  const taken = new Set(listed.map(({ name }) => name));
  let number = listed.length + 1;
  while (taken.has(`GPS ${number}`)) number += 1;
  return `GPS ${number}`;
}

interface TypedVertexProps {
  texts: VertexTexts;
  onEdit: (change: Partial<VertexTexts>) => void;
  zoneLabel: string | undefined;
  onError: (message: string) => void;
  onAdd: (vertex: ManualVertex) => void;
}

function TypedVertex({ texts, onEdit, zoneLabel, onError, onAdd }: TypedVertexProps) {
  const eastId = useId();
  return (
    <VertexFields
      texts={texts}
      onEdit={onEdit}
      zoneLabel={zoneLabel}
      eastId={eastId}
      onError={onError}
      onVertex={(vertex) => {
        onAdd(vertex);
        // Merged into the latest draft, so the vertex appended one line above is kept while the
        // three texts are emptied.
        onEdit(emptyVertexTexts);
        // Back to the first field, so that a series of vertices can be typed without touching the
        // screen in between. The id comes from useId because a row being corrected can show the
        // same fields at the same time.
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

interface PastedVerticesProps {
  text: string;
  onEdit: (text: string) => void;
  onError: (message: string) => void;
  onAdd: (vertices: ManualVertex[]) => void;
}

/** A whole list of vertices as text, from a spreadsheet or a message. */
export function PastedVertices({ text, onEdit, onError, onAdd }: PastedVerticesProps) {
  const add = () => {
    const list = takePastedList(text);
    // A refused list adds nothing, and its text stays in the field to be corrected.
    if (!list.isTaken) return onError(list.problem);
    onAdd(list.vertices);
    // Cleared after the vertices are handed over, so the same list can't be imported twice by
    // pressing again.
    onEdit('');
  };
  return (
    <>
      <TextAreaField
        label="Lista de coordenadas"
        value={text}
        onChange={onEdit}
        placeholder={'Uma linha por vértice:\n234567.89 8245678.12\nM-02, 234667, 8245678'}
        rows={5}
      />
      <Button block onClick={add}>
        Importar coordenadas
      </Button>
    </>
  );
}
