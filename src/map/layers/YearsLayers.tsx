import { memo } from 'react';
import { prodesYearColor } from '../../core/prodesYears';
import type { Stage } from '../../surface/surface';
import { ComparedPicture } from '../../temporal/imagery/picture/ComparedPicture';
import { CrossfadeImageryLayer } from '../../temporal/imagery/picture/CrossfadeImageryLayer';
import type { TemporalVector } from '../../temporal/review/record/surveyModel';
import type { LayerProps } from '../groups';
import { buildFeaturePath, buildRingPath } from './featurePaths';

/** The earlier picture of a pair, over the left part of the later one. */
export function ComparisonLayer({ map: { surface, imagery } }: LayerProps) {
  return imagery.comparison ? <ComparedPicture surface={surface} timeline={imagery} /> : null;
}

const night = '#04070e';
const shade = { fill: night, fillOpacity: 0.55, fillRule: 'evenodd' } as const;

/** The property under review, with all around it in shade, and the polygons drawn in it, coloured by year. */
export function SurveyYearsLayer({ map: { survey }, stage }: LayerProps) {
  const { feature } = survey;
  if (!feature) return null;
  const outline = buildFeaturePath(feature.geometry, stage.board);
  const { left, top, right, bottom } = stage.area;
  return (
    <>
      <path d={`M${left} ${top}H${right}V${bottom}H${left}Z${outline}`} {...shade} />
      <Vectors vectors={survey.survey.vectors} stage={stage} />
      <path d={outline} fill="none" stroke={night} strokeWidth={6} opacity={0.7} />
      <path d={outline} fill="none" stroke="#fff" strokeWidth={3} />
    </>
  );
}

const Vectors = memo(function Vectors({
  vectors,
  stage: { board },
}: {
  vectors: readonly TemporalVector[];
  stage: Stage;
}) {
  return vectors.map(({ id, year, rings }) => {
    const color = prodesYearColor(year);
    return (
      <path
        key={id}
        d={rings.map((ring) => buildRingPath(ring, board)).join('')}
        fill={color}
        fillOpacity={0.45}
        fillRule="evenodd"
        stroke={color}
        strokeWidth={2}
        strokeLinejoin="round"
      />
    );
  });
});

/** The satellite pictures of today, or those of an earlier year. */
export function SatelliteLayer({ map: { surface, network, imagery } }: LayerProps) {
  return <CrossfadeImageryLayer surface={surface} offline={network.effectiveOffline} {...imagery.ground} />;
}
