import { lazy, Suspense, useEffect, useState } from 'react';
import { bboxesOverlap, boxOfPlaces } from '../../core/earth/lonLatBox';
import type { LonLatBox } from '../../core/records';
import { middleOfGround } from '../../surface/frameGround';
import { measureFreeGround } from '../../surface/freeGround';
import { useRestingView } from '../../surface/useSurfaceView';
import { extentOf, type SurfaceView } from '../../surface/view';
import { findRelease } from '../../temporal/imagery/timelineState';
import type { MapGroups } from '../groups';
import { FramedGround } from '../view/FramedGround';
import { featuresBounds } from '../view/featuresBounds';

const HistoricalTimelinePanel = lazy(async () => ({
  default: (await import('../../temporal/imagery/panel/HistoricalTimelinePanel')).HistoricalTimelinePanel,
}));

/** The timeline of the satellite pictures of earlier years. */
export function TimelinePanel({ map }: { map: MapGroups }) {
  const { imagery, survey, surface, notices } = map;
  const [isExpanded, setExpanded] = useState(false);
  const view = surface.latest();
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
        onReviewYear={survey.setYear}
        isExpanded={isExpanded}
        onExpand={setExpanded}
        onSaveEvidence={savePair}
      />
      <FramedGround
        surface={surface}
        findBox={() => findSubject(map, view)}
        fit="keep-detail"
        occasion={occasion}
      />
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
    lookAt(middleOfGround(view, measureFreeGround(view)));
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
function findSubject({ survey, area, features }: MapGroups, view: SurfaceView): LonLatBox | undefined {
  if (survey.feature) return featuresBounds([survey.feature]);
  const { selected, imported } = features;
  const chosen = selected ?? (imported.length === 1 ? imported[0] : undefined);
  const box = area.vertices.length >= 3 ? boxOfPlaces(area.vertices) : chosen && featuresBounds([chosen]);
  return box && bboxesOverlap(box, extentOf(view)) ? box : undefined;
}
