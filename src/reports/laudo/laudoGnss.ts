/*
 * Turns a summary of GNSS quality into the report's section on positional quality and into the
 * text of its considerations. Both first ask whether there is GNSS data at all: without it the
 * section is a single note, and the considerations depend on where the vertices come from. With
 * it, the section goes from an introduction and the counts to the indicator table, the badge and
 * the alerts. The functions keep no state and work from the summary they are given.
 */
import type { Content, TableCell } from 'pdfmake/interfaces';
import { formatDecimal, type MinAvgMax } from '../../core/format/format';
import { formatTextOrDash, missingMark } from '../../core/format/formatText';
import type { DocumentContext, GnssQualitySummary } from '../../core/memorial/documentContext';
import { maySpeakOfSurvey } from '../../core/survey/vertexSources';
import { fitColumn } from '../../print/blocks';
import { wrapLongWords } from '../../print/measureText';
import { countUnmeasured } from '../../quality/gnss/gnssQuality';
import { gnssStatusLabels } from '../../quality/gnss/gnssScore';
import type { ReportKit } from './laudoKit';

/**
 * The key after the spread replaces the shared label for "attention". The Record type makes a
 * status without a label a compile error.
 */
export const laudoGnssStatusLabels: Record<GnssQualitySummary['status'], string> = {
  ...gnssStatusLabels,
  attention: 'Requer atenção',
};

/**
 * A status that is neither critical nor attention takes the theme's primary colour, not the green
 * of the status colours.
 */
export function pickGnssStatusColor(status: GnssQualitySummary['status'], { colors }: ReportKit): string {
  if (status === 'critical') return colors.danger;
  return status === 'attention' ? colors.warn : colors.primary;
}

export function buildLaudoGnssSection(
  gnss: GnssQualitySummary | undefined,
  kit: ReportKit,
  /** Vertices of the perimeter that the summary leaves out. */
  baseCount = 0,
): Content[] {
  // True for a missing summary as well as for one without GNSS data, so the code below can rely on
  // gnss being there.
  if (!gnss?.hasGnssData) {
    return [
      kit.noteBox(
        'As coordenadas analisadas não acompanham metadados de qualidade posicional GNSS (tipo de solução, PDOP, HRMS e VRMS) — situação típica de coordenadas inseridas manualmente ou importadas de fontes que não registram esses parâmetros. Desse modo, a aferição da precisão do posicionamento não se aplica a este conjunto de dados.',
      ),
    ];
  }
  // The introduction has to stay first: the report binds the first block to the section's heading,
  // and the larger blocks after it may move to the next page. PDOP is printed with two decimals,
  // the values in metres with three, that is, to the millimetre.
  return [
    { style: 'para', text: introduceIndicators(gnss) },
    buildCountsLine(gnss, kit, baseCount),
    {
      unbreakable: true,
      stack: [
        kit.dataTable(
          ['Indicador', 'Mínimo', 'Médio', 'Máximo'],
          [
            buildIndicatorRow('PDOP', gnss.pdop, 2),
            buildIndicatorRow('HRMS (m)', gnss.hrms, 3),
            buildIndicatorRow('VRMS (m)', gnss.vrms, 3),
          ],
          ['*', 'auto', 'auto', 'auto'],
        ),
      ],
    },
    kit.badgePanel(
      pickGnssStatusColor(gnss.status, kit),
      `Qualidade posicional: ${laudoGnssStatusLabels[gnss.status]}`,
      `Índice interno de apoio ${gnss.score}/100 — indicador do Velunor, sem valor de certificação.`,
    ),
    { margin: [0, 8, 0, 0], stack: [buildAlerts(gnss, kit)] },
  ];
}

function buildCountsLine(gnss: GnssQualitySummary, kit: ReportKit, baseCount: number): Content {
  // Shown just when above zero, since they are out of the ordinary. The base count comes from the
  // caller, because the summary doesn't include those vertices.
  const exceptions: [string, number][] = [
    ['Base, não analisada', baseCount],
    ['Solução não informada', gnss.unknownCount],
    ['Sem dados GNSS', countUnmeasured(gnss)],
    ['Sem altitude', gnss.noAltitudeCount],
  ];
  // These four are printed even at 0. With 10 points, 8 fixed, 2 float and one base, the line
  // reads 10, 8, 2, Autônomo 0 and then Base 1; the other exceptions are left out.
  const counts: [string, number][] = [
    ['Vértices analisados', gnss.totalPoints],
    ['Fixo', gnss.fixedCount],
    ['Float', gnss.floatCount],
    ['Autônomo', gnss.autonomousCount],
    ...exceptions.filter(([, count]) => count > 0),
  ];
  // The call to replaceAll binds tighter than the +, so it changes the label alone. The separator
  // keeps its ordinary spaces, and there the line may break.
  return {
    style: 'para',
    margin: [0, 0, 0, 4],
    text: counts.flatMap(([label, count], i) => [
      {
        // No line ends within a label, or between it and its number.
        text: (i > 0 ? '     ·     ' : '') + `${label}: `.replaceAll(' ', '\u00a0'),
        color: kit.colors.muted,
      },
      { text: String(count), bold: true },
    ]),
  };
}

function buildIndicatorRow(name: string, stats: MinAvgMax | undefined, decimals: number): TableCell[] {
  // All three are undefined when the indicator has no statistics, which gives a row of missing
  // marks. Comparing with undefined, not testing for truth, keeps a value of 0 printed as a
  // number.
  const values = [stats?.min, stats?.avg, stats?.max];
  return [
    { text: name, style: 'tdC' },
    ...values.map(
      (value): TableCell => ({
        text: value === undefined ? missingMark : formatDecimal(value, decimals),
        style: 'tdNum',
      }),
    ),
  ];
}

function buildAlerts({ alertPoints }: GnssQualitySummary, kit: ReportKit): Content {
  // An empty table would leave open whether anything was checked, so a sentence says that no
  // vertex raised an alert.
  if (alertPoints.length === 0) {
    return {
      text: 'Nenhum vértice apresentou indicadores de qualidade fora das faixas de alerta.',
      style: 'para',
    };
  }
  // Names are formatted before the table is built, so that the column is measured on the very text
  // its cells print.
  const alerts = alertPoints.map(({ name, reason }) => ({ name: formatTextOrDash(name), reason }));
  // The column is measured in the size and weight of the style 'tdC'. If that style changes, the
  // measure here has to change with it, or names may no longer fit.
  return kit.dataTable(
    ['Vértice', 'Observação'],
    alerts.map(({ name, reason }) => [
      { text: wrapLongWords(name), style: 'tdC' },
      { text: formatTextOrDash(reason), style: 'td' },
    ]),
    [fitColumn(['Vértice', ...alerts.map(({ name }) => name)], { size: kit.type.td, bold: true }, 200), '*'],
  );
}

/** What the technical report says of how well its vertices were measured. */
const considerations = {
  unmeasured:
    'Como o conjunto de dados analisado não apresenta metadados de qualidade posicional GNSS, não é possível emitir juízo sobre a precisão do posicionamento a partir destas informações. Recomenda-se que o responsável técnico confirme os parâmetros de qualidade junto ao relatório de processamento original do levantamento antes de utilizar este material para fins que exijam precisão declarada.',
  unsurveyed:
    'As coordenadas analisadas não provêm de um levantamento com precisão conhecida. Antes de utilizar este material para fins que exijam precisão declarada, é necessário levantar o perímetro em campo.',
  usual:
    'Os indicadores de qualidade posicional apurados situam-se, no geral, em faixas usualmente aceitas para levantamentos georreferenciados. Os valores aqui apresentados constituem apoio à conferência e não dispensam a análise do relatório de processamento original pelo responsável técnico.',
  untold:
    'O arquivo de origem não informa o tipo de solução GNSS de todos os vértices; os valores de PDOP e HRMS que ele traz não ultrapassam os limites de alerta. Sugere-se a conferência junto ao processamento original antes da utilização do material.',
  attention:
    'Parte dos vértices apresenta indicadores de qualidade posicional que recomendam verificação — soluções não fixas, PDOP elevado ou desvios acima das faixas usuais. Sugere-se a conferência dos pontos assinalados junto ao processamento original antes da utilização do material.',
  critical:
    'Foram identificados, em número significativo de vértices, indicadores de qualidade posicional abaixo do usualmente recomendado para levantamentos georreferenciados. Recomenda-se a revisão do levantamento e/ou a reocupação dos pontos afetados pelo responsável técnico antes de qualquer utilização.',
};

/**
 * Picks one ready text. Where there is no GNSS data, the vertices decide between advice to check
 * the original processing report and advice to survey the perimeter in the field.
 */
export function buildLaudoConsiderationsText(
  gnss: GnssQualitySummary | undefined,
  vertices: DocumentContext['vertices'] = [],
): string {
  if (!gnss?.hasGnssData) return considerations[maySpeakOfSurvey(vertices) ? 'unmeasured' : 'unsurveyed'];
  // SIGEF's spreadsheets tell how precise each vertex is, and never its solution: that is no measurement to repeat.
  if (gnss.unknownCount > 0 && gnss.alertPoints.length === 0) return considerations.untold;
  // Reached after the test for unknown solutions, which goes before the status: 5 unknown
  // solutions without an alert give "untold" even at "attention", while a single alert point lets
  // the status decide. Statuses without a text of their own get "usual".
  return considerations[gnss.status === 'attention' || gnss.status === 'critical' ? gnss.status : 'usual'];
}

/** How many vertices were measured by satellite, and what their table shows. */
export function introduceIndicators(gnss: GnssQualitySummary): string {
  const { totalPoints } = gnss;
  // Of 12 points with 3 unmeasured, 9 remain, so the text says "9 dos 12 vértices". With none
  // unmeasured, 12 equals 12 and the survey as a whole is said to be by satellite.
  const measuredCount = totalPoints - countUnmeasured(gnss);
  const isWhole = measuredCount === totalPoints;
  const measured = isWhole
    ? 'O levantamento foi executado por posicionamento por satélite (GNSS).'
    : `Dados de posicionamento por satélite (GNSS) acompanham ${measuredCount} dos ${totalPoints} vértices.`;
  // The added "com esses dados" limits the table to the measured vertices when some have no data.
  return `${measured} A tabela a seguir consolida os indicadores de qualidade posicional dos vértices${isWhole ? '' : ' com esses dados'}, ${describeUsualSolution(gnss)}.`;
}

function describeUsualSolution(gnss: GnssQualitySummary): string {
  const { fixedCount, floatCount, autonomousCount, unknownCount } = gnss;
  // Unknown solutions are set against the largest single count, not the sum: 5 unknown against 4
  // fixed and 3 float counts as untold. The comparison is strict, so at 4 against 4 the known type
  // is still named.
  return unknownCount > Math.max(fixedCount, floatCount, autonomousCount)
    ? 'sem que o arquivo de origem informe o tipo de solução'
    : `predominando soluções do tipo ${nameUsualSolution(gnss)}`;
}

function nameUsualSolution({ fixedCount, floatCount, autonomousCount }: GnssQualitySummary): string {
  // Ties go to the first in the order fixed, float, autonomous: 3 fixed and 3 float give "Fixo",
  // and 1 fixed with 2 float and 2 autonomous gives "Float".
  if (fixedCount >= floatCount && fixedCount >= autonomousCount) return 'Fixo';
  return floatCount >= autonomousCount ? 'Float' : 'Autônomo';
}
