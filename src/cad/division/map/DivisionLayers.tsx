/*
 * Draws a division as SVG over the map, either as the open panel previews it or as it was applied.
 * Positions become board pixels first, then labels are chosen, and the handles of the cuts are
 * placed last because they have to keep clear of the labels. Both layers hand their lots to the
 * same shapes component. The preview adds the road, the cuts, and the surrounding lots when a
 * single applied lot is being divided again.
 */
import { memo } from 'react';
import type { LatLon } from '../../../core/records';
import { placeOnBoard } from '../../../surface/board';
import type { Stage } from '../../../surface/surface';
import { pathThrough } from '../../../surface/svgPath';
import type { Pixel } from '../../../surface/view';
import { listAppliedLots } from '../appliedLots';
import { frontEdgeOf } from '../cutting/cutAzimuth';
import type { DividedGround } from '../divisionState';
import type { LotPanel } from '../panel/useLotPanel';
import type { AppliedDivision } from '../useDivision';
import styles from './DivisionLayers.module.css';
import { listDrawnAppliedLots, listDrawnPreviewLots } from './drawnLots';
import { grabMarks } from './grabDivision';
import { LotShapes } from './LotShapes';
import { chooseLabels, knobRadiusPx, placeHandles } from './lotLabels';

/** The lots as the open panel gives them, with the cuts to drag. */
export function DivisionPreviewLayer({ panel, stage }: { panel: LotPanel; stage: Stage }) {
  const { settings, outcome, ring, ground } = panel;
  const place = (position: LatLon) => placeOnBoard(stage.board, position);
  const road = frontEdgeOf(ring, settings);
  // Keeps the order of the preview's cuts, because the position in this list becomes the index
  // that a handle hands to grabCut.
  const cuts = outcome.preview.cuts.map(({ a, b }) => [place(a), place(b)] as const);
  // All cuts share one path string, so two path elements, the glow and the line above it, serve
  // any number of cuts.
  const cutPath = cuts.map((ends) => pathThrough(ends)).join('');
  const lots = listDrawnPreviewLots(panel);
  const labels = chooseLabels(lots, stage);
  // Has one entry for each cut, undefined where no place was left. Such entries are skipped while
  // drawing but not filtered out, or the later handles would move the wrong cuts.
  const handles = placeHandles(cuts, labels);
  return (
    <>
      <OtherLots ground={ground} place={place} />
      <LotShapes kind="preview" stage={stage} lots={lots} labels={labels} />
      {road && <Road from={place(road.a)} to={place(road.b)} />}
      <path d={cutPath} className={styles.cutGlow} />
      <path d={cutPath} className={styles.cut} />
      {handles.map((at, i) => at && <CutHandle key={i} index={i} x={at.x} y={at.y} />)}
    </>
  );
}

/** The lots of the applied division. */
export function AppliedDivisionLayer({ applied, stage }: { applied: AppliedDivision; stage: Stage }) {
  const lots = listDrawnAppliedLots(applied);
  return <LotShapes kind="applied" stage={stage} lots={lots} labels={chooseLabels(lots, stage)} />;
}

interface OtherLotsProps {
  ground: DividedGround;
  place: (position: LatLon) => Pixel;
}

/** The applied lots around the one that is divided again. */
function OtherLots({ ground, place }: OtherLotsProps) {
  // When the ground is not a single lot there are no applied lots around it to show. Otherwise the
  // lot at ground.index is left out, since the preview is drawn in its place.
  if (ground.kind !== 'lot') return null;
  return listAppliedLots(ground.layer)
    .toSpliced(ground.index, 1)
    .map(({ ring, color }, i) => (
      <path
        key={i}
        d={pathThrough(ring.map(place), true)}
        className={styles.other}
        stroke={color}
        fill={color}
      />
    ));
}

/**
 * The transparent circle gives a finger 44 px across, where the visible knob has 28.
 */
const touchRadiusPx = 22;

/**
 * Takes x and y as separate numbers so that memo can compare them by value; a new Pixel object in
 * each render would defeat it.
 */
const CutHandle = memo(function CutHandle({ index, x, y }: Pixel & { index: number }) {
  const middle = { cx: x, cy: y };
  return (
    <g className={styles.handle} {...{ [grabMarks.cut]: index }}>
      <circle {...middle} r={touchRadiusPx} fill="transparent" />
      <circle {...middle} r={knobRadiusPx} className={styles.knob} />
      <circle {...middle} r={4} fill="#ffffff" />
    </g>
  );
});

function Road({ from, to }: { from: Pixel; to: Pixel }) {
  // One path is drawn twice, as the road and as the dots on it. The sign stands halfway: from (0,
  // 0) to (100, 40) it is moved to (50, 20), and its 38 by 20 box is centred there.
  const way = pathThrough([from, to]);
  return (
    <>
      <path d={way} className={styles.road} />
      <path d={way} className={styles.roadDots} />
      <g transform={`translate(${(from.x + to.x) / 2} ${(from.y + to.y) / 2})`} className={styles.roadSign}>
        <rect x={-19} y={-10} width={38} height={20} rx={5} />
        <text y={5}>VIA</text>
      </g>
    </>
  );
}
