/*
 * Edits a perimeter as a list of UTM vertices and turns it into a survey or into positions for the
 * map. The draft belongs to the caller; all edits go up as functions through onDraftChange and
 * come back as props. From the draft the screen derives the zone label and the positions, which
 * feed the preview and the satellite picture. Only the error, the last removed vertex and the open
 * entry panel are local state and end with the screen.
 */
import { useMemo, useState } from 'react';
import {
  buildManualSurvey,
  type Hemisphere,
  locateVertex,
  type ManualVertex,
  parseZoneNumber,
  vertexName,
} from '../core/manualSurvey';
import type { LatLon, ParsedData } from '../core/records';
import { Button } from '../ui/Button';
import { bringIntoView } from '../ui/bringIntoView';
import { TextField } from '../ui/Field';
import { Icon } from '../ui/icons';
import { Notice } from '../ui/Notice';
import { SpokenOnly } from '../ui/SpokenOnly';
import { WizardScreen } from '../ui/WizardScreen';
import { ManualProjectPreview } from './ManualProjectPreview';
import styles from './ManualProjectScreen.module.css';
import { PasteEntry, TypedEntry } from './ManualVertexEntry';
import { VertexRows, VertexTotals } from './ManualVertexRows';
import type { ManualDraft } from './manualDraft';
import { useGpsCapture, vibrate } from './useGpsCapture';
import { useSatellitePicture } from './useSatellitePicture';

const invalidZone = 'Zona UTM inválida (1–60).';
const hemispheres: readonly { value: Hemisphere; label: string }[] = [
  { value: 'S', label: 'Sul' },
  { value: 'N', label: 'Norte' },
];

interface ManualProjectScreenProps {
  draft: ManualDraft;
  /**
   * Takes a function, not a finished draft, so that several changes in one event add up. Adding a
   * typed vertex first appends it and then empties the fields; with finished drafts the second
   * change would overwrite the first.
   */
  onDraftChange: (change: (draft: ManualDraft) => ManualDraft) => void;
  /** The vertices are those of a project, which takes each change over at once. */
  isOfProject?: boolean;
  onCreated: (survey: ParsedData) => void;
  onInsertSatellite: (vertices: (LatLon & { name?: string })[]) => void;
  onBack: () => void;
}

/** The perimeter typed, pasted or captured vertex by vertex, in UTM metres of one zone. */
export function ManualProjectScreen({
  draft,
  onDraftChange,
  isOfProject = false,
  onCreated,
  onInsertSatellite,
  onBack,
}: ManualProjectScreenProps) {
  const { zoneText, hemisphere, vertices } = draft;
  // Changes to the vertices, the zone or the hemisphere also clear usedBy. Half-typed texts go
  // through the edit of EntryPanel, which leaves it as it is.
  const setVertices = (change: (list: ManualVertex[]) => ManualVertex[]) =>
    onDraftChange((latest) => ({ ...latest, vertices: change(latest.vertices), usedBy: undefined }));
  // The message is also the key of its element below, so a different message mounts a new element
  // and its ref brings that one into view.
  const [error, setError] = useState<string>();
  // Holds one vertex only: a second removal replaces the first, which can then no longer be
  // undone.
  const [removed, setRemoved] = useState<{ vertex: ManualVertex; index: number }>();

  const zone = parseZoneNumber(zoneText);
  // Zone 22 with hemisphere S gives 22S. An unreadable zone gives undefined, and then no vertex
  // can be placed.
  const zoneLabel = zone === undefined ? undefined : `${zone}${hemisphere}`;
  // Kept between renders, so that typing in the entry fields does not place all vertices again or
  // hand the picture a new list.
  const positions = useMemo(() => locateAll(vertices, zoneLabel), [vertices, zoneLabel]);
  const picture = useSatellitePicture(positions);

  const insertInMap = () => {
    if (positions.length > 0) {
      // locateAll gives either a place for every vertex or none at all, so an index means the same
      // vertex in both lists.
      onInsertSatellite(positions.map((position, index) => ({ ...position, name: vertices[index]!.name })));
    } else setError('Informe E e N numéricos com uma zona válida.');
  };
  const create = () => {
    // The zone is checked apart from the vertices because buildManualSurvey needs a number.
    if (zone === undefined) return setError(invalidZone);
    try {
      onCreated(buildManualSurvey(vertices, zone, hemisphere));
    } catch (reason) {
      // The fallback also covers an Error with an empty message, hence || and not ??. As onCreated
      // is called inside the try, a failure there is shown here too.
      setError((reason instanceof Error && reason.message) || 'Não foi possível criar o projeto.');
    }
  };

  return (
    <WizardScreen
      title={isOfProject ? 'Corrigir vértices' : 'Criar projeto manual'}
      subtitle={isOfProject ? 'Cada correção vale na hora neste projeto' : 'Digite os vértices em UTM (E, N)'}
      onBack={onBack}
      footer={
        <WaysOn
          count={vertices.length}
          hasZone={zone !== undefined}
          isOfProject={isOfProject}
          onMap={insertInMap}
          onCreate={create}
        />
      }
    >
      <ZoneFields draft={draft} onDraftChange={onDraftChange} />
      <EntryPanel
        draft={draft}
        onDraftChange={onDraftChange}
        zoneLabel={zoneLabel}
        onError={setError}
        onAdd={(added) => {
          setVertices((list) => [...list, ...added]);
          vibrate();
        }}
      />
      {error && (
        <div key={error} ref={bringIntoView}>
          <Notice tone="error">{error}</Notice>
        </div>
      )}
      <ManualProjectPreview vertices={vertices} positions={positions} picture={picture} />
      <VertexTotals vertices={vertices} />
      {removed && (
        <RemovedVertex
          name={vertexName(removed.vertex, removed.index)}
          onUndo={() => {
            // Puts the vertex back at its old place, since the order of the list is the order of
            // the ring. A vertex removed from index 2 goes in before whatever now stands at 2.
            setVertices((list) => list.toSpliced(removed.index, 0, removed.vertex));
            setRemoved(undefined);
          }}
        />
      )}
      <VertexRows
        vertices={vertices}
        zoneLabel={zoneLabel}
        onChange={(index, vertex) => setVertices((list) => list.with(index, vertex))}
        onRemove={(index) => {
          // The index is kept with the vertex, both for the undo and because vertexName takes it
          // along with the vertex.
          setRemoved({ vertex: vertices[index]!, index });
          setVertices((list) => list.toSpliced(index, 1));
        }}
      />
    </WizardScreen>
  );
}

interface WaysOnProps {
  count: number;
  hasZone: boolean;
  isOfProject: boolean;
  onMap: () => void;
  onCreate: () => void;
}

function WaysOn({ count, hasZone, isOfProject, onMap, onCreate }: WaysOnProps) {
  // The project needs three vertices and a zone, while the map button needs just one vertex. With
  // a valid zone, one vertex shows 'Memorial: faltam 2' and four show 'Criar projeto — 4 →'.
  const isEnough = hasZone && count >= 3;
  return (
    <div className={styles.ways}>
      <Button icon={<Icon name="satellite" size={18} />} disabled={!hasZone || count === 0} onClick={onMap}>
        Satélite
        <SpokenOnly>Lançar pontos no satélite</SpokenOnly>
      </Button>
      <Button variant="primary" disabled={!isEnough} onClick={onCreate}>
        {isEnough
          ? `${isOfProject ? 'Continuar' : 'Criar projeto'} — ${count} →`
          : `Memorial: faltam ${Math.max(0, 3 - count)}`}
      </Button>
    </div>
  );
}

function RemovedVertex({ name, onUndo }: { name: string; onUndo: () => void }) {
  return (
    <Notice>
      <div className={styles.removed}>
        <span>{name} removido.</span>
        <Button onClick={onUndo}>Desfazer</Button>
      </div>
    </Notice>
  );
}

type DraftProps = Pick<ManualProjectScreenProps, 'draft' | 'onDraftChange'>;

function ZoneFields({ draft: { zoneText, hemisphere }, onDraftChange }: DraftProps) {
  // Writes the raw text, even an invalid zone, so that the user can go on typing; the number is
  // parsed anew on each render.
  const edit = (change: Partial<ManualDraft>) =>
    onDraftChange((latest) => ({ ...latest, ...change, usedBy: undefined }));
  return (
    <div className={styles.pair}>
      <TextField
        label="Zona UTM"
        value={zoneText}
        onChange={(text) => edit({ zoneText: text })}
        placeholder="22"
        inputMode="numeric"
        error={parseZoneNumber(zoneText) === undefined && invalidZone}
      />
      <fieldset className={styles.hemisphere}>
        <legend>Hemisfério</legend>
        {hemispheres.map(({ value, label }) => (
          <button
            key={value}
            type="button"
            aria-pressed={hemisphere === value}
            onClick={() => edit({ hemisphere: value })}
          >
            {label}
          </button>
        ))}
      </fieldset>
    </div>
  );
}

interface EntryPanelProps extends DraftProps {
  zoneLabel: string | undefined;
  onError: (message: string | undefined) => void;
  onAdd: (vertices: ManualVertex[]) => void;
}

/** Where new vertices come from: the fields, a pasted list, the phone's receiver. */
function EntryPanel({ draft, onDraftChange, zoneLabel, onError, onAdd }: EntryPanelProps) {
  // Starts open when the draft still holds pasted text, which would otherwise be hidden from a
  // returning user. Both panels stay mounted and are only hidden in turn.
  const [isPasting, setPasting] = useState(draft.pastedText !== '');
  const edit = (change: Partial<ManualDraft>) => onDraftChange((latest) => ({ ...latest, ...change }));
  // Vertices that were accepted make an earlier message obsolete, so it is cleared with them.
  const add = (vertices: ManualVertex[]) => {
    onAdd(vertices);
    onError(undefined);
  };
  const gps = useGpsCapture(zoneLabel, onError, ({ e, n }) => {
    // Does not use onAdd, because the name needs the length of the latest list and a capture ends
    // some time after it was started. With three vertices there the new one is GPS 4.
    onDraftChange(({ vertices, ...latest }) => ({
      ...latest,
      vertices: [...vertices, { e, n, name: `GPS ${vertices.length + 1}`, source: 'walked' }],
      usedBy: undefined,
    }));
    vibrate();
  });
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
            setPasting(!isPasting);
            onError(undefined);
          }}
        >
          {isPasting ? 'Fechar' : 'Colar lista'}
        </Button>
      </div>
      <div className={styles.fields} hidden={!isPasting}>
        <PasteEntry
          draft={draft}
          onEdit={edit}
          onError={onError}
          onAdd={(pasted) => {
            add(pasted);
            setPasting(false);
          }}
        />
      </div>
      <div className={styles.fields} hidden={isPasting}>
        <TypedEntry
          draft={draft}
          onEdit={edit}
          zoneLabel={zoneLabel}
          onError={onError}
          onAdd={(vertex) => add([vertex])}
        />
      </div>
    </section>
  );
}

/** All vertices on the globe; none while the zone, or any of them, has no place there. */
function locateAll(vertices: ManualVertex[], zoneLabel: string | undefined): LatLon[] {
  if (!zoneLabel) return [];
  const positions = vertices.map((vertex) => locateVertex(vertex, zoneLabel));
  // One vertex without a place empties the whole result, since a partial list would draw a wrong
  // ring and shift the indexes.
  return positions.every((position) => position !== undefined) ? positions : [];
}
