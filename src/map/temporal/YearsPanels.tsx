import { X } from 'lucide-react';
import { lazy, Suspense, useEffect, useState } from 'react';
import { boxOfPlaces } from '../../core/featureGeometry';
import type { LatLon } from '../../core/records';
import { measureFreeGround } from '../../surface/freeGround';
import { useRestingView } from '../../surface/useSurfaceView';
import { extentOf, groundAt } from '../../surface/view';
import { yearOfPicture } from '../../temporal/imagery/releases';
import { findRelease } from '../../temporal/imagery/timelineState';
import { identifyProperty } from '../../temporal/reportParts/reportProperty';
import { describeDrawing } from '../../temporal/review/describeDrawing';
import { nameOfReviewed } from '../../temporal/review/openSurvey';
import { SurveyBar } from '../../temporal/review/SurveyBar';
import type { MapGroups } from '../groups';
import styles from '../map.module.css';
import { FramedGround } from '../view/FramedGround';
import { cornersOf } from '../view/featureBounds';

const HistoricalTimelinePanel = lazy(async () => ({
  default: (await import('../../temporal/imagery/HistoricalTimelinePanel')).HistoricalTimelinePanel,
}));
const TemporalSurveyPanel = lazy(async () => ({
  default: (await import('../../temporal/review/TemporalSurveyPanel')).TemporalSurveyPanel,
}));

/** The timeline of the satellite pictures of earlier years. */
export function TimelinePanel({ map }: { map: MapGroups }) {
  const { imagery, survey, surface, notices } = map;
  const [isExpanded, setExpanded] = useState(false);
  const occasion = [imagery.displayed !== undefined, imagery.isComparing, isExpanded].join();
  async function savePair() {
    const problem = await imagery.savePair(() => {
      const timeline = imagery.latest();
      return survey.attachPair(findRelease(timeline, timeline.before), findRelease(timeline, timeline.after));
    });
    if (problem) notices.tell('review', problem);
  }
  return (
    <Suspense fallback={null}>
      <HistoricalTimelinePanel
        timeline={imagery}
        canSaveEvidence={survey.feature !== undefined && survey.activeObservation !== undefined}
        replacesEvidence={survey.activeObservation?.scenes.some(({ attachmentId }) => attachmentId) ?? false}
        reviewedYear={survey.feature && survey.activeYear}
        isExpanded={isExpanded}
        onExpand={setExpanded}
        onSaveEvidence={savePair}
      />
      <FramedGround surface={surface} places={findSubject(map)} fit="keep-detail" occasion={occasion} />
      <SeenGround map={map} occasion={occasion} />
    </Suspense>
  );
}

/** Tells the timeline which ground can be seen beside its panel. */
function SeenGround({ map: { surface, imagery }, occasion }: { map: MapGroups; occasion: string }) {
  const resting = useRestingView(surface);
  const { lookAt, noteFramed, setSplit, isComparing } = imagery;
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each occasion `FramedGround` has moved the map
  useEffect(() => noteFramed(surface.latest()), [occasion]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the free ground changes with the view and the panel
  useEffect(() => {
    const view = surface.latest();
    const { left, top, right, bottom } = measureFreeGround(view);
    lookAt(groundAt(view, (left + right) / 2, (top + bottom) / 2));
  }, [resting, occasion]);
  // The divider begins in the middle of the free ground: with a phone on its side the map's middle is under the panel.
  useEffect(() => {
    if (!isComparing) return;
    const view = surface.latest();
    const { left, right } = measureFreeGround(view);
    setSplit(Math.round(((left + right) / 2 / view.width) * 100));
  }, [isComparing, surface, setSplit]);
  return null;
}

/** The land whose past is looked at: the property under review, else the drawn or selected area if it is in view. */
function findSubject({ survey, area, features, surface }: MapGroups): readonly LatLon[] {
  if (survey.feature) return cornersOf(survey.feature);
  const { selected, imported } = features;
  const chosen = selected ?? (imported.length === 1 ? imported[0] : undefined);
  const places = area.vertices.length >= 3 ? area.vertices : chosen ? cornersOf(chosen) : [];
  if (places.length === 0) return [];
  const [west, south, east, north] = boxOfPlaces(places);
  const [left, bottom, right, top] = extentOf(surface.latest());
  return west < right && east > left && south < top && north > bottom ? places : [];
}

/** The header while a property is reviewed: its name, and the button that closes the review. */
export function SurveyHead({ survey }: Pick<MapGroups, 'survey'>) {
  return (
    <>
      <button
        type="button"
        aria-label="Fechar levantamento temporal"
        disabled={survey.isReporting}
        onClick={survey.close}
      >
        <X size={20} aria-hidden="true" />
      </button>
      <h2 className={styles.reviewed}>
        <span>{nameOfReviewed(survey.feature!)}</span>
      </h2>
    </>
  );
}

/** A review that was opened within this time is shown for the first time. */
const openingMs = 2000;

/** The review of a property through the years. */
export function SurveyPanel({ map: { survey, area, surface, imagery } }: { map: MapGroups }) {
  // Only a new review shows the whole property: back from the old pictures the map stays where the expert was looking.
  const [isNew] = useState(() => Date.now() - survey.openedAt < openingMs);
  return (
    <footer className={`${styles.footer} ${styles.years}`}>
      <p className={`${styles.hint} ${styles.centered}`} data-map-control>
        {describeDrawing(survey, {
          pendingVertices: area.vertices.length,
          hasChosen: area.selected !== undefined,
          pictureYear: imagery.displayed && yearOfPicture(imagery.displayed),
        })}
      </p>
      <SurveyBar
        open={survey}
        pendingVertices={area.vertices.length}
        onRemoveVertex={area.selected === undefined ? undefined : area.removeSelected}
      />
      <FramedGround surface={surface} places={isNew ? cornersOf(survey.feature!) : []} fit="filling" />
    </footer>
  );
}

/** The form with everything that is written in the review. */
export function SurveyFormSheet({ map: { survey, imagery } }: { map: MapGroups }) {
  const feature = survey.feature!;
  return (
    <Suspense fallback={null}>
      <TemporalSurveyPanel
        title={nameOfReviewed(feature)}
        code={identifyProperty(feature).code}
        open={survey}
        onChoosePictures={() => {
          survey.openForm(false);
          imagery.open();
        }}
      />
    </Suspense>
  );
}
