/*
 * Checks the HTML pages of the diagnosis and of the GNSS quality by the text that a reader sees,
 * including the cases in which a section, a row or the score is left out.
 */
import { expect, test } from 'vitest';
import { emptyPropertyInfo } from '../core/memorial/propertyInfo';
import { testPoint } from '../core/survey/surveyPoint.testkit';
import { renderDiagnosisHtml } from './diagnosis/diagnosisHtml';
import { summarizeGnssQuality } from './gnss/gnssQuality';
import { renderGnssReportHtml } from './gnss/gnssReportHtml';

/**
 * Carries markup and an ampersand, to prove that a name typed by the user is escaped.
 */
const info = { ...emptyPropertyInfo, nomeImovel: 'Sítio <b>A&B</b>' };

/** What a reader sees, blocks parted by blanks. */
function textOf(html: string): string {
  // The style block goes first, as its CSS would otherwise count as text; the `s` flag lets the
  // dot cross line breaks. Entities stay encoded, hence `&lt;` in the expectations.
  return html
    .replace(/<style>.*?<\/style>/s, '')
    .replace(/<[^>]+>/g, ' ')
    .replace(/\s+/g, ' ');
}

test('the diagnosis page shows the sections that have items and no markup of the user', () => {
  const item = { id: 'x', title: 'Área <1', detail: '"&"' };
  const html = renderDiagnosisHtml(
    {
      score: 62,
      status: 'attention',
      errors: [{ ...item, severity: 'error' }],
      warnings: [],
      approved: [{ ...item, severity: 'ok' }],
      clearance: '',
    },
    info,
  );
  expect(html).toContain('<title>Diagnóstico Técnico — Sítio &lt;b&gt;A&amp;B&lt;/b&gt;</title>');
  // The page's own `<body>` doesn't match this, because the bracket must follow the b at once.
  expect(html).not.toContain('<b>');
  const text = textOf(html);
  expect(text).toContain(
    '62 / 100 — Score Técnico Atenção Corrigir (1) ✗ Área &lt;1 &quot;&amp;&quot; Aprovado (1) ✓',
  );
  // Looks for the bracket too, since the badge itself says "Atenção"; only a section title goes on
  // with a count.
  expect(text).not.toContain('Atenção (');
});

test('the GNSS page shows counts, the metrics there are and the points to look at', () => {
  // In metres: 0.0123 is printed as 1,23 cm.
  const fixed = { solution: 'Fixo', hrms: 0.0123 };
  const points = [
    testPoint(0, 0, fixed),
    testPoint(1, 1, fixed),
    testPoint(2, 2, { name: 'M<3', solution: 'Float' }),
  ];
  const text = textOf(renderGnssReportHtml(summarizeGnssQuality(points), info));
  expect(text).toContain('Sítio &lt;b&gt;A&amp;B&lt;/b&gt; · 3 pontos · Gerado em ');
  expect(text).toContain('2 Fixa 67% 1 Float 33% 0 Autônoma 0%');
  expect(text).toContain(
    'Métrica Mín Média Máx HRMS (cm) 1,23 1,23 1,23 Pontos com alerta (1) ⚠ M&lt;3 Solução Float',
  );
  // None of the points has a PDOP, so the table has no row for it.
  expect(text).not.toContain('PDOP');

  // A single point tests the singular and the line that stands in for an empty list of alerts.
  const good = textOf(renderGnssReportHtml(summarizeGnssQuality(points.slice(0, 1)), info));
  expect(good).toContain(' · 1 ponto · ');
  expect(good).toContain('Pontos com alerta (0) ✓ Nenhum ponto com alerta de qualidade');
});

test('a survey without quality record gets a notice instead of a score', () => {
  // A name of blanks counts as none.
  const unnamed = { ...emptyPropertyInfo, nomeImovel: ' ' };
  const text = textOf(renderGnssReportHtml(summarizeGnssQuality([testPoint(0, 0)]), unnamed));
  expect(text).toContain('Imóvel não identificado · Gerado em ');
  expect(text).toContain('ℹ Levantamento sem dados GNSS avançados Este levantamento não possui');
  expect(text).not.toContain('Score');
});
