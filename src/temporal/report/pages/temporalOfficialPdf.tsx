/*
 * Sets the review beside three official sources, one card each, and closes with the limits of the
 * comparison. A check passes through two lookups: wordsFor gives the label, tone and text for its
 * status, and chooseBadge then tones down a green badge that the result doesn't fully support. A
 * source that wasn't asked and one that didn't answer have different labels, but both show missing
 * marks in place of figures. Keeping "no answer" apart from "nothing found" is the rule behind
 * most of the conditions here.
 */
import { Text, View } from '@react-pdf/renderer';
import { formatReportHa } from '../../../core/format/formatHectares';
import { missingMark } from '../../../core/format/formatText';
import { boldFace, type ChipTone, pulsePalette, pulseStyles, sized, ToneChip } from '../../../print/pulseKit';
import { Divider, Overline, ReportCard } from '../../reportParts/reportBlocksPdf';
import { formatReportDate } from '../../reportParts/reportDate';
import type { ComparedSource, OfficialCheck } from '../../review/areas/officialCrosscheck';
import { reportLimits } from '../reviewFindings';
import { Note, Paragraph, type SectionProps } from './temporalPartsPdf';

const c = pulsePalette;

/** The chapter that compares the review with official sources. */
export function OfficialSection({ report: { input } }: SectionProps) {
  // Without any cross-check the three sources are undefined, and their cards say that they weren't
  // consulted.
  const { prodes, deter, ibama, note } = input.officialCrosscheck ?? {};
  // One source that was asked and isn't 'unavailable' is enough, even if its answer was partial.
  // This selects the last sentence of the blue card, which otherwise states that nothing is
  // claimed about the sources.
  const hasAnswer = [prodes, deter, ibama].some((check) => check && check.status !== 'unavailable');
  // Returns undefined for a missing or empty list, so the card leaves the line out instead of
  // printing a label with nothing after it. The years 2019 and 2021 give the label followed by ":
  // 2019, 2021".
  const list = (label: string, values: readonly (string | number)[] = []) =>
    values.length > 0 ? `${label}: ${values.join(', ')}` : undefined;
  return (
    <>
      <OfficialCheckCard
        name="PRODES / INPE"
        check={prodes}
        detail={list('Anos com incidência oficial informada no imóvel', prodes?.years)}
      />
      <OfficialCheckCard
        name="DETER / INPE"
        check={deter}
        detail={list('Categorias informadas', deter?.categories)}
      />
      <OfficialCheckCard name="Áreas Embargadas / IBAMA" check={ibama} />
      <ReportCard
        isWhole
        style={{ backgroundColor: c.infoBg, borderColor: c.infoBorder, paddingVertical: 12 }}
      >
        <Text style={{ ...boldFace, ...sized(8.4), color: c.info, marginBottom: 4 }}>
          INTERPRETAÇÃO MANUAL NÃO É DADO OFICIAL
        </Text>
        <Paragraph small>
          Os polígonos deste levantamento foram informados pelo usuário. PRODES, DETER e IBAMA possuem
          objetos, escalas, datas e metodologias próprias. Coincidências são apresentadas separadamente e não
          transformam a interpretação manual em registro oficial, nem devem ser somadas entre si como se
          fossem uma única base.
        </Paragraph>
        {note && <Paragraph small>{note}</Paragraph>}
        <Paragraph small>
          {hasAnswer
            ? 'Na área oficial, trechos sobrepostos de uma mesma base contam uma única vez.'
            : 'Nenhuma destas fontes respondeu nesta emissão: nada se afirma sobre elas.'}
        </Paragraph>
      </ReportCard>
      <LimitsCard />
    </>
  );
}

/**
 * The texts are their own keys and so must differ. They are numbered from 1 by their position,
 * which means that reordering reportLimits renumbers them.
 */
const LimitsCard = () => (
  <ReportCard isWhole style={{ marginTop: 8, paddingVertical: 12 }}>
    <Overline below={6}>LIMITAÇÕES ESSENCIAIS</Overline>
    {reportLimits.map((text, index) => (
      <View key={text} style={{ ...pulseStyles.row, marginBottom: 2 }}>
        <Text style={{ ...boldFace, ...sized(7.6, 1.4), color: c.brand, width: 14 }}>{`${index + 1}.`}</Text>
        <Text style={{ ...sized(7.6, 1.4), flex: 1 }}>{text}</Text>
      </View>
    ))}
    <Note>
      O enquadramento técnico e jurídico definitivo depende dos fatos, documentos, método, validação de campo
      e normas aplicáveis. Este capítulo apenas documenta o resultado das consultas fornecidas à emissão.
    </Note>
  </ReportCard>
);

interface StatusBadge {
  label: string;
  tone: ChipTone;
  color: string;
}

interface StatusWords extends StatusBadge {
  /** Printed where the check has no note of its own. */
  text: string;
}

/**
 * Shared by 'unavailable' and 'not_consulted': the labels differ, but neither has a result to
 * describe.
 */
const nothingUsable = 'Não há resultado oficial utilizável anexado a esta emissão.';

/**
 * The Record type demands an entry for each status of a check, so a new status fails to compile
 * until it has its words. The key 'not_consulted' is added for a source with no check at all.
 */
const statuses: Record<OfficialCheck['status'] | 'not_consulted', StatusWords> = {
  intersection: {
    label: 'COINCIDE COM O LEVANTAMENTO',
    tone: 'warn',
    color: c.warn,
    text: 'Há coincidência espacial entre a base oficial e a geometria manual; ela não comprova identidade temporal, causal ou jurídica.',
  },
  no_intersection: {
    label: 'SEM COINCIDÊNCIA COM O LEVANTAMENTO',
    tone: 'ok',
    color: c.ok,
    text: 'Nenhuma coincidência espacial foi encontrada entre esta base oficial e a geometria manual. Isso não equivale a certidão negativa.',
  },
  unavailable: { label: 'CONSULTA INDISPONÍVEL', tone: 'neutro', color: c.muted, text: nothingUsable },
  not_consulted: { label: 'NÃO CONSULTADO', tone: 'neutro', color: c.muted, text: nothingUsable },
};

/**
 * A missing check has no status and gets the words of 'not_consulted', so callers needn't handle
 * undefined themselves.
 */
const wordsFor = (check: OfficialCheck | undefined) => statuses[check?.status ?? 'not_consulted'];

interface OfficialCheckCardProps {
  name: string;
  /** Undefined for a source that wasn't asked. */
  check: OfficialCheck | undefined;
  detail?: string;
}

/** The style of a text that ends in "…" after this many lines. */
const lines = (maxLines: number) => ({ maxLines, textOverflow: 'ellipsis' }) as const;

/**
 * Header, count, areas and note of one source. The texts that can be long are cut after two or
 * three lines, which limits how tall a card can grow.
 */
export function OfficialCheckCard({ name, check, detail }: OfficialCheckCardProps) {
  const { label, tone, color } = chooseBadge(check);
  // Chosen by the status itself, not by the badge, and printed when the check brings no note of
  // its own.
  const { text } = wordsFor(check);
  // An unavailable check is treated as if it had no figures, so count and areas show the missing
  // mark and can't be read as a finding of zero. The header still uses the check itself and keeps
  // the date and source of the attempt.
  const compared = check?.status === 'unavailable' ? undefined : check;
  // The count falls back with ??, so a real 0 is printed as 0 and the missing mark is left for an
  // unknown count. The count has the colour of the badge, so the two agree.
  return (
    <ReportCard isWhole style={{ marginBottom: 8, paddingVertical: 12 }}>
      <View style={{ ...pulseStyles.rowBetween, alignItems: 'flex-start' }}>
        <View style={{ width: 280 }}>
          <Text style={{ ...boldFace, ...sized(12), color: c.ink }}>{name}</Text>
          <Text style={{ ...sized(7.2), color: c.faint, marginTop: 2, ...lines(2) }}>
            {`Consulta: ${formatReportDate(check?.consultedAt)}${check ? ` · ${check.source}` : ''}`}
          </Text>
        </View>
        <ToneChip tone={tone} label={label} />
      </View>
      <Text style={{ ...sized(8.4), marginTop: 8 }}>
        Registros oficiais no imóvel:{' '}
        <Text style={{ ...boldFace, color }}>{compared?.count ?? missingMark}</Text>
      </Text>
      <Divider />
      <ComparedAreas compared={compared} />
      {detail && <Text style={{ ...sized(7.6), color: c.muted, marginTop: 7, ...lines(2) }}>{detail}</Text>}
      <Text style={{ ...sized(8, 1.45), marginTop: 7, ...lines(3) }}>{check?.note ?? text}</Text>
    </ReportCard>
  );
}

/** Green is only for a source that was read completely and has nothing at all on the property. */
function chooseBadge(check: OfficialCheck | undefined): StatusBadge {
  const badge = wordsFor(check);
  // Other statuses, and a source that wasn't asked, keep their badge as it is; 'no_intersection'
  // is the one that would be green.
  if (check?.status !== 'no_intersection') return badge;
  // The const assertion keeps 'neutro' as a literal type, which ChipTone needs.
  const grey = { tone: 'neutro', color: c.muted } as const;
  // Tested before the count, because an incomplete reading that found 0 records doesn't show that
  // there are none.
  if (check.isPartial) return { label: 'CONSULTA PARCIAL', ...grey };
  // Records on the property that don't meet the polygons keep the label but turn grey, as the
  // later spread overrides tone and colour. With a complete reading, 3 records give grey and 0
  // records give green.
  return check.count > 0 ? { ...badge, ...grey } : badge;
}

function ComparedAreas({ compared }: { compared: ComparedSource | undefined }) {
  // The const assertion keeps each entry a pair of title and area, so it can be taken apart below
  // with the right types. A missing comparison makes all four areas undefined.
  const areas = [
    ['OFICIAL NO IMÓVEL', compared?.officialAreaInPropertyHa],
    ['OFICIAL × MANUAL', compared?.manualOverlapAreaHa],
    ['SÓ MANUAL', compared?.manualOnlyAreaHa],
    ['SÓ OFICIAL', compared?.officialOnlyAreaHa],
  ] as const;
  // Four columns of 25% fill the row, so another area would need new widths. Only undefined gives
  // the missing mark; an area of 0 is printed as a measured value in hectares.
  return (
    <View style={pulseStyles.row}>
      {areas.map(([title, areaHa]) => (
        <View key={title} style={{ width: '25%' }}>
          <Text
            style={{ ...boldFace, ...sized(6.2, 1.2), letterSpacing: 0.7, color: c.muted, marginBottom: 3 }}
          >
            {title}
          </Text>
          <Text style={{ ...boldFace, ...sized(10), color: c.ink }}>
            {areaHa === undefined ? missingMark : `${formatReportHa(areaHa)} ha`}
          </Text>
        </View>
      ))}
    </View>
  );
}
