/*
 * Turns a diagnosis report or a GNSS quality summary into a complete HTML page with its CSS
 * inside. Both exported page renderers choose looks from tables keyed by status, build blocks with
 * the shared score, section and item renderers, and pass them to one page frame. That frame joins
 * the blocks as finished HTML, so their texts have to be escaped when the blocks are made. A
 * survey without GNSS data takes a short way out with a single notice.
 */
import { formatTodayLong } from '../core/dates';
import { escapeHtml } from '../core/format/escapeText';
import { countOf, formatDecimal } from '../core/format/format';
import type { GnssQualitySummary } from '../core/memorial/documentContext';
import { nameProperty } from '../core/memorial/propertyInfo';
import type { PropertyInfo } from '../core/records';
import type { DiagnosisReport, DiagnosisStatus } from './diagnosis/diagnosis';
import type { DiagnosisItem, DiagnosisSeverity } from './diagnosis/diagnosisCheck';
import { listSolutionCounts, type SolutionCount } from './gnss/gnssQuality';
import { type GnssStatus, gnssStatusLabels } from './gnss/gnssScore';

/**
 * The pages on which an analysis is read without any further file, and the blocks that they have in common. Every text
 * is escaped here; `body` and `blocks` are made of such blocks.
 */

/** How a grade is shown. */
export interface GradeLook {
  label: string;
  /**
   * Each name has its rule in the common stylesheet.
   */
  badge: 'badge-r' | 'badge-a' | 'badge-f';
  /**
   * Written unescaped into a style attribute, so only fixed CSS colours belong here.
   */
  scoreColor: string;
}

/**
 * Used for the score numbers, for the counts of the solution cards and for the item borders in the
 * stylesheet. It has to stand above the constants that read it while the module loads.
 */
const pageColors = { good: '#16a34a', attention: '#ca8a04', bad: '#dc2626' };

/**
 * The label is left out because the diagnosis and the GNSS page word the same grade differently;
 * their tables below add it.
 */
export const gradeLooks = {
  good: { badge: 'badge-r', scoreColor: pageColors.good },
  attention: { badge: 'badge-a', scoreColor: pageColors.attention },
  bad: { badge: 'badge-f', scoreColor: pageColors.bad },
} as const satisfies Record<string, Omit<GradeLook, 'label'>>;

interface Page {
  title: string;
  heading: string;
  /** Stand in the header between the property's name and the date. */
  facts: string[];
  info: PropertyInfo;
  /**
   * HTML blocks in the order of the page. Nothing is escaped any more at this point.
   */
  body: string[];
  /**
   * Appended to the common CSS, so at equal specificity these rules win.
   */
  extraCss?: string;
  /** A phone shows the page's full width, as on a desk, instead of laying it out for its own. */
  isShownWhole?: boolean;
}

export function renderPage({ title, heading, facts, info, body, extraCss = '', isShownWhole }: Page): string {
  // One reading serves header and footer, so they agree even at midnight.
  const date = formatTodayLong();
  // The parts are joined unescaped, since the whole line is escaped once when it is put into the
  // header. Without facts the name is followed directly by the date.
  const line = [nameProperty(info, 'Imóvel não identificado'), ...facts, `Gerado em ${date}`].join(' · ');
  return `<!DOCTYPE html>
<html lang="pt-BR">
<head>
<meta charset="UTF-8">${isShownWhole ? '' : '\n<meta name="viewport" content="width=device-width, initial-scale=1">'}
<title>${escapeHtml(`${title} — ${nameProperty(info)}`)}</title>
<style>${reportPageCss}${extraCss}</style>
</head>
<body>
<div class="wrap">
<div class="hdr"><h1>${escapeHtml(heading)}</h1><p>${escapeHtml(line)}</p></div>
${body.join('\n')}
<div class="footer">Gerado pelo Velunor Lumbrava · ${date}</div>
</div>
</body>
</html>`;
}

/**
 * The score is printed as given, neither rounded nor limited to 0 to 100.
 */
export function renderScoreRow(score: number, label: string, look: GradeLook): string {
  return `<div class="score-row"><div class="score-num" style="color:${look.scoreColor}">${score}</div><div><div class="score-label">/ 100 — ${escapeHtml(label)}</div><span class="badge ${look.badge}">${escapeHtml(look.label)}</span></div></div>`;
}

/**
 * Takes blocks that are HTML already and escapes only the title, so raw text must not be passed as
 * a block.
 */
export function renderSection(title: string, blocks: readonly string[]): string {
  return `<div class="section"><div class="section-title">${escapeHtml(title)}</div>\n${blocks.join('\n')}\n</div>`;
}

/**
 * The class decides the colours, the icon is only a character: both have to be chosen to match, as
 * the severity table does.
 */
export function renderItem(className: string, icon: string, title: string, detail?: string): string {
  // An item without detail gets no block at all, whereas an empty string would leave an empty one.
  const detailBlock = detail === undefined ? '' : `<div class="item-detail">${escapeHtml(detail)}</div>`;
  return `<div class="item ${className}"><span class="item-icon">${escapeHtml(icon)}</span><div><div class="item-title">${escapeHtml(title)}</div>${detailBlock}</div></div>`;
}

/**
 * Holds the rules that both pages need; what only the GNSS page uses is kept apart. The print
 * rules keep the coloured backgrounds, which browsers tend to drop, and tighten the spacing for
 * paper.
 */
const reportPageCss = `
* { box-sizing: border-box; }
body { margin: 0; padding: 24px; background: #f8fafc; color: #1e293b; font-family: system-ui, -apple-system, "Segoe UI", Roboto, Arial, sans-serif; line-height: 1.4; }
.wrap { max-width: 800px; margin: 0 auto; overflow-wrap: anywhere; }
.hdr { margin-bottom: 16px; padding: 20px 24px; border-radius: 12px; background: #1e40af; color: #fff; }
.hdr h1 { margin: 0 0 4px; font-size: 20px; font-weight: 700; }
.hdr p { margin: 0; font-size: 13px; opacity: 0.9; }
.score-row { display: flex; align-items: center; gap: 20px; margin-bottom: 20px; padding: 16px 24px; border-radius: 12px; background: #fff; box-shadow: 0 1px 4px rgba(15, 23, 42, 0.12); }
.score-num { font-size: 52px; font-weight: 800; line-height: 1; }
.score-label { color: #64748b; font-size: 14px; }
.badge { display: inline-block; margin-top: 6px; padding: 3px 12px; border-radius: 999px; font-size: 12px; font-weight: 700; }
.badge-r { background: #dcfce7; color: #166534; }
.badge-a { background: #fef9c3; color: #854d0e; }
.badge-f { background: #fee2e2; color: #991b1b; }
.section { margin-bottom: 20px; }
.section-title { margin-bottom: 8px; color: #64748b; font-size: 12px; font-weight: 700; letter-spacing: 0.06em; text-transform: uppercase; }
.item { display: flex; gap: 10px; margin-bottom: 6px; padding: 10px 14px; border-left: 4px solid; border-radius: 8px; break-inside: avoid; }
.item-err { border-color: ${pageColors.bad}; background: #fef2f2; }
.item-warn { border-color: ${pageColors.attention}; background: #fefce8; }
.item-ok { border-color: ${pageColors.good}; background: #f0fdf4; }
.item-icon { flex: none; font-size: 14px; }
.item-title { font-size: 13px; font-weight: 600; }
.item-detail { color: #64748b; font-size: 11px; }
.footer { margin-top: 24px; color: #64748b; font-size: 11px; text-align: right; }
@page { size: A4 portrait; margin: 12mm; }
@media print {
  * { print-color-adjust: exact; -webkit-print-color-adjust: exact; }
  body { padding: 0; background: #fff; }
  .score-row, .section { margin-bottom: 12px; }
  .item { padding: 6px 12px; }
  .footer { margin-top: 8px; }
}
`;

/**
 * Typed by the status, so a new status doesn't compile until it has a look here.
 */
const diagnosisLooks: Record<DiagnosisStatus, GradeLook> = {
  ready: { label: 'Pronto', ...gradeLooks.good },
  attention: { label: 'Atenção', ...gradeLooks.attention },
  fix: { label: 'Corrigir', ...gradeLooks.bad },
};

const severityLooks: Record<DiagnosisSeverity, { className: string; icon: string }> = {
  error: { className: 'item-err', icon: '✗' },
  warning: { className: 'item-warn', icon: '⚠' },
  ok: { className: 'item-ok', icon: '✓' },
};

/** The technical diagnosis as a page of its own, readable without any further file. */
export function renderDiagnosisHtml(report: DiagnosisReport, info: PropertyInfo): string {
  // The order here is the order on the page. Empty groups are dropped below: with 1 error, no
  // warning and 2 approved items the titles are "Corrigir (1)" and "Aprovado (2)".
  const sections: [string, DiagnosisItem[]][] = [
    ['Corrigir', report.errors],
    ['Atenção', report.warnings],
    ['Aprovado', report.approved],
  ];
  return renderPage({
    title: 'Diagnóstico Técnico',
    heading: 'Diagnóstico Técnico',
    facts: [],
    info,
    body: [
      renderScoreRow(report.score, 'Score Técnico', diagnosisLooks[report.status]),
      ...sections
        .filter(([, items]) => items.length > 0)
        .map(([label, items]) =>
          renderSection(`${label} (${items.length})`, items.map(renderDiagnosisItemHtml)),
        ),
    ],
  });
}

export function renderDiagnosisItemHtml({ severity, title, detail }: DiagnosisItem): string {
  // The look follows the item's own severity, not the section in which it stands.
  const { className, icon } = severityLooks[severity];
  return renderItem(className, icon, title, detail);
}

/**
 * "Good" shares the green badge with "excellent" but has a blue number. Its `scoreColor` must stay
 * behind the spread, which would otherwise set it back to green.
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
  // Leaves before the score is read, so that a survey without quality data isn't given a grade.
  // The notice has the look of an approved item, because the plan and the memorial don't depend on
  // these data.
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
  // Made beforehand because an empty result leaves out the whole section, not just the rows of the
  // table.
  const metrics = renderMetricRows(summary);
  // Name and reason go in as raw text; the item renderer escapes them.
  const alerts = alertPoints.map(({ name, reason }) => renderItem('item-warn', '⚠', name, reason));
  // The grid's opening and closing tags are blocks of their own around the cards, so neither may
  // be removed alone. The section of alerts is shown even with none: it then says "(0)" and holds
  // one approving item.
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
 * Grey marks a rating of 'none', which is neither praise nor warning.
 */
const solutionColors: Record<SolutionCount['rating'], string> = {
  good: gradeLooks.good.scoreColor,
  fair: gradeLooks.attention.scoreColor,
  none: '#64748b',
};

/**
 * Count and percentage come ready from the summary: 2 fixed points of 3 are shown as 2 and 67%.
 */
function renderSolutionCard({ label, count, percent, rating }: SolutionCount): string {
  return `<div class="sol-card"><div class="sol-num" style="color:${solutionColors[rating]}">${count}</div><div class="sol-label">${label}</div><div class="sol-pct">${percent}%</div></div>`;
}

/**
 * Gives one table row for each metric that has statistics, in the fixed order below.
 */
function renderMetricRows({ pdop, hrms, vrms }: GnssQualitySummary): string[] {
  // The precisions are kept in metres and printed in centimetres: 0.0123 times 100 gives "1,23".
  // PDOP has no unit and stays as it is.
  const metrics = [
    { label: 'PDOP', stats: pdop, factor: 1 },
    { label: 'HRMS (cm)', stats: hrms, factor: 100 },
    { label: 'VRMS (cm)', stats: vrms, factor: 100 },
  ];
  return metrics.flatMap(({ label, stats, factor }) => {
    // An empty array makes `flatMap` skip the metric, so a survey without PDOP has no row for it.
    if (!stats) return [];
    const print = (value: number) => formatDecimal(value * factor, 2);
    return `<tr><td>${label}</td><td>${print(stats.min)}</td><td><strong>${print(stats.avg)}</strong></td><td>${print(stats.max)}</td></tr>`;
  });
}

/**
 * The headings must keep the order of the cells in the rows: least, mean, greatest.
 */
function renderMetricTable(rows: readonly string[]): string {
  return `<table><thead><tr><th>Métrica</th><th>Mín</th><th>Média</th><th>Máx</th></tr></thead><tbody>${rows.join('')}</tbody></table>`;
}

/**
 * The grid makes one column per card, all equally wide, however many solution types are listed.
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
