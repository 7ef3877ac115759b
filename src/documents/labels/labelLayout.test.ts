/*
 * Checks the label layout, from the tier of one side and the place of one name up to whole plans
 * of 1000 vertices. `inputOf` joins a test model with page points, taken from `pointsOf` or drawn
 * by hand, into what `layoutPlanLabels` needs. Small plans are compared with exact places, large
 * ones with what a reader needs: enough names, distances nearest to their own side, leaders that
 * can't be mistaken.
 */
import { describe, expect, it } from 'vitest';
import { sidesOf } from '../../core/geometry/ring';
import { squaredDistanceToSegment } from '../../core/geometry/segment';
import type { MemorialModel } from '../../core/records';
import { listMistakableNames } from '../planSheets.testkit';
import type { PagePoint } from '../plans/planGeometry';
import { buildTestModel, sigefVertexName } from '../surveys.testkit';
import { placeVertexLabel } from './findNamePlace';
import { computeLabelBox, type LabelBox, type PlanLabelInput } from './labelBoxes';
import { layoutPlanLabels } from './labelLayout';
import { classifySegmentLabel } from './sideLabels';
import { estimateVertexLabelSize } from './vertexLabels';

/**
 * Segments and points are paired by index, so the model needs as many vertices as `pts`. Distances
 * come from the model even where the points are drawn by hand.
 */
function inputOf(model: MemorialModel, pts: PagePoint[], rest: Partial<PlanLabelInput> = {}): PlanLabelInput {
  const { segments } = model;
  const labels = segments.map(({ fromLabel }) => fromLabel);
  const frame = { x0: 12, y0: 68, x1: 877, y1: 706 };
  return { pts, segments, labels, sideX: 883, obstacles: [], frame, ...rest };
}

/** The model's ring at half a page unit a metre, in the middle of the sheet. */
function pointsOf({ vertices, centroid }: MemorialModel): PagePoint[] {
  // Page y grows downwards, hence the minus: a vertex 100 m north of the centroid lands at y = 385
  // - 60 = 325.
  return vertices.map(({ e, n }) => ({
    x: 440 + (e - centroid.e) * 0.6,
    y: 385 - (n - centroid.n) * 0.6,
  }));
}

describe('label layout', () => {
  // Both measures count: 50 units would do for medium, but 5 m is under the 6 m it asks for. The
  // limits 18, 46 and 82 themselves already belong to the larger tier.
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
    const pts = [
      { x: 440, y: 200 },
      { x: 640, y: 500 },
      { x: 240, y: 500 },
    ];
    // The middle is (440, 400), so the top vertex has its name straight above, at y = 200 - 26 =
    // 174.
    const { vertexLabels } = layoutPlanLabels(inputOf(buildTestModel(3), pts));
    expect(vertexLabels[0]).toMatchObject({ lx: 440, ly: 174, useLeader: false, showCode: true });
    for (const { cx, cy, lx, ly } of vertexLabels) expect(Math.hypot(lx - cx, ly - cy)).toBeCloseTo(26);
  });

  it.each([1, -1])('names the vertices of a strip on their own side of it', (hand) => {
    const ys = [150, 250, 350, 450, 550, 650];
    const side = (x: number, order: number[]) => order.map((y) => ({ x, y }));
    // Two columns 0.4 units apart, one running down and the other back up. `hand` swaps them and
    // so reverses the ring: the names must stand outside in either direction.
    const pts = [...side(400 - hand * 0.2, ys), ...side(400 + hand * 0.2, ys.toReversed())];
    const { vertexLabels } = layoutPlanLabels(inputOf(buildTestModel(12), pts));
    for (const { cx, cy, lx, showLabel } of vertexLabels) {
      expect(showLabel).toBe(true);
      // Those at the ends may stand above and below.
      if (cy > 150 && cy < 650) expect(Math.sign(lx - cx)).toBe(Math.sign(cx - 400));
    }
  });

  it('moves a label to the next free direction and keeps the first place when nothing is free', () => {
    const vertex = { x: 400, y: 400 };
    // Covers the first place, (400, 374), but ends at y = 390, so a name to the right at (426,
    // 400) is clear of it.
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

  it.each([
    [70, undefined, 70],
    [100, undefined, 100],
    [150, undefined, 130],
    [150, sigefVertexName, 70],
    [1000, undefined, 80],
  ])('names %d vertices on the drawing, or as many as have room', (count, nameOf, atLeast) => {
    const model = buildTestModel(count, { nameOf });
    const { vertexLabels } = layoutPlanLabels(inputOf(model, pointsOf(model)));
    // Joined, these read like "truefalsefalsetrue". Cut at "true", that leaves runs of "false"
    // with five letters for each unnamed vertex, so ten letters are a gap of two.
    const isNamed = vertexLabels.map(({ showLabel }) => showLabel);
    expect(isNamed.filter(Boolean).length).toBeGreaterThanOrEqual(atLeast);
    // A vertex without a name can be identified by counting from the nearest one that has a name.
    const longestGap = Math.max(
      ...isNamed
        .join('')
        .split('true')
        .map((gap) => gap.length / 5),
    );
    expect(longestGap).toBeLessThanOrEqual(count / 20);
  });

  it('names the ends of long sides beside a shore of close vertices', () => {
    const shore = Array.from({ length: 80 }, (_, i) => ({
      x: 200 + 8 * Math.sin(i),
      y: 500 - (i + 1) * 3.5,
    }));
    const corners = [
      { x: 200, y: 200 },
      { x: 600, y: 200 },
      { x: 600, y: 500 },
      { x: 200, y: 500 },
    ];
    // The corners come first so that `slice(0, 4)` picks them; the shore climbs from y = 496.5 to
    // 220, back towards the first corner.
    const pts = [...corners, ...shore];
    const { vertexLabels } = layoutPlanLabels(inputOf(buildTestModel(pts.length), pts));
    expect(vertexLabels.slice(0, 4).map(({ showLabel }) => showLabel)).toEqual([true, true, true, true]);
  });

  describe.each([
    [13, undefined],
    [38, undefined],
    [38, sigefVertexName],
    [60, undefined],
    [60, sigefVertexName],
    [150, undefined],
  ])('of %d vertices', (count, nameOf) => {
    // Laid out once, while the tests are collected, and shared by both tests below, which only
    // read them.
    const plans = [1, 2, 3, 4, 5].map((seed) => {
      const model = buildTestModel(count, { seed, nameOf });
      const pts = pointsOf(model);
      return { model, pts, layout: layoutPlanLabels(inputOf(model, pts)) };
    });

    it('shows nearly every distance that has room, none nearer to another side', () => {
      for (const { model, pts, layout } of plans) {
        const nearestSide = (x: number, y: number) => {
          const distances = sidesOf(pts).map(([from, to]) => squaredDistanceToSegment(x, y, from, to));
          return distances.indexOf(Math.min(...distances));
        };
        // At 0.6 units a metre, the 18 units that a text needs are 30 m. Up to two such sides may
        // go without their distance.
        const longEnough = model.segments.filter(({ distance }) => distance * 0.6 >= 18).length;
        const shown = layout.segmentLabels.filter(({ hidden }) => !hidden).length;
        expect(shown).toBeGreaterThanOrEqual(longEnough - 2);
        // `i` is compared with an index into the outline's sides, so hidden labels need their
        // entry too.
        layout.segmentLabels.forEach((label, i) => {
          if (!label.hidden) expect(nearestSide(label.dmx, label.dmy)).toBe(i);
          if (label.showAz) expect(nearestSide(label.amx, label.amy)).toBe(i);
        });
      }
    });

    it('leads no vertex into the name of another', () => {
      for (const { layout } of plans) {
        const names = layout.vertexLabels.flatMap(({ text, showLabel, cx, cy, lx, ly, labelFs }) => {
          const { width, height } = estimateVertexLabelSize(text, labelFs);
          // With margin 0 this is the box of the bare text, without the room kept around it.
          const box = computeLabelBox(lx, ly, width / 2, 0, height);
          return showLabel ? [{ vertex: { x: cx, y: cy }, end: { x: lx, y: ly }, box }] : [];
        });
        expect(listMistakableNames(names)).toEqual([]);
      }
    });
  });
});
