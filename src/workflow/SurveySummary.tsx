/*
 * Sums up a survey from its points alone, with no state: it counts them by independent tests,
 * shows the counts as cards and adds warnings where a count calls for one.
 */
import { countOf } from '../core/format';
import { isFixedSolution } from '../core/gnssSolution';
import type { ParsedData } from '../core/records';
import { isHeightKnown } from '../core/vertexHeights';
import { vertexSourceOf } from '../core/vertexSources';
import { hasGnssAlert } from '../quality/gnssAlerts';
import { StatCard, StatRow } from '../ui/Card';
import { Notice } from '../ui/Notice';
import { describeSurveyKind } from './describeSurveyKind';

/** "SIRGAS 2000 / UTM": for the zone there is no room. */
const nameSystem = (coordinateSystem: string) => coordinateSystem.trim().split(/\s+/, 4).join(' ');

/** How many points there are, and how many of them need a look. */
export function SurveySummary({ data }: { data: ParsedData }) {
  const { info, points } = data;
  // A point can count as fixed and as an alert at once, so the cards needn't add up to the number
  // of points.
  const fixedCount = points.filter(isFixedSolution).length;
  const alertCount = points.filter(hasGnssAlert).length;
  const heightless = points.filter((point) => !isHeightKnown(point));
  // Points traced on the map take their heights from the relief.
  const lacksRelief = heightless.every((point) => vertexSourceOf(point) === 'traced');
  // With no heightless point, every() is true for the empty list, so lacksRelief means something
  // only inside the notice that requires at least one. If two traced points and a typed one lack a
  // height, it is false, and the notice leaves out the relief as the reason.
  return (
    <>
      <StatRow>
        <StatCard label="Pontos" value={points.length} />
        <StatCard label="Fixo" value={fixedCount} color="var(--green)" />
        <StatCard
          label="Alertas"
          value={alertCount}
          color={alertCount > 0 ? 'var(--amber)' : 'var(--text-faint)'}
        />
        <StatCard label={nameSystem(info.coordinateSystem)} value={describeSurveyKind(data)} />
      </StatRow>
      {alertCount > 0 && (
        <Notice tone="warn">
          <strong>{countOf(alertCount, 'ponto')}</strong> com qualidade GNSS abaixo do recomendado. Revise
          antes de usar no perímetro.
        </Notice>
      )}
      {heightless.length > 0 && (
        <Notice tone="warn">
          <strong>{countOf(heightless.length, 'ponto')}</strong> sem altitude
          {lacksRelief && ': o relevo não foi lido'}. Os documentos saem sem ela.
        </Notice>
      )}
    </>
  );
}
