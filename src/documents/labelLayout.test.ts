/*
 * Checks how names of vertices and sides are placed on a plan, from single rules on hand-made
 * points up to whole layouts of generated surveys. The small tests feed fixed page positions and
 * expect exact results. The larger ones turn a model into page points with `pointsOf`, wrap both
 * with `inputOf` and run `layoutPlanLabels`, then test properties of the outcome instead of
 * coordinates. Points, segments and labels share one index: side i runs from point i to the next,
 * and the last side closes the ring.
 */
import { describe, expect, it } from 'vitest';
import { squaredDistanceToSegment } from '../core/geometry/segment';
import type { MemorialModel } from '../core/records';
import { computeLabelBox, type LabelBox } from './labelBoxes';
import {
  classicLabelLayoutParams,
  classifySegmentLabel,
  estimateVertexLabelWidth,
  findDenseClusters,
  layoutPlanLabels,
  type PlanLabelInput,
  placeVertexLabel,
  premiumLabelLayoutParams,
} from './labelLayout';
import { computePointsCentroid, type PagePoint } from './planGeometry';
import { listMistakableNames } from './testSheets';
import { buildTestModel, sigefVertexName } from './testSurveys';

function inputOf(model: MemorialModel, pts: PagePoint[], rest: Partial<PlanLabelInput> = {}): PlanLabelInput {
  const { x, y } = computePointsCentroid(pts);
  const labels = model.segments.map(({ fromLabel }) => fromLabel);
  const { segments, vertices } = model;
  return { pts, segments, vertices, centX: x, centY: y, sideX: 883, labels, ...rest };
}

/** The model's ring at half a page unit a metre, in the middle of the sheet. */
function pointsOf({ vertices, centroid }: MemorialModel): PagePoint[] {
  // Page y grows downward, so northing is subtracted while easting is added.
  return vertices.map(({ e, n }) => ({
    x: 440 + (e - centroid.e) * 0.6,
    y: 385 - (n - centroid.n) * 0.6,
  }));
}

describe('label layout', () => {
  // Both measures count: 50 units at 5 m stay compact, while the shorter 46 units at 6 m are
  // already medium.
  it.each([
    [17.9, 100, 'skip'],
    [18, 100, 'compact'],
    [50, 5, 'compact'],
    [46, 6, 'medium'],
    [82, 6, 'full'],
  ])('names a side of %d units and %d m as %s', (length, distance, tier) => {
    expect(classifySegmentLabel(length, distance)).toBe(tier);
  });

  it('puts short labels of a wide triangle straight away from its middle', () => {
    // The middle is (440, 400), so the first vertex lies straight above it and its label goes 26
    // units up, from y 200 to 174.
    const pts = [
      { x: 440, y: 200 },
      { x: 640, y: 500 },
      { x: 240, y: 500 },
    ];
    const { vertexLabels } = layoutPlanLabels(inputOf(buildTestModel(3), pts));
    expect(vertexLabels[0]).toMatchObject({ lx: 440, ly: 174, useLeader: false, showCode: true });
    for (const { cx, cy, lx, ly } of vertexLabels) expect(Math.hypot(lx - cx, ly - cy)).toBeCloseTo(26);
  });

  it('moves a label to the next free direction and keeps the first place when nothing is free', () => {
    const vertex = { x: 400, y: 400 };
    // Blocks the preferred place (400, 374) and also the diagonal one at about (418, 382); the
    // place to the right is the first one clear.
    const above: LabelBox = { x0: 380, y0: 360, x1: 420, y1: 390 };
    expect(placeVertexLabel(vertex, 0, -1, 26, [above], 883, false)).toEqual({
      lx: 426,
      ly: 400,
      useLeader: true,
    });
    const everywhere: LabelBox = { x0: -999, y0: -999, x1: 1999, y1: 1999 };
    expect(placeVertexLabel(vertex, 0, -1, 26, [everywhere], 883, false)).toEqual({
      lx: 400,
      ly: 374,
      useLeader: true,
    });
  });

  it('links chains of close points into clusters', () => {
    // Neighbours in the chain 0, 20, 40, 60 are 20 apart, within the limit of 24, though its ends
    // are 60 apart. The indices need not be consecutive.
    const points = [0, 20, 100, 40, 200, 60].map((x) => ({ x, y: 0 }));
    expect(findDenseClusters(points, 24, 4)).toEqual([[0, 1, 3, 5]]);
    expect(findDenseClusters(points, 24, 5)).toEqual([]);
  });

  it('names a cluster by its own vertices, also across the last one', () => {
    const model = buildTestModel(10);
    const far = [
      { x: 600, y: 150 },
      { x: 700, y: 300 },
      { x: 700, y: 500 },
      { x: 500, y: 600 },
      { x: 250, y: 600 },
      { x: 150, y: 400 },
    ];
    const close = [0, 10, 20, 30].map((offset) => ({ x: 300 + offset, y: 200 }));
    // Splits the close points over the ring's end: they get indices 8, 9, 0 and 1. The name
    // therefore starts at P9 and ends at P2, while `members` is in ascending order.
    const pts = [...close.slice(2), ...far, ...close.slice(0, 2)];
    const { clusters, vertexLabels } = layoutPlanLabels(inputOf(model, pts), classicLabelLayoutParams);
    expect(clusters).toMatchObject([{ text: 'P9–P2', firstIdx: 8, lastIdx: 1, members: [0, 1, 8, 9] }]);
    expect(vertexLabels.filter(({ showLabel }) => !showLabel)).toHaveLength(4);
    expect(layoutPlanLabels(inputOf(model, pts), premiumLabelLayoutParams).clusters).toEqual([]);
  });

  it('gives a perimeter that is one dense cluster a single call-out', () => {
    const model = buildTestModel(300);
    const { clusters, vertexLabels } = layoutPlanLabels(inputOf(model, pointsOf(model)));
    expect(clusters.map(({ text }) => text)).toEqual(['P1–P300']);
    expect(vertexLabels.some(({ showLabel }) => showLabel)).toBe(false);
  });

  describe.each([
    [13, undefined],
    [38, undefined],
    [38, sigefVertexName],
    [60, undefined],
    [60, sigefVertexName],
  ])('of %d vertices', (count, nameOf) => {
    // Built once while the tests are collected, and shared by both tests below, which only read
    // it.
    const plans = [1, 2, 3, 4, 5].map((seed) => {
      const model = buildTestModel(count, { seed, nameOf });
      const pts = pointsOf(model);
      return { model, pts, layout: layoutPlanLabels(inputOf(model, pts)) };
    });

    it('shows nearly every distance that has room, none nearer to another side', () => {
      for (const { model, pts, layout } of plans) {
        const nearestSide = (x: number, y: number) => {
          const distances = pts.map((point, i) =>
            squaredDistanceToSegment(x, y, point, pts[(i + 1) % count]),
          );
          return distances.indexOf(Math.min(...distances));
        };
        // 0.6 is the scale of `pointsOf` and must change with it; 18 units, here 30 m, is the
        // shortest side that gets a label.
        const longEnough = model.segments.filter(({ distance }) => distance * 0.6 >= 18).length;
        const shown = layout.segmentLabels.filter(({ hidden }) => !hidden).length;
        expect(shown).toBeGreaterThanOrEqual(longEnough - 2);
        layout.segmentLabels.forEach((label, i) => {
          if (!label.hidden) expect(nearestSide(label.dmx, label.dmy)).toBe(i);
          if (label.showAz) expect(nearestSide(label.amx, label.amy)).toBe(i);
        });
      }
    });

    it('leads no vertex into the name of another', () => {
      for (const { model, layout } of plans) {
        // Hidden names are dropped inside the callback, because filtering beforehand would shift i
        // away from the matching segment.
        const names = layout.vertexLabels.flatMap(({ showLabel, cx, cy, lx, ly, labelFs }, i) => {
          const width = estimateVertexLabelWidth(model.segments[i].fromLabel, labelFs);
          const box = computeLabelBox(lx, ly, width / 2, 0);
          return showLabel ? [{ vertex: { x: cx, y: cy }, end: { x: lx, y: ly }, box }] : [];
        });
        expect(listMistakableNames(names)).toEqual([]);
      }
    });
  });
});
