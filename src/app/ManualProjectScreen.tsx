import { useMemo, useState } from 'react';
import {
  buildManualSurvey,
  type Hemisphere,
  locateVertex,
  type ManualVertex,
  parseZoneNumber,
} from '../core/manualSurvey';
import type { LatLon, ParsedData } from '../core/records';
import { Button } from '../ui/Button';
import { bringIntoView } from '../ui/bringIntoView';
import { TextField } from '../ui/Field';
import { Icon } from '../ui/icons';
import { Notice } from '../ui/Notice';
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
  onDraftChange: (change: (draft: ManualDraft) => ManualDraft) => void;
  onCreated: (survey: ParsedData) => void;
  onInsertSatellite: (vertices: (LatLon & { name?: string })[]) => void;
  onBack: () => void;
}

/** The perimeter typed, pasted or captured vertex by vertex, in UTM metres of one zone. */
export function ManualProjectScreen({
  draft,
  onDraftChange,
  onCreated,
  onInsertSatellite,
  onBack,
}: ManualProjectScreenProps) {
  const { zoneText, hemisphere, vertices } = draft;
  const edit = (change: Partial<ManualDraft>) =>
    onDraftChange((latest) => ({ ...latest, ...change, isUsed: false }));
  const setVertices = (change: (list: ManualVertex[]) => ManualVertex[]) =>
    onDraftChange((latest) => ({ ...latest, vertices: change(latest.vertices), isUsed: false }));
  const [error, setError] = useState<string>();
  const [isPasting, setPasting] = useState(draft.pastedText !== '');

  const zone = parseZoneNumber(zoneText);
  const zoneLabel = zone === undefined ? undefined : `${zone}${hemisphere}`;
  const positions = useMemo(() => locateAll(vertices, zoneLabel), [vertices, zoneLabel]);
  const picture = useSatellitePicture(positions);

  const addVertices = (added: ManualVertex[]) => {
    setVertices((list) => [...list, ...added]);
    setError(undefined);
    vibrate();
  };
  const gps = useGpsCapture(zoneLabel, setError, ({ e, n }) => {
    setVertices((list) => [...list, { e, n, name: `GPS ${list.length + 1}` }]);
    vibrate();
  });

  const insertInMap = () => {
    if (positions.length > 0) {
      onInsertSatellite(positions.map((position, index) => ({ ...position, name: vertices[index]!.name })));
    } else setError('Informe E e N numéricos com uma zona válida.');
  };
  const create = () => {
    if (zone === undefined) return setError(invalidZone);
    try {
      onCreated(buildManualSurvey(vertices, zone, hemisphere));
    } catch (reason) {
      setError((reason instanceof Error && reason.message) || 'Não foi possível criar o projeto.');
    }
  };

  return (
    <WizardScreen
      title="Criar projeto manual"
      subtitle="Digite os vértices em UTM (E, N)"
      aside={<Icon name="map-polygon" size={26} />}
      onBack={onBack}
      footer={
        <>
          {vertices.length < 3 && (
            <div className={styles.bars} aria-hidden="true">
              {[0, 1, 2].map((bar) => (
                <i key={bar} className={bar < vertices.length ? styles.lit : undefined} />
              ))}
            </div>
          )}
          <div className={styles.ways}>
            <Button
              icon={<Icon name="satellite" size={18} />}
              disabled={zone === undefined || vertices.length === 0}
              onClick={insertInMap}
              aria-label="Lançar pontos no satélite"
            >
              Satélite
            </Button>
            <Button
              variant="primary"
              disabled={zone === undefined || vertices.length < 3}
              onClick={create}
              aria-label="Usar esta área como projeto"
            >
              {zone !== undefined && vertices.length >= 3
                ? `Criar projeto — ${vertices.length} →`
                : `Memorial: faltam ${Math.max(0, 3 - vertices.length)}`}
            </Button>
          </div>
          <p className={styles.hint}>1+ ponto → lançar no satélite · 3+ → gerar memorial e planta</p>
        </>
      }
    >
      <ManualProjectPreview vertices={vertices} positions={positions} picture={picture} />
      <VertexTotals vertices={vertices} />

      <div className={styles.pair}>
        <TextField
          label="Zona UTM"
          value={zoneText}
          onChange={(text) => edit({ zoneText: text })}
          placeholder="22"
          inputMode="numeric"
          error={zone === undefined && invalidZone}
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

      <section className={styles.entry}>
        <div className={styles.entryHead}>
          <h2>Novo vértice</h2>
          <Button
            icon={<Icon name="gnss" size={18} />}
            onClick={gps.toggle}
            aria-label={gps.isCapturing ? 'Cancelar captura de GPS' : 'Capturar posição GPS'}
          >
            {gps.isCapturing ? 'Capturando…' : 'GPS'}
          </Button>
          <Button
            onClick={() => {
              setPasting(!isPasting);
              setError(undefined);
            }}
          >
            {isPasting ? 'Fechar' : 'Colar lista'}
          </Button>
        </div>
        <div className={styles.fields} hidden={!isPasting}>
          <PasteEntry
            draft={draft}
            onEdit={edit}
            onError={setError}
            onAdd={(pasted) => {
              addVertices(pasted);
              setPasting(false);
            }}
          />
        </div>
        <div className={styles.fields} hidden={isPasting}>
          <TypedEntry
            draft={draft}
            onEdit={edit}
            zoneLabel={zoneLabel}
            onError={setError}
            onAdd={(vertex) => addVertices([vertex])}
          />
        </div>
      </section>
      {error && (
        <div key={error} ref={bringIntoView}>
          <Notice tone="error">{error}</Notice>
        </div>
      )}
      <VertexRows
        vertices={vertices}
        onRemove={(index) => setVertices((list) => list.filter((_, place) => place !== index))}
      />
    </WizardScreen>
  );
}

/** All vertices on the globe; none while the zone, or any of them, has no place there. */
function locateAll(vertices: ManualVertex[], zoneLabel: string | undefined): LatLon[] {
  if (!zoneLabel) return [];
  const positions = vertices.map((vertex) => locateVertex(vertex, zoneLabel));
  return positions.every((position) => position !== undefined) ? positions : [];
}
