/*
 * Turns a finished quality summary into an HTML page and judges nothing itself: score, grade,
 * alerts and value ranges come from the summary, solution cards from its counts. A survey without
 * GNSS data gets a short notice instead. Otherwise the page runs from score to solution cards,
 * value table and alerts, each built as a string and handed to the shared page helpers.
 */
import { countOf, formatDecimal } from '../../core/format/format';
import type { GnssQualitySummary } from '../../core/memorial/documentContext';
import type { PropertyInfo } from '../../core/records';
import {
  type GradeLook,
  gradeLooks,
  renderItem,
  renderPage,
  renderScoreRow,
  renderSection,
} from '../analysisPage';
import { listSolutionCounts, type SolutionCount } from './gnssQuality';
import { type GnssStatus, gnssStatusLabels } from './gnssScore';

/**
 * The colour for `good` must follow the spread, or the shared look would overwrite it and the
 * score would look the same as an excellent one.
 */
const gnssLooks: Record<GnssStatus, GradeLook> = {
  excellent: { label: gnssStatusLabels.excellent, ...gradeLooks.good },
  good: { label: gnssStatusLabels.good, ...gradeLooks.good, scoreColor: '#2563eb' },
  attention: { label: gnssStatusLabels.attention, ...gradeLooks.attention },
  critical: { label: gnssStatusLabels.critical, ...gradeLooks.bad },
};

/** The GNSS quality of a survey as a page of its own, readable without any further file. */
export function renderGnssReportHtml(summary: GnssQualitySummary, info: PropertyInfo): string {
  const page = { title: 'Relatório GNSS', heading: 'Relatório de Qualidade GNSS', info };
  // Such a summary still carries a score of 100 and the status "excellent", which must not appear
  // as a rating. Returning here also keeps an empty survey from dividing by zero points in the
  // percentages.
  if (!summary.hasGnssData) {
    const detail =
      'Este levantamento não possui informações GNSS (PDOP, HRMS, VRMS ou tipo de solução). A planta e o memorial ainda são válidos a partir das coordenadas.';
    return renderPage({
      ...page,
      facts: [],
      isShownWhole: true,
      body: [renderItem('item-ok', 'ℹ', 'Levantamento sem dados GNSS avançados', detail)],
    });
  }
  const { totalPoints, alertPoints } = summary;
  // No rows come back when no measured point has a value above zero; the section is then left out
  // rather than shown as an empty table.
  const metrics = renderMetricRows(summary);
  // The reason is already one text, with several faults joined by the summary.
  const alerts = alertPoints.map(({ name, reason }) => renderItem('item-warn', '⚠', name, reason));
  return renderPage({
    ...page,
    facts: [countOf(totalPoints, 'ponto')],
    extraCss: gnssPageCss,
    body: [
      renderScoreRow(summary.score, 'Score GNSS', gnssLooks[summary.status]),
      renderSection('Tipo de solução', [
        '<div class="sol-grid">',
        ...listSolutionCounts(summary).map(renderSolutionCard),
        '</div>',
      ]),
      ...(metrics.length > 0 ? [renderSection('Métricas de precisão', [renderMetricTable(metrics)])] : []),
      renderSection(
        `Pontos com alerta (${alertPoints.length})`,
        alerts.length > 0 ? alerts : [renderItem('item-ok', '✓', 'Nenhum ponto com alerta de qualidade')],
      ),
    ],
  });
}

/**
 * The first two ratings borrow the colours of the page's grades, so cards and score change
 * together.
 */
const solutionColors: Record<SolutionCount['rating'], string> = {
  good: gradeLooks.good.scoreColor,
  fair: gradeLooks.attention.scoreColor,
  none: '#64748b',
};

/**
 * Percentages are rounded one by one and need not add up to 100: three kinds with one point each
 * show 33% three times.
 */
function renderSolutionCard({ label, count, percent, rating }: SolutionCount): string {
  return `<div class="sol-card"><div class="sol-num" style="color:${solutionColors[rating]}">${count}</div><div class="sol-label">${label}</div><div class="sol-pct">${percent}%</div></div>`;
}

function renderMetricRows({ pdop, hrms, vrms }: GnssQualitySummary): string[] {
  // The summary holds HRMS and VRMS in metres. The factor 100 prints them in centimetres, so 0.015
  // becomes 1,50; PDOP has no unit and stays as it is.
  const metrics = [
    { label: 'PDOP', stats: pdop, factor: 1 },
    { label: 'HRMS (cm)', stats: hrms, factor: 100 },
    { label: 'VRMS (cm)', stats: vrms, factor: 100 },
  ];
  return metrics.flatMap(({ label, stats, factor }) => {
    if (!stats) return [];
    const print = (value: number) => formatDecimal(value * factor, 2);
    return `<tr><td>${label}</td><td>${print(stats.min)}</td><td><strong>${print(stats.avg)}</strong></td><td>${print(stats.max)}</td></tr>`;
  });
}

/**
 * The order of the headings must match the cells that `renderMetricRows` writes: least, mean,
 * greatest.
 */
function renderMetricTable(rows: readonly string[]): string {
  return `<table><thead><tr><th>Métrica</th><th>Mín</th><th>Média</th><th>Máx</th></tr></thead><tbody>${rows.join('')}</tbody></table>`;
}

/**
 * The grid flows by column because the number of cards varies from three to five; they share one
 * row in equal widths.
 */
const gnssPageCss = `
table { width: 100%; border-collapse: collapse; background: #fff; font-size: 13px; }
th, td { padding: 8px; border-bottom: 1px solid #e2e8f0; text-align: center; }
th { background: #f1f5f9; font-weight: 700; }
.sol-grid { display: grid; grid-auto-flow: column; grid-auto-columns: minmax(0, 1fr); gap: 10px; }
.sol-card { padding: 14px 8px; border-radius: 10px; background: #fff; text-align: center; }
.sol-num { font-size: 32px; font-weight: 800; }
.sol-label { color: #64748b; font-size: 12px; }
.sol-pct { color: #94a3b8; font-size: 11px; }
`;
