/*
 * Renders the form for a perimeter given as UTM vertices and hands the result on, either as a
 * survey or as ring vertices for the satellite picture. The draft lives with the caller: fields
 * send change functions through onDraftChange, and the new draft comes back as a prop. From it the
 * screen derives the zone label and the positions, which feed the picture and the preview. Both
 * footer buttons leave through leaveBy, which needs a valid zone and the list that takeAll
 * returns. The same screen also corrects an existing project, with other titles and another order
 * of its parts.
 */
import { useMemo, useState } from 'react';
import type { ParsedData } from '../core/records';
import {
  buildManualSurvey,
  fewestVertices,
  hemisphereNames,
  type ManualVertex,
  parseZoneNumber,
  vertexName,
} from '../core/survey/manualSurvey';
import type { RingVertex } from '../core/survey/ringVertex';
import { tellFailure } from '../platform/logs/failureText';
import { ActionNotice } from '../ui/ActionNotice';
import { Button } from '../ui/Button';
import { bringIntoView } from '../ui/bringIntoView';
import { Icon } from '../ui/drawing/icons';
import { Choice } from '../ui/fields/Choice';
import { TextField } from '../ui/fields/Field';
import { Notice } from '../ui/Notice';
import { SpokenOnly } from '../ui/SpokenOnly';
import { WizardScreen } from '../ui/WizardScreen';
import { locateVertices, toRingVertices } from './locateVertices';
import { ManualProjectPreview } from './ManualProjectPreview';
import styles from './ManualProjectScreen.module.css';
import { ManualVertexEntry } from './ManualVertexEntry';
import { ManualVertexRows } from './ManualVertexRows';
import { type ChangeDraft, changeGround, type ManualDraft } from './manualDraft';
import { invalidZone } from './manualFields';
import { useSatellitePicture } from './useSatellitePicture';
import { useVertexList } from './useVertexList';
import { VertexTotals } from './VertexTotals';

interface ManualProjectScreenProps {
  draft: ManualDraft;
  /**
   * Called with a function from the latest draft to the next one, so that two changes in one event
   * build on each other instead of the second undoing the first.
   */
  onDraftChange: ChangeDraft;
  /** The vertices belong to an existing project, which follows each change at once. */
  isOfProject?: boolean;
  onCreated: (survey: ParsedData) => void;
  /**
   * Can get fewer vertices than a survey needs: its button asks for a zone and a single vertex.
   */
  onInsertSatellite: (vertices: RingVertex[]) => void;
  onBack: () => void;
}

/** The screen on which a perimeter is typed, pasted or captured by GPS, in UTM metres of one zone. */
export function ManualProjectScreen({
  draft,
  onDraftChange,
  isOfProject = false,
  onCreated,
  onInsertSatellite,
  onBack,
}: ManualProjectScreenProps) {
  const { zoneText, hemisphere, vertices } = draft;
  // One message shared by the entry fields, the list and the two ways on. The notice below is
  // keyed by this text, so a different message is mounted anew and its ref runs again to show it.
  const [problem, setProblem] = useState<string>();
  const zone = parseZoneNumber(zoneText);
  // Zone 22 with hemisphere S gives "22S". It stays undefined while the zone text can't be read,
  // and the hooks and fields below accept that.
  const zoneLabel = zone === undefined ? undefined : `${zone}${hemisphere}`;
  const list = useVertexList(draft, onDraftChange, zoneLabel, setProblem);
  // Typing into the fields for a new vertex replaces the draft but keeps its vertices array, so
  // the positions aren't worked out again with each letter.
  const positions = useMemo(() => locateVertices(vertices, zoneLabel), [vertices, zoneLabel]);
  const picture = useSatellitePicture(positions);

  /** Takes the whole list along, or says what keeps it here. */
  const leaveBy = (way: (all: ManualVertex[], zone: number) => void) => () => {
    // The buttons are already disabled without a zone; this check also lets the compiler pass
    // `zone` on as a number.
    if (zone === undefined) return setProblem(invalidZone);
    // The ways on use the list returned here, not `vertices`, which is still the list of this
    // render and may lack what was just taken over.
    const all = list.takeAll();
    // An empty list is an array and passes; only a refusal stops here.
    if (!all) return;
    try {
      way(all, zone);
    } catch (error) {
      // Whatever the conversion or the callback throws becomes the notice, and the screen stays
      // open with its draft.
      setProblem(tellFailure(error, 'Não foi possível criar o projeto.'));
    }
  };
  // Built once and placed either above or below the list, depending on `isOfProject`.
  const entry = (
    <>
      <ZoneFields draft={draft} onDraftChange={onDraftChange} />
      <ManualVertexEntry
        draft={draft}
        onDraftChange={onDraftChange}
        zoneLabel={zoneLabel}
        onError={setProblem}
      />
    </>
  );

  return (
    <WizardScreen
      title={isOfProject ? 'Corrigir vértices' : 'Criar projeto manual'}
      subtitle={isOfProject ? 'Cada correção vale na hora neste projeto' : 'Digite os vértices em UTM (E, N)'}
      onBack={() => {
        // What is half typed for a new vertex stays in the draft, but a project has no place for it.
        const all = isOfProject ? list.takeAll() : list.save();
        // Without a list back the screen stays open, so that an edit which couldn't be taken over
        // isn't lost by leaving.
        if (all) onBack();
      }}
      footer={
        <WaysOn
          count={vertices.length}
          hasZone={zone !== undefined}
          isOfProject={isOfProject}
          onMap={leaveBy((all, zone) => onInsertSatellite(toRingVertices(all, `${zone}${hemisphere}`)))}
          onCreate={leaveBy((all, zone) => onCreated(buildManualSurvey(all, zone, hemisphere)))}
        />
      }
    >
      {!isOfProject && entry}
      {problem && (
        <div key={problem} ref={bringIntoView}>
          <Notice tone="error">{problem}</Notice>
        </div>
      )}
      <ManualProjectPreview vertices={vertices} positions={positions} picture={picture} />
      <VertexTotals vertices={vertices} />
      {list.removed && (
        <ActionNotice action="Desfazer" onAction={list.bringBack}>
          {vertexName(list.removed.vertex, list.removed.index)} removido.
        </ActionNotice>
      )}
      <ManualVertexRows list={list} zoneLabel={zoneLabel} />
      {/* When a project is corrected the list of vertices comes first, and the fields for new ones last. */}
      {isOfProject && entry}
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

/**
 * The bars count up to the fewest vertices a survey needs and vanish once that number is reached.
 * They are hidden from screen readers, as the label of the second button gives the missing number
 * in words.
 */
function WaysOn({ count, hasZone, isOfProject, onMap, onCreate }: WaysOnProps) {
  // The satellite needs a zone and one vertex, the survey a zone and `fewestVertices`. The label
  // below is clamped at 0, since this can also be false for want of a zone alone.
  const isEnough = hasZone && count >= fewestVertices;
  return (
    <>
      {count < fewestVertices && (
        <div className={styles.bars} aria-hidden="true">
          {Array.from({ length: fewestVertices }, (_, index) => (
            <i key={index} className={index < count ? styles.lit : undefined} />
          ))}
        </div>
      )}
      <div className={styles.ways}>
        <Button icon={<Icon name="satellite" size={18} />} disabled={!hasZone || count === 0} onClick={onMap}>
          Satélite
          <SpokenOnly>Lançar pontos no satélite</SpokenOnly>
        </Button>
        <Button variant="primary" disabled={!isEnough} onClick={onCreate}>
          {isEnough
            ? `${isOfProject ? 'Continuar' : 'Criar projeto'} — ${count} →`
            : `Memorial: faltam ${Math.max(0, fewestVertices - count)}`}
        </Button>
      </div>
      {!isOfProject && (
        <p className={styles.waysHint}>
          1+ ponto → lançar no satélite · {fewestVertices}+ → gerar memorial e planta
        </p>
      )}
    </>
  );
}

type DraftProps = Pick<ManualProjectScreenProps, 'draft' | 'onDraftChange'>;

function ZoneFields({ draft: { zoneText, hemisphere }, onDraftChange }: DraftProps) {
  // A change of zone or hemisphere goes through changeGround, as added vertices do, whereas
  // half-typed texts are merged into the draft directly.
  const edit = (change: Partial<ManualDraft>) => onDraftChange((latest) => changeGround(latest, change));
  return (
    <div className={styles.zone}>
      <TextField
        label="Zona UTM"
        value={zoneText}
        onChange={(text) => edit({ zoneText: text })}
        placeholder="22"
        inputMode="numeric"
        error={parseZoneNumber(zoneText) === undefined && invalidZone}
      />
      <Choice
        className={styles.hemisphere}
        label="Hemisfério"
        options={hemisphereNames}
        value={hemisphere}
        onChange={(chosen) => edit({ hemisphere: chosen })}
      />
    </div>
  );
}
