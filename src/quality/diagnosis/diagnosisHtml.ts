/*
 * Turns a finished diagnosis report into an HTML page through the shared page builders. The two
 * tables translate status and severity into labels, colours and icons; the texts come from the
 * findings themselves. The score row comes first, followed by the sections in order of urgency.
 */
import type { PropertyInfo } from '../../core/records';
import {
  type GradeLook,
  gradeLooks,
  renderItem,
  renderPage,
  renderScoreRow,
  renderSection,
} from '../analysisPage';
import type { DiagnosisReport, DiagnosisStatus } from './diagnosis';
import type { DiagnosisItem, DiagnosisSeverity } from './diagnosisCheck';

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
  // The order here is the order on the page. A group without findings loses its whole section,
  // heading included; three warnings give the heading "Atenção (3)".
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

/**
 * Also exported so that a single finding can be rendered outside the whole page.
 */
export function renderDiagnosisItemHtml({ severity, title, detail }: DiagnosisItem): string {
  const { className, icon } = severityLooks[severity];
  return renderItem(className, icon, title, detail);
}
