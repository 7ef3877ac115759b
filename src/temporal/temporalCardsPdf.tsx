/*
 * Draws two blocks of a PDF report with react-pdf: the card of one official check and a grid of
 * labelled facts. The status of the check selects the badge, the colour of the count and the
 * standard sentence from two tables, and figures that are absent become a dash. Neither block
 * keeps state; what they show comes from their props alone.
 */
import { Text, View } from '@react-pdf/renderer';
import {
  boldFace,
  type ChipTone,
  formatFixed,
  pulsePalette,
  pulseStyles,
  sized,
  ToneChip,
} from '../print/pulseKit';
import { breakLongWords } from './breakLongWords';
import { Divider, ReportCard } from './reportBlocksPdf';
import {
  formatAreaOrDash,
  formatReportDate,
  type OfficialCheck,
  type OfficialStatus,
} from './temporalReportFacts';

const c = pulsePalette;
const smallLabel = { ...boldFace, ...sized(6.2, 1.2), letterSpacing: 0.7, color: c.muted } as const;

/** So many lines, then "…". */
const lines = (maxLines: number) => ({ maxLines, textOverflow: 'ellipsis' }) as const;

/**
 * The Record type makes a new status fail to compile until it has a badge. `tone` styles the chip,
 * `color` the number of records.
 */
const badges: Record<OfficialStatus, { label: string; tone: ChipTone; color: string }> = {
  intersection: { label: 'COINCIDE COM O LEVANTAMENTO', tone: 'warn', color: c.warn },
  no_intersection: { label: 'SEM COINCIDÊNCIA COM O LEVANTAMENTO', tone: 'ok', color: c.ok },
  unavailable: { label: 'CONSULTA INDISPONÍVEL', tone: 'neutro', color: c.muted },
  not_consulted: { label: 'NÃO CONSULTADO', tone: 'neutro', color: c.muted },
};

/**
 * Shared by the two statuses without a result, and the last resort for a status that the table
 * does not know.
 */
const nothingUsable = 'Não há resultado oficial utilizável anexado a esta emissão.';
const statusTexts: Record<OfficialStatus, string> = {
  intersection:
    'Há coincidência espacial entre a base oficial e a geometria manual; ela não comprova identidade temporal, causal ou jurídica.',
  no_intersection:
    'Nenhuma coincidência espacial foi encontrada entre esta base oficial e a geometria manual. Isso não equivale a certidão negativa.',
  unavailable: nothingUsable,
  not_consulted: nothingUsable,
};

/**
 * Only `name` must hold something: a check that is undefined is drawn as not consulted.
 */
interface OfficialCheckCardProps {
  name: string;
  check: OfficialCheck | undefined;
  /**
   * Left out when empty, cut after two lines otherwise.
   */
  detail?: string;
}

export function OfficialCheckCard({
  name,
  check = { status: 'not_consulted' },
  detail,
}: OfficialCheckCardProps) {
  // The fallback matters at run time only, for a status outside the union: it gets the badge of a
  // check that was not made instead of breaking the page.
  const { label, tone, color } = badges[check.status] ?? badges.not_consulted;
  // `??` passes over null and undefined but keeps 0, so an official area of 0 is not replaced by
  // areaHa. Four entries fill the row at 25% each; a fifth would need another width.
  const areas = [
    ['OFICIAL NO IMÓVEL', check.officialAreaInPropertyHa ?? check.areaHa],
    ['OFICIAL × MANUAL', check.manualOverlapAreaHa],
    ['SÓ MANUAL', check.manualOnlyAreaHa],
    ['SÓ OFICIAL', check.officialOnlyAreaHa],
  ] as const;
  // A source of blanks becomes "", which is falsy, so no separator is left hanging after the date.
  const source = check.source?.trim();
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
        <Text style={{ fontWeight: 700, color }}>{check.count === undefined ? '—' : check.count}</Text>
      </Text>
      <Divider />
      <View style={pulseStyles.row}>
        {areas.map(([title, areaHa]) => (
          <View key={title} style={{ width: '25%' }}>
            <Text style={{ ...smallLabel, marginBottom: 3 }}>{title}</Text>
            <Text style={{ ...boldFace, ...sized(10), color: c.ink }}>
              {formatAreaOrDash(areaHa) === '—' ? '—' : `${formatFixed(areaHa!)} ha`}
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
  // The label is also the React key, so labels must differ within one grid. A cell does not split
  // across pages. The size and weight given to breakLongWords repeat those of the Text around it
  // and have to change with them.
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
