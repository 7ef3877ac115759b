/*
 * Shows how many fire spots were found near the farm, as a half-circle gauge with a chip below it.
 * Both get the same count and the same end of an older answer's period, so they can't disagree on
 * whether a zero is good news. Colour carries that: a zero is green only in a fresh answer.
 */
import { Path, Svg, View } from '@react-pdf/renderer';
import { arcPath } from '../../../core/geometry/segment';
import { pulsePalette as palette, ToneChip } from '../../../print/pulseKit';
import { fireReachKm } from '../../sources/fireSpots';
import { endOfOldFirePeriod } from '../oldAnswers';
import { type CardProps, ChartFigure, DossierCard, SourceFootnote, sideCardWidth } from './dossierCardPdf';

export function FireCard({ block, missing }: CardProps<'queimadas'>) {
  return (
    <DossierCard
      icon="fogo"
      title="QUEIMADAS"
      style={{ width: sideCardWidth }}
      block={block}
      missing={missing}
    >
      {({ data: { focosProximos }, fetchedAt }) => {
        const fires = { count: focosProximos.length, oldEnd: endOfOldFirePeriod(fetchedAt) };
        return (
          <>
            <FireFociGauge {...fires} />
            <View style={{ alignItems: 'center', marginTop: 6 }}>
              <View>
                <FireChip {...fires} />
              </View>
            </View>
            <SourceFootnote text="INPE · satélite de referência · 48h." fetchedAt={fetchedAt} />
          </>
        );
      }}
    </DossierCard>
  );
}

interface Fires {
  count: number;
  /** When the 48 hours of an older answer ended: only a fresh one gives the all-clear. */
  oldEnd?: string;
}

/**
 * The count is asked first: spots that were found stay a warning however old the answer is. Age
 * matters only to a zero.
 */
function FireChip({ count, oldEnd }: Fires) {
  if (count > 0) return <ToneChip tone="danger" label={`${count} FOCO(S) EM ~${fireReachKm} KM`} />;
  return oldEnd ? (
    <ToneChip tone="neutro" label={`SEM FOCOS ATÉ ${oldEnd}`} />
  ) : (
    <ToneChip tone="ok" label="SEM FOCOS EM 48 H" />
  );
}

/**
 * The stroke of 9 reaches 4.5 beyond the radius, so the arc spans 7.5 to 88.5 of the 96 across,
 * and its round ends reach down to 52.5 of the 58.
 */
const gauge = { width: 96, height: 58, middle: 48, radius: 36 };
/** Degrees from straight up, clockwise: the upper half of a circle. */
const [gaugeStart, gaugeEnd] = [-90, 90];
const fullGauge = 10;
const fewFires = 3;
const amber = '#D97706';

export function FireFociGauge(fires: Fires) {
  const { count } = fires;
  const color = pickFireColor(fires);
  // A zero colours the whole arc, since a share of 0 would leave nothing to show. Otherwise 3
  // spots give 0.3 and end the arc at -36 degrees, while 10 or more fill it.
  const share = count === 0 ? 1 : Math.min(count, fullGauge) / fullGauge;
  const { width, height, middle, radius } = gauge;
  const drawTo = (end: number) => arcPath(middle, middle, radius, gaugeStart, end);
  const stroke = { fill: 'none', strokeWidth: 9, strokeLinecap: 'round' } as const;
  return (
    <View style={{ alignItems: 'center' }}>
      <View style={{ width, height }}>
        <Svg viewBox={`0 0 ${width} ${height}`} style={{ width, height }}>
          <Path d={drawTo(gaugeEnd)} stroke={palette.hairline} {...stroke} />
          <Path d={drawTo(gaugeStart + (gaugeEnd - gaugeStart) * share)} stroke={color} {...stroke} />
        </Svg>
        <ChartFigure
          value={String(count)}
          size={16}
          color={count === 0 ? palette.ink : color}
          caption="FOCOS 48H"
          top={22}
        />
      </View>
    </View>
  );
}

/**
 * Three spots are still amber, four are red. The chip makes no such step and shows danger from the
 * first one.
 */
function pickFireColor({ count, oldEnd }: Fires): string {
  if (count === 0) return oldEnd ? palette.faint : palette.ok;
  return count <= fewFires ? amber : palette.danger;
}
