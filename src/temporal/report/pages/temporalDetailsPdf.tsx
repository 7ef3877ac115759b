/*
 * Prints the details behind the totals: a table of the years, a paragraph on the method, and a
 * grid of labelled facts on origin and quality control. Two helpers turn the report into plain
 * text, describeMethod into a single paragraph and listOrigins into pairs of label and value,
 * which FactGrid then sets in two columns. Missing entries are replaced by words in those helpers,
 * so the layout has no empty values to deal with.
 */
import { Text, View } from '@react-pdf/renderer';
import { formatReportHa } from '../../../core/format/formatHectares';
import { trimOrEmpty } from '../../../core/texts';
import { boldFace, formatFixed, pulsePalette, pulseStyles, sized } from '../../../print/pulseKit';
import type { YearAreaRow } from '../../reportParts/areaRows';
import {
  breakLongWords,
  Overline,
  ReportCard,
  reportCardWidth,
  Swatch,
} from '../../reportParts/reportBlocksPdf';
import { describeMeasuredArea } from '../../reportParts/reportProperty';
import { type ReportColumn, ReportTable } from '../../reportParts/reportTablePdf';
import { leastPolygonM2 } from '../../review/record/surveyAreas';
import { campaignStatusLabels } from '../../review/record/surveyModel';
import { nameMethod } from '../../review/record/surveyTexts';
import type { TemporalReportFacts } from '../temporalReportFacts';
import { Note, Paragraph, type SectionProps } from './temporalPartsPdf';

const c = pulsePalette;

/**
 * The widths add up to 100 (12 + 10 + 17 + 15 + 3 + 43). The column of 3 has neither title nor
 * content: it separates the right-aligned percentages from the class names, which start at the
 * left.
 */
const yearColumns: readonly ReportColumn<YearAreaRow>[] = [
  {
    title: 'ANO',
    width: 12,
    // Uses 'content' instead of 'text' because the cell holds a swatch beside the number. The
    // swatch has the row's own colour.
    content: ({ year, color }) => (
      <>
        <Swatch color={color} size={7} />
        <Text style={{ ...boldFace, ...sized(8), marginLeft: 4 }}>{year}</Text>
      </>
    ),
  },
  { title: 'POLÍG.', width: 10, isRight: true, text: ({ count }) => String(count) },
  {
    title: 'BRUTA (ha)',
    width: 17,
    isRight: true,
    isBold: true,
    // Amber for a year with area, muted for one at zero, so that years without a positive polygon
    // recede in the table.
    color: ({ areaHa }) => (areaHa > 0 ? c.warn : c.muted),
    text: ({ areaHa }) => formatReportHa(areaHa),
  },
  {
    title: '% IMÓVEL',
    width: 15,
    isRight: true,
    text: ({ pctOfProperty }) => formatFixed(pctOfProperty),
  },
  { width: 3 },
  {
    title: 'CLASSES INTERPRETATIVAS',
    width: 43,
    // An empty list of classes joins to an empty string, which the fallback replaces with a
    // sentence.
    text: ({ classes }) => classes.join(', ') || 'Sem polígono positivo registrado',
  },
];

/** The chapter with the years one by one, how they were measured, and where everything comes from. */
export function DetailSection({ report }: SectionProps) {
  // Counts of polygons that were left out of the calculations. The control line appears when their
  // sum is above zero and then names all three: 2, 0 and 1 print as 2 external, 0 invalid and 1
  // duplicate.
  const { years, discardedOutside, invalidVectors, duplicateVectors } = report.input.analysis;
  // The years run from the newest down, the reverse of the table in the chapter on areas. The sort
  // works on a copy, so other chapters still find the analysis in its own order.
  return (
    <>
      <ReportCard>
        <ReportTable columns={yearColumns} rows={years.toSorted((a, b) => b.year - a.year)} padding={3} />
        {years.length === 0 && <Note>Nenhum ano foi representado neste levantamento.</Note>}
      </ReportCard>
      <ReportCard style={{ marginTop: 10 }}>
        <Overline below={6}>MÉTODO DECLARADO</Overline>
        <Paragraph>{describeMethod(report)}</Paragraph>
        <Note>
          Aquisição da cena, detecção/interpretação e emissão documental são eventos distintos. O ano
          associado ao polígono não comprova a data exata de início, duração ou término da alteração.
        </Note>
      </ReportCard>
      <ReportCard isWhole style={{ marginTop: 10 }}>
        <Overline below={8}>PROVENIÊNCIA E CONTROLE DE QUALIDADE</Overline>
        <FactGrid facts={listOrigins(report)} />
        {discardedOutside + invalidVectors + duplicateVectors > 0 && (
          <Text style={{ ...sized(7.6, 1.4), color: c.warn }}>
            {`Controle: ${discardedOutside} externo(s), ${invalidVectors} inválido(s) e ${duplicateVectors} duplicado(s) foram excluídos dos cálculos.`}
          </Text>
        )}
      </ReportCard>
    </>
  );
}

/**
 * Ends in a full stop, so describeMethod prints it unchanged.
 */
const usualMethod =
  'Polígonos vetorizados ou importados pelo usuário, associados a observações anuais e classes interpretativas.';

function describeMethod({ input }: TemporalReportFacts): string {
  // The trim comes before the fallback, so a method made of spaces alone also gives the usual
  // text.
  const method = nameMethod(input.interpretationMethod).trim() || usualMethod;
  // The method is closed with a full stop unless it already ends in one, a question mark or an
  // exclamation mark: "Vetorização manual" becomes "Vetorização manual.". The least area is read
  // from leastPolygonM2, so the sentence follows that constant. The filter drops an empty
  // description of the measured area, which would otherwise leave two spaces in a row.
  return [
    breakLongWords(/[.!?]$/.test(method) ? method : `${method}.`, reportCardWidth, { size: 8.4 }),
    'Cada geometria foi recortada pelo perímetro do imóvel e medida em projeção métrica local.',
    `Contatos residuais inferiores a ${leastPolygonM2} m² foram excluídos.`,
    'A ordem temporal é usada para distinguir área nova de área recorrente quando essas métricas estão disponíveis.',
    describeMeasuredArea(input.analysis),
    'Os valores são arredondados: uma soma pode diferir no último algarismo.',
  ]
    .filter(Boolean)
    .join(' ');
}

type LabelledFact = readonly [label: string, value: string];

/**
 * FactGrid uses the labels as keys, so they must differ from one another. The order is the reading
 * order: the first two facts share the first row, the next two the second.
 */
function listOrigins({ input, evidence, imageryText, issueDate }: TemporalReportFacts): LabelledFact[] {
  const { property, campaign, analysis } = input;
  // The status is looked up only when the campaign has one. Name and reviewer are trimmed first,
  // so blanks count as missing, and the counts are turned into strings because a fact holds text.
  return [
    ['Código do imóvel', property.code || 'Não informado'],
    ['Campanha', trimOrEmpty(campaign?.name) || 'Campanha não informada'],
    ['Status da campanha', campaign?.status ? campaignStatusLabels[campaign.status] : 'não informado'],
    ['Revisor da campanha', trimOrEmpty(campaign?.reviewer) || 'não informado'],
    ['Perímetro', property.sourceLabel || 'Fonte não informada'],
    ['Série declarada', imageryText || 'Fonte não informada'],
    ['Cenas anexadas', String(evidence.attachedScenes)],
    ['Fontes das evidências', evidence.evidenceSources.join(', ') || 'Não informadas'],
    ['Revisões confirmadas', String(analysis.reviewedYears.length)],
    ['Emissão', issueDate],
  ];
}

const factGap = 10;
/**
 * The room for text in one cell: half the row less the padding at its right. A card 500 wide would
 * leave 240. It has to match the 50% and the padding in FactGrid, or long words would be broken at
 * the wrong place.
 */
const factWidth = reportCardWidth / 2 - factGap;

/** A label over its value, two in a row. */
function FactGrid({ facts }: { facts: readonly LabelledFact[] }) {
  // Size and weight given to breakLongWords repeat those of the style around it, because the
  // breaks depend on how wide the letters are; change them together. With wrap off in each cell, a
  // label isn't parted from its value by a page break.
  return (
    <View style={{ ...pulseStyles.row, flexWrap: 'wrap' }}>
      {facts.map(([label, value]) => (
        <View key={label} wrap={false} style={{ width: '50%', paddingRight: factGap, marginBottom: 6 }}>
          <Text style={{ ...sized(7), color: c.faint }}>{label}</Text>
          <Text style={{ ...boldFace, ...sized(8.2), color: c.ink }}>
            {breakLongWords(value, factWidth, { size: 8.2, bold: true })}
          </Text>
        </View>
      ))}
    </View>
  );
}
