/*
 * Shows the two panels about a place's past, the timeline of pictures and the review of a
 * property. Each is loaded when first rendered and stands beside a `FramedGround` that gets the
 * places concerned. For the timeline these are worked out by `findSubject`; the review takes them
 * straight from its property. The panels' state lives in the map's groups.
 */
import { lazy, Suspense } from 'react';
import { boxOfPlaces } from '../core/featureGeometry';
import type { LatLon } from '../core/records';
import { extentOf } from '../surface/view';
import { perimeterLabel } from '../temporal/openSurvey';
import { findRelease } from '../temporal/timelineState';
import { FramedGround } from './FramedGround';
import { cornersOf } from './framing';
import type { MapGroups } from './groups';

/**
 * `lazy` needs a module with a default export, so the named one is wrapped.
 */
const HistoricalTimelinePanel = lazy(async () => ({
  default: (await import('../temporal/HistoricalTimelinePanel')).HistoricalTimelinePanel,
}));
const TemporalSurveyPanel = lazy(async () => ({
  default: (await import('../temporal/TemporalSurveyPanel')).TemporalSurveyPanel,
}));

/** The old pictures of the place. */
export function TimelinePanel({ map }: { map: MapGroups }) {
  const { imagery, survey, surface } = map;
  return (
    <Suspense fallback={null}>
      <HistoricalTimelinePanel
        timeline={imagery}
        canSaveEvidence={survey.feature !== undefined && survey.activeObservation !== undefined}
        onSaveEvidence={() =>
          void imagery.savePair(() => {
            // Read when `savePair` calls back, not when the button was rendered, so the pair is
            // looked up in the timeline of that moment.
            const timeline = imagery.latest();
            return survey.attachPair(
              findRelease(timeline, timeline.before),
              findRelease(timeline, timeline.after),
            );
          })
        }
      />
      <FramedGround
        surface={surface}
        places={findSubject(map)}
        occasion={imagery.displayed !== undefined && !imagery.isComparing}
      />
    </Suspense>
  );
}

/** Whose past is looked at: the property under review, else what was drawn or chosen, as long as it is in view. */
function findSubject({ survey, area, features, surface }: MapGroups): readonly LatLon[] {
  // Returned without the test of the view below: a property under review counts wherever the map
  // is.
  if (survey.feature) return cornersOf(survey.feature);
  const { selected, imported } = features;
  // Of several imported areas none is meant more than the others, so without a selection none is
  // chosen.
  const chosen = selected ?? (imported.length === 1 ? imported[0] : undefined);
  const places = area.vertices.length >= 3 ? area.vertices : chosen ? cornersOf(chosen) : [];
  if (places.length === 0) return [];
  const [west, south, east, north] = boxOfPlaces(places);
  const [left, bottom, right, top] = extentOf(surface.latest());
  // Compares boxes, not corners, so a property larger than the screen still counts. A box from -48
  // to -47.999 and a view that begins at -47.9995 overlap in longitude; boxes that merely touch
  // don't.
  return west < right && east > left && south < top && north > bottom ? places : [];
}

/** The review of a property through the years. */
export function SurveyPanel({ map: { survey, area, lots, surface } }: { map: MapGroups }) {
  // Missing texts become empty ones, and a single blank among the three keeps `technicalReady`
  // false. The panel must be rendered only while `survey.feature` is set, as it is read without a
  // test.
  const { tecnico = '', crea = '', art = '' } = lots.propertyInfo ?? {};
  return (
    <Suspense fallback={null}>
      <TemporalSurveyPanel
        title={perimeterLabel(survey.feature!)}
        open={survey}
        pendingVertices={area.vertices.length}
        technicalReady={[tecnico, crea, art].every((text) => text.trim())}
        onGenerateReport={() => void survey.issueReport(lots.propertyInfo)}
      />
      <FramedGround surface={surface} places={cornersOf(survey.feature!)} />
    </Suspense>
  );
}
