/*
 * Builds the SIGEF memorial as a list of typed lines and turns that list into plain text or a
 * printable page. `listMemorialSigefLines` demands readiness first, then lays the sections one
 * after another, from the property's facts to the signature. The text form keeps just the `text`
 * of a line, and the page sets that same text in a `pre` block, so a wording changed in the list
 * reaches both. The remaining exports phrase single parts, such as the coordinate system, a
 * vertex's label or the place and date.
 */
import { escapeMemorialHtml } from '../../../core/format/escapeText';
import { formatArea, formatCoordinate, formatDistance } from '../../../core/format/format';
import { formatDeclaredArea } from '../../../core/memorial/declaredArea';
import type { DocumentContext } from '../../../core/memorial/documentContext';
import { describePerimeter, joinRuns, usualPerimeterEnding } from '../../../core/memorial/memorialSentences';
import { layTextTable, type TextColumn } from '../../../core/memorial/memorialText';
import type { SigefData } from '../../../core/records';
import { formatSigefHeights, tellSigefHeights } from '../../../core/survey/vertexHeights';
import { warnOfUnmeasuredGround } from '../../../core/survey/vertexSources';
import type { CoordinateSystemInfo } from '../../../core/systems/systemText';
import { trimOrEmpty } from '../../../core/texts';
import { listCredentials, nameCompany, unnamedCompany } from '../../../print/reportFacts';
import { keepCodesWhole } from '../memorialHtml';
import { findPositioningMethod, requireMemorialSigefReadiness } from './memorialSigefReadiness';

/** What the memorial for SIGEF says in each of its forms: typeset, line by line, as text and as a page. */

/** One line of the memorial as plain text; its kind tells the typeset memorials how to print it. */
export type MemorialSigefLine =
  { kind: LineKind; text: string } | { kind: 'fact'; text: string; label: string; value: string };

/**
 * `fact` is not among these kinds because such a line has a shape of its own, which carries label
 * and value apart as well as the padded text.
 */
export type LineKind =
  | 'title'
  /** Of the last section, which no page parts. */
  | 'closingTitle'
  | 'standard'
  | 'rule'
  | 'sentence'
  | 'tableRow'
  | 'signature'
  | 'signer';

const sentence = (text: string): MemorialSigefLine => ({ kind: 'sentence', text });
/**
 * One shared object stands for the blank lines of a memorial, so changing it in place would change
 * them all.
 */
const emptyLine = sentence('');
const rule = (length: number): MemorialSigefLine => ({ kind: 'rule', text: '─'.repeat(length) });

/** The whole memorial; raises `MemorialSigefPendingError` while facts are missing. */
export function listMemorialSigefLines(
  context: DocumentContext,
  provided?: Partial<SigefData>,
): MemorialSigefLine[] {
  // Readiness comes first, so a pending memorial raises before any section is built. The method
  // may still be undefined afterwards; its line is then left out.
  const method = findPositioningMethod(requireMemorialSigefReadiness(context, provided));
  // A blank line follows each sentence, the last one included, so this section needs no
  // `emptyLine` appended as its neighbours do.
  const sentences = buildPerimeterDescription(context).flatMap((text) => [sentence(text), emptyLine]);
  return [
    { kind: 'title', text: 'MEMORIAL DESCRITIVO' },
    { kind: 'standard', text: 'Padrão INCRA/SIGEF' },
    emptyLine,
    ...section('IDENTIFICAÇÃO DO IMÓVEL', [...listIdentification(context), emptyLine]),
    ...section('DADOS TOPOGRÁFICOS', [...listTopography(context, method), emptyLine]),
    ...section('DESCRIÇÃO DO PERÍMETRO', sentences),
    ...section('QUADRO DE COORDENADAS DOS VÉRTICES', [...listCoordinates(context), emptyLine]),
    ...section('RESPONSÁVEL TÉCNICO', listClosing(context), 'closingTitle'),
  ];
}

/**
 * Adds the rule and the title but nothing after the lines: content that another section follows
 * has to end in a blank line itself, or the next rule would stick to it.
 */
function section(
  title: string,
  lines: readonly MemorialSigefLine[],
  kind: 'title' | 'closingTitle' = 'title',
): MemorialSigefLine[] {
  return [rule(70), emptyLine, { kind, text: title }, emptyLine, ...lines];
}

/**
 * Lines are joined without a break at the end; the kinds play no part in this form.
 */
export function renderMemorialSigefText(context: DocumentContext, provided?: Partial<SigefData>): string {
  return listMemorialSigefLines(context, provided)
    .map(({ text }) => text)
    .join('\n');
}

function listIdentification({ imovel }: DocumentContext): MemorialSigefLine[] {
  // The longest label, `Tipo de Serviço:`, has 16 characters, so 19 leaves at least three blanks
  // before a value.
  return listFacts(19, [
    ['Imóvel:', trimOrEmpty(imovel.nomeImovel)],
    ['Proprietário:', trimOrEmpty(imovel.proprietario)],
    ['CPF/CNPJ:', trimOrEmpty(imovel.cpfCnpj)],
    ['Matrícula:', trimOrEmpty(imovel.matricula)],
    ['Código INCRA:', trimOrEmpty(imovel.codigoIncra)],
    ['Município/UF:', `${trimOrEmpty(imovel.municipio)}/${trimOrEmpty(imovel.uf)}`],
    ['Comarca:', trimOrEmpty(imovel.comarca)],
    ['Tipo de Serviço:', trimOrEmpty(imovel.tipoServico)],
  ]);
}

function listTopography(context: DocumentContext, method: string | undefined): MemorialSigefLine[] {
  // An empty declared area stays an empty string instead of being formatted, and `listFacts` then
  // drops its line.
  const declared = trimOrEmpty(context.imovel.areaDeclared);
  return [
    ...listFacts(24, [
      ['Área calculada:', formatArea(context.area)],
      ['Área declarada:', declared && formatDeclaredArea(declared, context.area)],
      ['Perímetro calculado:', formatDistance(context.perimeter)],
    ]),
    // No label and value in two columns: these values are too long.
    sentence(`Sistema de Coordenadas: ${formatSigefCoordinateSystem(context.coordSystem)}`),
    ...(method ? [sentence(`Método de Posicionamento: ${method}`)] : []),
  ];
}

/** Labels and values in two columns; a fact without a value is left out. */
function listFacts(
  valueColumn: number,
  facts: readonly [label: string, value: string][],
): MemorialSigefLine[] {
  // `padEnd` never shortens, so a label as long as the column would run straight into its value;
  // the column must be wider than the longest label.
  return facts
    .filter(([, value]) => value)
    .map(([label, value]) => ({ kind: 'fact', text: label.padEnd(valueColumn) + value, label, value }));
}

/**
 * With one blank between columns these widths make 57 characters. They are minimums: an
 * 11-character vertex code widens the table to 58.
 */
const vertexColumns: readonly TextColumn[] = [
  { title: 'Vértice', width: 10 },
  { title: 'E (m)', width: 17, isNumber: true },
  { title: 'N (m)', width: 17, isNumber: true },
  { title: 'Alt. (m)', width: 10, isNumber: true },
];

function listCoordinates(context: DocumentContext): MemorialSigefLine[] {
  // Heights are formatted for the whole list at once and matched to the vertices by index, so both
  // lists must keep the same order and length.
  const heights = formatSigefHeights(context.vertices);
  const [head, ...rows] = layTextTable(
    vertexColumns,
    context.vertices.map(({ e, n }, i) => [
      getSigefVertexLabel(context, i),
      formatCoordinate(e),
      formatCoordinate(n),
      heights[i]!,
    ]),
  ).map((text): MemorialSigefLine => ({ kind: 'tableRow', text }));
  // The first line of the laid table is its head. The rule takes its length from that line rather
  // than from the widths above, so it follows a widened column.
  return [head!, rule(head!.text.length), ...rows];
}

function listClosing({ imovel, vertices }: DocumentContext): MemorialSigefLine[] {
  const origin = tellSigefOrigin(vertices);
  const placeAndDate = formatPlaceAndDate(imovel);
  // Name and credentials may be empty and are filtered out below; the signature line and the role
  // are printed in any case.
  const signer = [
    trimOrEmpty(imovel.tecnico),
    listCredentials(imovel.crea, imovel.art).join('    '),
    'Responsável Técnico',
  ];
  // The remark on unmeasured positions or heights comes before place and date, with a blank line
  // of its own. Two more blank lines leave room to sign above the line.
  return [
    ...(origin ? [sentence(origin), emptyLine] : []),
    ...(placeAndDate ? [sentence(placeAndDate)] : []),
    emptyLine,
    emptyLine,
    { kind: 'signature', text: '_'.repeat(40) },
    ...signer.filter(Boolean).map((text): MemorialSigefLine => ({ kind: 'signer', text })),
  ];
}

/** The memorial for SIGEF as a page to print; raises `MemorialSigefPendingError` while facts are missing. */
export function renderMemorialSigefHtml(context: DocumentContext, provided?: Partial<SigefData>): string {
  // The text is made before any markup, so the pending error surfaces here and no half-built page
  // exists.
  const text = renderMemorialSigefText(context, provided);
  const company = nameCompany(context.empresa, unnamedCompany);
  // `pre-wrap` keeps the blanks that align the columns, yet lets long sentences wrap. The text is
  // escaped before `keepCodesWhole` gets it; the other way round, markup added there would be
  // escaped and shown as letters.
  return `<!DOCTYPE html>
<html lang="pt-BR">
<head>
<meta charset="UTF-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Memorial SIGEF/INCRA — ${escapeMemorialHtml(trimOrEmpty(context.imovel.nomeImovel))}</title>
<style>
@page { size: A4 portrait; margin: 20mm 20mm 25mm; }
* { box-sizing: border-box; }
body { margin: 0; background: #fff; color: #111; font-family: Arial, sans-serif; font-size: 11pt; }
main { max-width: 210mm; margin: 0 auto; padding: 20mm 20mm 25mm; }
header { margin-bottom: 16px; padding-bottom: 8px; border-bottom: 2px solid #111; text-align: center; }
header p { margin: 0; color: #444; font-size: 9pt; }
pre { margin: 0; font-family: "Courier New", monospace; font-size: 9pt; line-height: 1.6; white-space: pre-wrap; overflow-wrap: anywhere; }
/* On a phone the table's rows stay whole: 70 letters a line. */
@media screen and (max-width: 640px) { main { padding: 16px 12px; } pre { font-size: 2.2vw; } }
@media print { main { padding: 0; } }
</style>
</head>
<body>
<main>
<header><p>${escapeMemorialHtml(company)}</p></header>
<pre>${keepCodesWhole(escapeMemorialHtml(text))}</pre>
</main>
</body>
</html>`;
}

/**
 * UTM and geographic systems are joined from their known parts, and the absent ones are dropped,
 * so no empty place is left between commas. The meridian is compared with `undefined` rather than
 * tested for truth, which would also drop a 0. Anything else is printed as the survey gave it.
 */
export function formatSigefCoordinateSystem(system: CoordinateSystemInfo): string {
  if (system.projection === 'UTM') {
    return [
      system.datum,
      'Projeção UTM',
      system.zoneLabel && `Zona ${system.zoneLabel}`,
      system.meridianoCentral !== undefined && `MC ${system.meridianoCentral}°`,
    ]
      .filter(Boolean)
      .join(', ');
  }
  if (system.projection === 'GEO') {
    return [system.datum, 'Coordenadas Geográficas'].filter(Boolean).join(', ');
  }
  return system.raw;
}

/** One opening sentence and one for each side. */
export function buildPerimeterDescription({ imovel, segments, vertices }: DocumentContext): string[] {
  // `place` begins with its own comma because it follows the property's name directly: `"Fazenda
  // Boa Esperança", Município de Goiânia, Estado de GO`. `joinRuns` turns the runs of each
  // sentence into one string.
  return describePerimeter(vertices, segments, {
    propertyName: trimOrEmpty(imovel.nomeImovel),
    place: `, Município de ${trimOrEmpty(imovel.municipio)}, Estado de ${trimOrEmpty(imovel.uf)}`,
    ending: usualPerimeterEnding,
  }).map(joinRuns);
}

/** The label a SIGEF memorial prints for a vertex. */
export function getSigefVertexLabel(context: DocumentContext, index: number): string {
  // The side that starts at the vertex names it first, then the vertex itself, then its position,
  // so index 0 gives P1. `||` lets an empty label fall through like an absent one.
  return context.segments[index]?.fromLabel || context.vertices[index]?.label || `P${index + 1}`;
}

/** "Place, date." of those that are given; empty when neither is. */
export function formatPlaceAndDate(info: DocumentContext['imovel']): string {
  // Place and date give "Goiânia, 05 de março de 2027."; the place alone gives "Goiânia.", with no
  // comma left over.
  const parts = [trimOrEmpty(info.localLaudo), trimOrEmpty(info.dataLaudo)].filter(Boolean);
  return parts.length > 0 ? `${parts.join(', ')}.` : '';
}

/** Says where positions or heights were not measured; empty when all were. */
export function tellSigefOrigin(vertices: DocumentContext['vertices']): string {
  // Nothing is put between the two remarks, so the blank that parts them has to come with the
  // second. The outer `trim` removes it when the first is empty.
  return (warnOfUnmeasuredGround(vertices).trim() + tellSigefHeights(vertices)).trim();
}
