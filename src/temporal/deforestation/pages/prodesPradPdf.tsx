/*
 * Closes the report with the material for a recovery plan, a block for signatures and the card of
 * sources. PradSection branches on whether there is an area to recover: if so, PradFigures prints
 * the estimate and the usual contents of a plan; if not, a sentence says what was not found and
 * how far that can be relied on. The undated note, the signatures and the sources stand outside
 * this branch, so they do not depend on its outcome.
 */
import { Text, View } from '@react-pdf/renderer';
import { formatReportHa } from '../../../core/format/formatHectares';
import { boldFace, formatFixed, pulsePalette, pulseStyles, sized, ToneChip } from '../../../print/pulseKit';
import { Divider, Overline, ReportCard, SectionHeader } from '../../reportParts/reportBlocksPdf';
import type { ProdesReportDocument } from '../describeProdesReport';
import { hasUndated, judgeLiability, measureAlertedClearing } from '../prodesVerdict';
import {
  heading,
  paragraph,
  type ReportProps,
  type SectionProps,
  TintedBox,
  UndatedNote,
} from './prodesPartsPdf';
import { SourcesCard } from './prodesSourcesPdf';

const c = pulsePalette;

/**
 * Printed in two columns, numbered by position: five items fill the rows 1–2, 3–4 and 5. The text
 * is also the React key, so no two items may be the same.
 */
const planItems = [
  'Identificação do imóvel e do responsável técnico, com ART',
  'Diagnóstico da área degradada e delimitação georreferenciada',
  'Método de recuperação e espécies, quando houver plantio',
  'Cronograma de execução, manutenção e monitoramento',
  'Indicadores de acompanhamento e comprovação de resultados',
];

/** The last chapter: what a recovery plan would take, who signs, and which sources were asked. */
export function PradSection({ num, report }: SectionProps) {
  // The area, the seedlings and the years come ready in prad; this chapter chooses between texts
  // and formats the figures.
  const { prad, analysis } = report;
  // One test sets both the chip and the body of the card, so they cannot disagree. Without an
  // area, judgeLiability supplies the chip's tone and label, since undated clearings or alerts may
  // still call for caution.
  const isNeeded = prad.areaToRecoverHa > 0;
  return (
    <>
      <SectionHeader
        num={num}
        title="Subsídios para o PRAD"
        chip={
          isNeeded ? (
            <ToneChip tone="warn" label="DIMENSIONAMENTO PRELIMINAR" />
          ) : (
            <ToneChip {...judgeLiability(report)} />
          )
        }
      />
      <ReportCard>
        {isNeeded ? (
          <PradFigures report={report} />
        ) : (
          <Text style={paragraph}>
            {describeNoneAfterDate(report)} {otherGrounds}
          </Text>
        )}
        <UndatedNote analysis={analysis}>não foram dimensionados e precisam ser verificados</UndatedNote>
      </ReportCard>
      <SignaturesCard report={report} />
      <SourcesCard report={report} />
    </>
  );
}

/**
 * Fixed places for signing by hand. The card is kept whole, so that a line is not separated from
 * the name below it.
 */
function SignaturesCard({ report: { issuedOn } }: ReportProps) {
  // Pairs of a name and a smaller line under it. The date of issue is printed as it comes from the
  // report, and the names serve as keys.
  const signatures = [
    ['Responsável Técnico', 'CREA / registro'],
    ['Data e carimbo', `Emitido em ${issuedOn}`],
    ['Proprietário / consulente', 'Ciência do resultado'],
  ] as const;
  return (
    <ReportCard isWhole style={{ marginTop: 12 }}>
      <Overline below={20}>PARECER TÉCNICO E ASSINATURAS</Overline>
      <View style={{ ...pulseStyles.row, gap: 18, marginTop: 16 }}>
        {signatures.map(([name, role]) => (
          <View key={name} style={{ flex: 1, alignItems: 'center' }}>
            <View style={{ height: 1, backgroundColor: c.ink, alignSelf: 'stretch', marginBottom: 5 }} />
            <Text style={{ ...boldFace, ...sized(8.5), color: c.ink }}>{name}</Text>
            <Text style={{ ...sized(7.2), color: c.muted }}>{role}</Text>
          </View>
        ))}
      </View>
    </ReportCard>
  );
}

/**
 * Follows each of the sentences below: finding nothing after the date does not rule out a duty to
 * recover on other grounds.
 */
const otherGrounds =
  'Havendo exigência de recuperação por outro fundamento (APP, Reserva Legal ou auto de infração), o dimensionamento parte do levantamento de campo.';

/** Said when the yearly map has nothing after the date of the forest code. */
function describeNoneAfterDate({ analysis, deter }: ProdesReportDocument): string {
  // Undated clearings are tested first, because they might lie after the date. The sentence then
  // denies only clearings with a known year; it is also the one chosen when there are alerts as
  // well.
  if (hasUndated(analysis)) {
    return 'Não foi identificado desmatamento com ano informado posterior a 22/07/2008 no perímetro analisado.';
  }
  // Here the yearly map has no undated clearings, but alerts may still point to some. An alerted
  // area above zero limits the statement to PRODES and asks for a check; otherwise the plain
  // denial is printed.
  return measureAlertedClearing(deter) > 0
    ? 'O PRODES não registra desmatamento posterior a 22/07/2008 no perímetro analisado; o que os alertas DETER apontam precisa ser verificado.'
    : 'Não foi identificado desmatamento posterior a 22/07/2008 no perímetro analisado.';
}

/**
 * Keeps the list short enough for its box, which takes a third of the row.
 */
const mostListedYears = 8;

/**
 * Reached only with an area above zero. The seedlings are rounded to a whole number for print, and
 * the spacing they rest on stands below them, so the estimate is not read without its assumption.
 */
function PradFigures({ report: { prad } }: ReportProps) {
  const { areaToRecoverHa, seedlings, spacingLabel, yearsInvolved } = prad;
  // Marks a shortened list. Ten years print the first eight followed by the ellipsis, while
  // exactly eight print without it.
  const more = yearsInvolved.length > mostListedYears ? ' …' : '';
  // Takes the years from the front in the order given, so the order in prad decides which ones are
  // cut.
  const years = yearsInvolved.slice(0, mostListedYears).join(' · ') + more;
  // Shared by the area and the seedlings so that they match in size. The years use a smaller face,
  // since they are a list that may wrap over several lines.
  const figure = { ...boldFace, ...sized(24, 1.15) } as const;
  return (
    <>
      <View wrap={false} style={{ ...pulseStyles.row, gap: 10, marginBottom: 12 }}>
        <TintedBox surface={c.dangerBg} edge={c.dangerBorder} padding={12}>
          <Text style={{ ...heading, color: c.danger }}>ÁREA OBJETO DE ANÁLISE</Text>
          <Text style={{ ...figure, color: c.danger }}>
            {formatReportHa(areaToRecoverHa)}
            <Text style={{ fontSize: 9, fontWeight: 400, color: c.muted }}> ha</Text>
          </Text>
        </TintedBox>
        <TintedBox surface={c.insetBg} padding={12}>
          <Text style={{ ...heading, color: c.muted }}>MUDAS ESTIMADAS</Text>
          <Text style={{ ...figure, color: c.ink }}>{formatFixed(seedlings, 0)}</Text>
          <Text style={{ ...sized(6.8), color: c.faint }}>{spacingLabel}</Text>
        </TintedBox>
        <TintedBox surface={c.insetBg} padding={12}>
          <Text style={{ ...heading, color: c.muted }}>ANOS ENVOLVIDOS</Text>
          <Text style={{ ...boldFace, ...sized(11, 1.4), color: c.ink }}>{years}</Text>
        </TintedBox>
      </View>
      <Text style={sized(8, 1.55)}>
        Estimativa de gabinete pelo espaçamento indicado, aplicada sobre a área com registro posterior ao
        marco legal. O projeto definitivo depende do método (plantio total, enriquecimento ou condução da
        regeneração natural), do levantamento de campo e das exigências do órgão ambiental.
      </Text>
      <Divider />
      <Overline below={6}>ITENS USUALMENTE EXIGIDOS NO PLANO</Overline>
      <View style={{ ...pulseStyles.row, flexWrap: 'wrap' }}>
        {planItems.map((item, i) => (
          <View
            key={item}
            style={{ ...pulseStyles.row, width: '50%', paddingRight: 8, marginBottom: 3, gap: 4 }}
          >
            <Text style={{ ...boldFace, ...sized(8, 1.4), color: c.brand }}>{`${i + 1}.`}</Text>
            <Text style={{ ...sized(8, 1.4), flex: 1 }}>{item}</Text>
          </View>
        ))}
      </View>
    </>
  );
}
