import { lazy, Suspense } from 'react';
import { perimeterLabel } from '../temporal/openSurvey';
import { findRelease } from '../temporal/timelineState';
import type { MapGroups } from './groups';

const HistoricalTimelinePanel = lazy(async () => ({
  default: (await import('../temporal/HistoricalTimelinePanel')).HistoricalTimelinePanel,
}));
const TemporalSurveyPanel = lazy(async () => ({
  default: (await import('../temporal/TemporalSurveyPanel')).TemporalSurveyPanel,
}));

/** The old pictures of the place. */
export function TimelinePanel({ map: { imagery, survey } }: { map: MapGroups }) {
  return (
    <Suspense fallback={null}>
      <HistoricalTimelinePanel
        timeline={imagery}
        canSaveEvidence={survey.feature !== undefined && survey.activeObservation !== undefined}
        onSaveEvidence={() =>
          void imagery.savePair(() => {
            const timeline = imagery.latest();
            return survey.attachPair(
              findRelease(timeline, timeline.before),
              findRelease(timeline, timeline.after),
            );
          })
        }
      />
    </Suspense>
  );
}

/** The review of a property through the years. */
export function SurveyPanel({ map: { survey, area, lots } }: { map: MapGroups }) {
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
    </Suspense>
  );
}
