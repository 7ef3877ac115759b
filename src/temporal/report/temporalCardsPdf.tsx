/*
 * Supplies the parts that report chapters are put together from: a card for one official source, a
 * two-column grid of facts, paragraph and note texts, and a row of four area figures. The official
 * card turns a check's status, count and partial flag into a badge, a colour for the count and a
 * closing text, while the other parts lay out what they are handed. Areas arrive as numbers and
 * become text only here, at the moment of drawing. Nothing is kept between calls, so the same
 * facts can be drawn by several chapters.
 */
import { Text, View } from '@react-pdf/renderer';
import type { ReactNode } from 'react';
import { formatAreaOrDash, missingMark } from '../../core/format';
import { boldFace, type ChipTone, pulsePalette, pulseStyles, sized, ToneChip } from '../../print/pulseKit';
import { breakLongWords } from '../reportParts/breakLongWords';
import { Divider, KeyFigure, ReportCard } from '../reportParts/reportBlocksPdf';
import { formatReportDate } from '../reportParts/reportDate';
import type { OfficialCheck, OfficialStatus } from '../review/officialCrosscheck';
import type { TemporalReportFacts } from './temporalReportFacts';

const c = pulsePalette;
const smallLabel = { ...boldFace, ...sized(6.2, 1.2), letterSpacing: 0.7, color: c.muted } as const;

/** The style of a text that ends in "…" after this many lines. */
const lines = (maxLines: number) => ({ maxLines, textOverflow: 'ellipsis' }) as const;

/**
 * Label and tone go to the chip, while color paints only the count of records further down the
 * card. Since this is a Record over OfficialStatus, a status added to that type does not compile
 * until it has a badge here.
 */
const badges: Record<OfficialStatus, { label: string; tone: ChipTone; color: string }> = {
  intersection: { label: 'COINCIDE COM O LEVANTAMENTO', tone: 'warn', color: c.warn },
  no_intersection: { label: 'SEM COINCIDÊNCIA COM O LEVANTAMENTO', tone: 'ok', color: c.ok },
  unavailable: { label: 'CONSULTA INDISPONÍVEL', tone: 'neutro', color: c.muted },
  not_consulted: { label: 'NÃO CONSULTADO', tone: 'neutro', color: c.muted },
};

/** For a source that was read only in part and had nothing there: the rest of it may have something. */
const partialBadge: (typeof badges)[OfficialStatus] = {
  label: 'CONSULTA PARCIAL',
  tone: 'neutro',
  color: c.muted,
};

const nothingUsable = 'Não há resultado oficial utilizável anexado a esta emissão.';
/**
 * Printed only when a check brings no note of its own, so each text has to make sense alone under
 * its badge.
 */
const statusTexts: Record<OfficialStatus, string> = {
  intersection:
    'Há coincidência espacial entre a base oficial e a geometria manual; ela não comprova identidade temporal, causal ou jurídica.',
  no_intersection:
    'Nenhuma coincidência espacial foi encontrada entre esta base oficial e a geometria manual. Isso não equivale a certidão negativa.',
  unavailable: nothingUsable,
  not_consulted: nothingUsable,
};

/**
 * Leaves missingMark without a unit, so an unknown area does not read as a quantity in hectares.
 */
const addUnit = (area: string) => (area === missingMark ? area : `${area} ha`);

interface OfficialCheckCardProps {
  name: string;
  /**
   * Undefined is accepted and drawn as a check with the status not_consulted, so a source that was
   * left out still gets its card.
   */
  check: OfficialCheck | undefined;
  detail?: string;
}

export function OfficialCheckCard({
  name,
  check = { status: 'not_consulted' },
  detail,
}: OfficialCheckCardProps) {
  // Only an empty result is put in doubt by a partial reading: an intersection that was found
  // holds, whatever the unread rest contains.
  const isUncertain = check.isPartial && check.status === 'no_intersection';
  // The fallback covers a status that is not in the table at run time, for example in stored data;
  // the types alone would not let it happen.
  const badge = isUncertain ? partialBadge : (badges[check.status] ?? badges.not_consulted);
  // The label is taken before the tone can be replaced below. With no_intersection, a count of 3
  // and a complete reading, the chip still says SEM COINCIDÊNCIA COM O LEVANTAMENTO, but in the
  // neutral tone, and the 3 is muted instead of green.
  const { label } = badge;
  // Official records on the property are never shown in green, even if none of them touches the review's polygons.
  const hasOtherRecords = check.status === 'no_intersection' && (check.count ?? 0) > 0;
  const { tone, color } = hasOtherRecords ? partialBadge : badge;
  // The first area prefers officialAreaInPropertyHa and falls back to areaHa only on null or
  // undefined, so a measured 0 is kept. The titles serve as React keys and must stay distinct; the
  // four columns take 25% of the width each.
  const areas = [
    ['OFICIAL NO IMÓVEL', check.officialAreaInPropertyHa ?? check.areaHa],
    ['OFICIAL × MANUAL', check.manualOverlapAreaHa],
    ['SÓ MANUAL', check.manualOnlyAreaHa],
    ['SÓ OFICIAL', check.officialOnlyAreaHa],
  ] as const;
  // A blank source becomes an empty string, which also drops the separating dot after the date.
  const source = check.source?.trim();
  // The count uses ?? so that zero records print as 0 and only a missing count prints missingMark.
  // The note uses || after trimming, because a note of spaces must give way to the status text.
  return (
    <ReportCard isWhole style={{ marginBottom: 8, paddingVertical: 12 }}>
      <View style={{ ...pulseStyles.rowBetween, alignItems: 'flex-start' }}>
        <View style={{ width: 280 }}>
          <Text style={{ ...boldFace, ...sized(12), color: c.ink }}>{name}</Text>
          <Text style={{ ...sized(7.2), color: c.faint, marginTop: 2, ...lines(2) }}>
            {`Consulta: ${formatReportDate(check.consultedAt)}${source ? ` · ${source}` : ''}`}
          </Text>
        </View>
        <ToneChip tone={tone} label={label} />
      </View>
      <Text style={{ ...sized(8.4), marginTop: 8 }}>
        Registros oficiais no imóvel:{' '}
        <Text style={{ fontWeight: 700, color }}>{check.count ?? missingMark}</Text>
      </Text>
      <Divider />
      <View style={pulseStyles.row}>
        {areas.map(([title, areaHa]) => (
          <View key={title} style={{ width: '25%' }}>
            <Text style={{ ...smallLabel, marginBottom: 3 }}>{title}</Text>
            <Text style={{ ...boldFace, ...sized(10), color: c.ink }}>
              {addUnit(formatAreaOrDash(areaHa))}
            </Text>
          </View>
        ))}
      </View>
      {detail && <Text style={{ ...sized(7.6), color: c.muted, marginTop: 7, ...lines(2) }}>{detail}</Text>}
      <Text style={{ ...sized(8, 1.45), marginTop: 7, ...lines(3) }}>
        {check.note?.trim() || (statusTexts[check.status] ?? nothingUsable)}
      </Text>
    </ReportCard>
  );
}

/** A label over its value, two in a row. */
export function FactGrid({ facts }: { facts: readonly (readonly [label: string, value: string])[] }) {
  // Labels are the keys, so they may not repeat within one grid. The width, size and weight given
  // to breakLongWords describe the value's own text style; when that style or the column changes,
  // they have to change with it or words are broken at the wrong place.
  return (
    <View style={{ ...pulseStyles.row, flexWrap: 'wrap' }}>
      {facts.map(([label, value]) => (
        <View key={label} wrap={false} style={{ width: '50%', paddingRight: 10, marginBottom: 6 }}>
          <Text style={{ ...sized(7), color: c.faint }}>{label}</Text>
          <Text style={{ ...boldFace, ...sized(8.2), color: c.ink }}>
            {breakLongWords(value, 232, { size: 8.2, bold: true })}
          </Text>
        </View>
      ))}
    </View>
  );
}

export interface SectionProps {
  report: TemporalReportFacts;
}

export function Paragraph({
  children,
  color,
  small,
}: {
  children: ReactNode;
  color?: string;
  small?: boolean;
}) {
  return (
    <Text style={{ ...sized(small ? 7.6 : 8.4, 1.45), color: color ?? c.body, marginBottom: 3 }}>
      {children}
    </Text>
  );
}

export const Note = ({ children }: { children: string }) => (
  <Text style={{ ...sized(7.4, 1.4), color: c.faint, marginTop: 7 }}>{children}</Text>
);

/**
 * The finite test is needed for Infinity, which would pass the comparison alone; NaN fails both.
 */
export const isPositive = (value: number) => Number.isFinite(value) && value > 0;

/** The four areas of the review; `hasFeet` adds an explanation under each. */
export function AreaFigures({ report, hasFeet }: SectionProps & { hasFeet?: boolean }) {
  const { grossHa, uniqueHa, newHa, recurrentHa } = report.reportMetrics;
  // Gives undefined instead of the text when hasFeet is off, so one set of figures serves both the
  // explained and the compact row.
  const foot = (text: string) => (hasFeet ? text : undefined);
  return (
    <View wrap={false} style={{ ...pulseStyles.row, gap: 8 }}>
      <KeyFigure
        label="ÁREA BRUTA"
        value={formatAreaOrDash(grossHa)}
        unit="ha"
        foot={foot('soma de todas as observações')}
        color={grossHa > 0 ? c.warn : c.ok}
      />
      <KeyFigure
        label="ÁREA FÍSICA ÚNICA"
        value={formatAreaOrDash(uniqueHa)}
        unit="ha"
        foot={foot('união espacial sem dupla contagem')}
      />
      <KeyFigure
        label="ÁREA NOVA"
        value={formatAreaOrDash(newHa)}
        unit="ha"
        foot={foot('primeira observação na série')}
      />
      <KeyFigure
        label="RECORRÊNCIA ACUMULADA"
        value={formatAreaOrDash(recurrentHa)}
        unit="ha"
        foot={foot('soma anual das parcelas revisitadas')}
        color={isPositive(recurrentHa) ? c.warn : c.ink}
      />
    </View>
  );
}
