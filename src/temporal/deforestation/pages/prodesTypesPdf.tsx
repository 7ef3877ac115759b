/*
 * Draws the chapter on types of change: bars for the types and, from two classes up, a ring with
 * its legend. ClassDonut gives the largest classes a colour each, and the ring, the figure in its
 * middle and the legend all use those same slices. drawArcs turns their hectares into degrees and
 * leaves the path itself to arcPath.
 */
import { Path, Svg, Text, View } from '@react-pdf/renderer';
import { arcPath } from '../../../core/geometry/segment';
import { cutToWidth } from '../../../print/measureText';
import { boldFace, formatFixed, pulsePalette, pulseStyles, sized } from '../../../print/pulseKit';
import type { ClassAreaRow } from '../../reportParts/areaRows';
import { AnalysisTypeBars } from '../../reportParts/charts/typeBarsPdf';
import {
  Divider,
  EmptyFigure,
  Overline,
  overlay,
  ReportCard,
  reportCardWidth,
  SectionHeader,
  Swatch,
} from '../../reportParts/reportBlocksPdf';
import { note, type SectionProps } from './prodesPartsPdf';

const c = pulsePalette;

/**
 * Its length is also the most slices that the ring can have.
 */
export const donutPalette = ['#DC2626', '#EA580C', '#CA8A04', '#65A30D', '#0891B2', '#7C3AED'] as const;

/** The chapter on what kinds of change there are. */
export function TypeSection({ num, report: { analysis } }: SectionProps) {
  return (
    <View wrap={false} style={{ marginTop: 16 }}>
      <SectionHeader num={num} title="O que incide no imóvel, por tipo" />
      <ReportCard>
        <AnalysisTypeBars analysis={analysis} width={reportCardWidth} />
        {(analysis.queimadaHa > 0 || analysis.reservatorioHa > 0) && (
          <Text style={{ ...note(7.2, c.warn), marginTop: 6 }}>
            Reservatório e cicatriz de queimada NÃO entram no total de desmatamento nem no dimensionamento do
            PRAD — são exibidos à parte para não inflar o passivo.
          </Text>
        )}
        {analysis.classes.length > 1 && (
          <View>
            <Divider />
            <Overline below={8}>COMPOSIÇÃO DA SUPRESSÃO POR CLASSE PRODES</Overline>
            <ClassDonut analysis={analysis} size={96} />
          </View>
        )}
      </ReportCard>
    </View>
  );
}

/** What the legend has for a name, beside its mark and its percentage. */
const nameWidth = 300;

interface Slice extends ClassAreaRow {
  color: string;
}

interface ClassDonutProps {
  /** The largest class first. */
  analysis: { classes: readonly ClassAreaRow[] };
  size: number;
}

/** A ring chart of the largest classes, as many as it has colours. */
export function ClassDonut({ analysis, size }: ClassDonutProps) {
  // Goes through the colours, not the classes, which caps the ring at six slices. With two classes
  // the other four colours find no row and are dropped. Since rows are taken by position, an
  // unsorted list would lose large classes instead of small ones.
  const slices = donutPalette.flatMap((color, i): Slice[] => {
    const row = analysis.classes[i];
    return row ? [{ ...row, color }] : [];
  });
  // Sums the slices that are drawn, so the ring closes even when a seventh class is left out. The
  // percentages in the legend come with the rows and are not worked out from this sum.
  const totalHa = sumHectares(slices);
  // Also keeps drawArcs from dividing by zero.
  if (totalHa <= 0) {
    return (
      <EmptyFigure size={8.5} room={16}>
        Sem classe registrada.
      </EmptyFigure>
    );
  }
  return (
    <View wrap={false} style={{ ...pulseStyles.row, alignItems: 'center', gap: 14 }}>
      <View style={{ width: size, height: size, alignItems: 'center', justifyContent: 'center' }}>
        <Svg viewBox={`0 0 ${size} ${size}`} style={{ ...overlay, width: size, height: size }}>
          {drawArcs(slices, size).map(({ path, color }) => (
            <Path key={path} d={path} fill="none" stroke={color} strokeWidth={ringWidth} />
          ))}
        </Svg>
        <Text style={{ ...boldFace, ...sized(12, 1.1), color: c.ink }}>{formatFixed(totalHa, 0)}</Text>
        <Text style={{ ...sized(6, 1.1), color: c.muted }}>ha</Text>
      </View>
      <View style={{ flex: 1, gap: 4.5 }}>
        {slices.map(({ className, pctOfDeforested, color }) => (
          <View key={className} style={pulseStyles.rowBetween}>
            <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 5 }}>
              <Swatch color={color} size={7} />
              <Text style={{ ...sized(8) }}>{cutToWidth(className, nameWidth, { size: 8 })}</Text>
            </View>
            <Text
              style={{ ...boldFace, ...sized(8), color: c.ink }}
            >{`${formatFixed(pctOfDeforested, 1)}%`}</Text>
          </View>
        ))}
      </View>
    </View>
  );
}

const sumHectares = (slices: readonly Slice[]) => slices.reduce((sum, { areaHa }) => sum + areaHa, 0);

/**
 * The stroke lies half on either side of its radius, so half of this must stay below ringMargin or
 * the edge would cut the ring. Here 6.5 of the 8 are used; at size 96 the radius is 40 and the
 * ring runs from 33.5 to 46.5.
 */
const ringWidth = 13;
/** From the figure's edge to the middle of the ring. */
const ringMargin = 8;
/** The gap at either end of an arc, and the least that is drawn of one. */
const gapDeg = 1.5;
/**
 * Counted from where the slice begins, before the gap is taken off. It must stay above gapDeg, or
 * the arc of a tiny slice would end before it starts; with 2 and 1.5 half a degree is left to see.
 */
const shortestArcDeg = 2;

/** The slices as arcs, each beginning where the one before it ends. */
function drawArcs(slices: readonly Slice[], size: number): { path: string; color: string }[] {
  const totalHa = sumHectares(slices);
  // Slices of 3 ha and 1 ha sweep 270 and 90 degrees. With the gaps, their arcs run from 1.5 to
  // 268.5 and from 271.5 to 358.5.
  const sweeps = slices.map(({ areaHa }) => (areaHa / totalHa) * 360);
  const middle = size / 2;
  return slices.map(({ color }, i) => {
    const from = sweeps.slice(0, i).reduce((sum, sweep) => sum + sweep, 0);
    const to = from + Math.max(sweeps[i]! - gapDeg, shortestArcDeg);
    return { path: arcPath(middle, middle, middle - ringMargin, from + gapDeg, to), color };
  });
}
