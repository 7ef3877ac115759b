/*
 * Draws the outlines of states and municipalities as SVG paths that inherit colour and width from
 * the group around them. Both layers share `Outlines`, which is drawn anew only when its
 * boundaries or the board change.
 */
import { memo, useDeferredValue } from 'react';
import { type IbgeBoundary, ibgeBoundaryColor } from '../../registries/ibge/ibgeBoundaries';
import type { Board } from '../../surface/board';
import type { LayerProps } from '../groups';
import { buildFeaturePath } from './featurePaths';

const municipalityColor = '#c4b5fd';
const selectedFill = 'rgba(167,139,250,0.22)';

export function StatesLayer({ map: { reference }, stage: { board } }: LayerProps) {
  return (
    <g fill="none" stroke={ibgeBoundaryColor} strokeWidth={2.2}>
      <Outlines boundaries={reference.ibge.states} board={board} />
    </g>
  );
}

export function MunicipalitiesLayer({ map: { reference }, stage: { board } }: LayerProps) {
  const { selected } = reference.ibge;
  // A new list of municipalities is drawn at lower priority, so the former one stays visible
  // meanwhile.
  const municipalities = useDeferredValue(reference.ibge.municipalities);
  // The selected municipality is drawn last, over its neighbours' outlines, and its own width and
  // fill override the group's.
  return (
    <g fill="none" stroke={municipalityColor} strokeWidth={1.2}>
      <Outlines boundaries={municipalities} board={board} />
      {selected && (
        <path d={buildFeaturePath(selected.geometry, board)} strokeWidth={2.6} fill={selectedFill} />
      )}
    </g>
  );
}

const Outlines = memo(function Outlines({
  boundaries,
  board,
}: {
  boundaries: readonly IbgeBoundary[];
  board: Board;
}) {
  return boundaries.map(({ code, geometry }) => <path key={code} d={buildFeaturePath(geometry, board)} />);
});
