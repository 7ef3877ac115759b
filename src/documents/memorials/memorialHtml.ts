/*
 * Builds one self-contained HTML page, with its styles inside, from a survey model, the property's
 * data and the finished plain memorial. Facts, figures and table columns come from shared lists,
 * asked for in their 'page' form, while the boundary sentences are cut out of the plain text, so
 * the wording isn't composed a second time here. Values pass through `escapeHtml` first and, where
 * vertex codes may occur, through `keepCodesWhole` after it. Nothing is kept between calls.
 */
import { escapeHtml } from '../../core/format/escapeText';
import { registrationLabels } from '../../core/format/registrationLabels';
import {
  declareVertexSources,
  memorialPlaceholders,
  orPlaceholder,
} from '../../core/memorial/memorialSentences';
import { listBoundarySentences } from '../../core/memorial/memorialText';
import { nameProperty } from '../../core/memorial/propertyInfo';
import type { CompanyInfo, MemorialModel, PropertyInfo } from '../../core/records';
import { splitAtCodes } from '../../core/survey/vertexNames';
import {
  type ContentColumn,
  listMemorialFacts,
  listMemorialFigures,
  listMemorialVertexColumns,
  listMemorialVertices,
  memorialSideColumns,
  pickColumns,
} from './memorialContent';

/** The memorial descritivo as a page to print; `memorialText` is the plain memorial of the same project. */
export function renderMemorialHtml(
  polygon: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  memorialText: string,
  companyInfo?: CompanyInfo,
): string {
  const facts = listMemorialFacts(info, coordinateSystem, 'page').map(
    ([label, value]) => `<div><dt>${label}:</dt><dd>${escapeHtml(value)}</dd></div>`,
  );
  const figures = listMemorialFigures(polygon, info, coordinateSystem, 'page').map(
    ([label, value]) => `<p><strong>${label}:</strong> ${escapeHtml(value)}</p>`,
  );
  // Escaping has to come first: `keepCodesWhole` adds span tags, and escaping after it would print
  // those tags as text.
  const sentences = listBoundarySentences(memorialText).map(
    (sentence) => `<p>${keepCodesWhole(escapeHtml(sentence))}</p>`,
  );
  // The footer at the end appears only for a company with a name that isn't empty; no company, or
  // one without a name, adds nothing there. The origin of the coordinates stands after both tables
  // and right above the signature, an order that the tests check.
  return `<!DOCTYPE html>
<html lang="pt-BR">
<head>
<meta charset="UTF-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Memorial Descritivo - ${escapeHtml(nameProperty(info))}</title>
<style>${styles}</style>
</head>
<body>
<h1>MEMORIAL DESCRITIVO</h1>
<h2>Identificação do Imóvel</h2>
<dl class="facts">${facts.join('')}</dl>
<div class="totals">${figures.join('')}</div>
<h2>Descrição do Perímetro</h2>
${sentences.join('\n')}
<h2>Quadro de Coordenadas dos Vértices</h2>
${renderTable(listMemorialVertexColumns(polygon, coordinateSystem), listMemorialVertices(polygon))}
<h2>Quadro de Alinhamentos</h2>
${renderTable(memorialSideColumns, polygon.segments)}
<p class="origin">${keepCodesWhole(escapeHtml(declareVertexSources(polygon)))}</p>
${renderSignature(info)}
${companyInfo?.nomeEmpresa ? `<footer>${escapeHtml(companyInfo.nomeEmpresa)}</footer>\n` : ''}</body>
</html>`;
}

/**
 * Each field that is left blank shows a placeholder to be filled in by hand, and spaces alone
 * count as blank: a place of ' ' prints as [LOCAL]. The placeholder passes through the escaping
 * like a real value. The block is kept on one printed page by its style.
 */
function renderSignature({ tecnico, crea, art, localLaudo, dataLaudo }: PropertyInfo): string {
  return `<div class="signature">
<div class="line"></div>
<strong>${escapeHtml(orPlaceholder(tecnico, memorialPlaceholders.technician))}</strong><br>
${registrationLabels.crea}: ${escapeHtml(orPlaceholder(crea, memorialPlaceholders.number))}<br>
${registrationLabels.art}: ${escapeHtml(orPlaceholder(art, memorialPlaceholders.number))}<br>
<br>
${escapeHtml(orPlaceholder(localLaudo, memorialPlaceholders.place))}, ${escapeHtml(orPlaceholder(dataLaudo, memorialPlaceholders.date))}
</div>`;
}

/**
 * Columns are narrowed to those of the 'page' form before anything is printed, and titles and
 * cells both follow that one list, so they stay in the same order. Without rows the head still
 * prints, over an empty body.
 */
function renderTable<Row>(content: readonly ContentColumn<Row>[], rows: readonly Row[]): string {
  const columns = pickColumns(content, 'page');
  // Head and body share this function and differ in the tag alone, so titles are escaped and their
  // codes kept whole just like the cells.
  const renderRow = (cells: string[], tag: string) =>
    `<tr>${cells.map((cell) => `<${tag}>${keepCodesWhole(escapeHtml(cell))}</${tag}>`).join('')}</tr>`;
  const titles = columns.map(({ title }) => title);
  const lines = rows.map((row) =>
    renderRow(
      columns.map(({ print }) => print(row)),
      'td',
    ),
  );
  return `<table><thead>${renderRow(titles, 'th')}</thead><tbody>${lines.join('\n')}</tbody></table>`;
}

/**
 * Declared below the function that inserts it, which works because the page is built only when
 * called, after the module has loaded. Colours are kept in print through `print-color-adjust`,
 * since browsers may drop backgrounds otherwise and the white titles of the tables would be lost
 * on paper.
 */
const styles = `
@page { size: A4 portrait; margin: 2cm; }
* { box-sizing: border-box; }
body { margin: 0 auto; padding: 16px; max-width: 210mm; color: #222; font-family: Arial, sans-serif; font-size: 11pt; }
h1 { padding-bottom: 6px; border-bottom: 2px solid #1e40af; color: #1e40af; font-size: 16pt; text-align: center; }
h2 { margin: 22px 0 8px; color: #1e40af; font-size: 13pt; break-after: avoid; }
p { margin: 0 0 6px; line-height: 1.6; overflow-wrap: anywhere; }
.facts { display: grid; grid-template-columns: 1fr 1fr; gap: 6px 16px; margin: 0; }
.facts div { display: flex; gap: 8px; min-width: 0; }
.facts dt { flex: 0 0 auto; min-width: 140px; font-weight: bold; }
.facts dd { margin: 0; min-width: 0; overflow-wrap: anywhere; }
.totals { margin: 14px 0; padding: 10px 14px; border: 1px solid #1e40af; border-radius: 6px; background: #eff6ff; }
.totals p { margin: 0; }
table { width: 100%; border-collapse: collapse; font-size: 10pt; }
th, td { padding: 4px 6px; border: 1px solid #ccc; text-align: left; }
th { background: #1e40af; color: #fff; }
tr { break-inside: avoid; }
tbody tr:nth-child(even) { background: #f0f4ff; }
.origin { margin-top: 18px; break-inside: avoid; }
.signature { margin-top: 48px; text-align: center; line-height: 1.6; break-inside: avoid; }
.signature .line { width: 300px; margin: 0 auto 6px; border-top: 1px solid #222; }
footer { margin-top: 24px; padding-top: 6px; border-top: 1px solid #ccc; color: #666; font-size: 9pt; text-align: center; }
@media screen and (max-width: 640px) { .facts { grid-template-columns: 1fr; } table { display: block; overflow-x: auto; } }
@media print { body { padding: 0; max-width: none; } * { print-color-adjust: exact; -webkit-print-color-adjust: exact; } }
`;

/** Escaped text whose vertex codes stay in one line. */
export function keepCodesWhole(markup: string): string {
  // The input is already escaped, so the pieces go back unchanged and only codes gain a span.
  // Joined in order they give the same text again: 'vértice DMW7-M-0102, de' becomes plain text,
  // one wrapped code and plain text. Raw text must not be passed, as nothing is escaped here.
  return splitAtCodes(markup)
    .map(({ text, isCode }) => (isCode ? `<span style="white-space:nowrap">${text}</span>` : text))
    .join('');
}
