import type { Content, TableCell } from 'pdfmake/interfaces';
import type { GnssQualitySummary } from '../../core/documentContext';
import { formatDecimal, type MinAvgMax } from '../../core/format';
import { formatTextOrDash, missingMark } from '../../core/formatText';
import { fitColumn } from '../../print/blocks';
import { wrapLongWords } from '../../print/measureText';
import { countUnmeasured } from '../../quality/gnssQuality';
import { gnssStatusLabels } from '../../quality/gnssScore';
import { introduceIndicators } from './laudoGnssTexts';
import type { ReportKit } from './laudoKit';

export const laudoGnssStatusLabels: Record<GnssQualitySummary['status'], string> = {
  ...gnssStatusLabels,
  attention: 'Requer atenção',
};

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
  if (!gnss?.hasGnssData) {
    return [
      kit.noteBox(
        'As coordenadas analisadas não acompanham metadados de qualidade posicional GNSS (tipo de solução, PDOP, HRMS e VRMS) — situação típica de coordenadas inseridas manualmente ou importadas de fontes que não registram esses parâmetros. Desse modo, a aferição da precisão do posicionamento não se aplica a este conjunto de dados.',
      ),
    ];
  }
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
  const exceptions: [string, number][] = [
    ['Base, não analisada', baseCount],
    ['Solução não informada', gnss.unknownCount],
    ['Sem dados GNSS', countUnmeasured(gnss)],
    ['Sem altitude', gnss.noAltitudeCount],
  ];
  const counts: [string, number][] = [
    ['Vértices analisados', gnss.totalPoints],
    ['Fixo', gnss.fixedCount],
    ['Float', gnss.floatCount],
    ['Autônomo', gnss.autonomousCount],
    ...exceptions.filter(([, count]) => count > 0),
  ];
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
  if (alertPoints.length === 0) {
    return {
      text: 'Nenhum vértice apresentou indicadores de qualidade fora das faixas de alerta.',
      style: 'para',
    };
  }
  const alerts = alertPoints.map(({ name, reason }) => ({ name: formatTextOrDash(name), reason }));
  return kit.dataTable(
    ['Vértice', 'Observação'],
    alerts.map(({ name, reason }) => [
      { text: wrapLongWords(name), style: 'tdC' },
      { text: formatTextOrDash(reason), style: 'td' },
    ]),
    [fitColumn(['Vértice', ...alerts.map(({ name }) => name)], { size: kit.type.td, bold: true }, 200), '*'],
  );
}
