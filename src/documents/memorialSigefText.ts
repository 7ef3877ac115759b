/*
 * Builds the SIGEF memorial as a list of typed lines and derives both the plain text and the HTML
 * page from it, so their wording stays the same. The readiness check runs before any line is made,
 * and its error passes through both renderers. Small list functions supply each section's content
 * and leave out optional facts that are blank. Columns are made by padding with spaces, so they
 * line up only in a monospaced face, which is why the page puts the text in a `pre`.
 */
import { formatDeclaredArea } from '../core/declaredArea';
import type { DocumentContext } from '../core/documentContext';
import { escapeMemorialHtml } from '../core/escapeText';
import { formatArea, formatCoordinate, formatDistance } from '../core/format';
import type { SigefData } from '../core/records';
import { trimOrEmpty } from '../core/texts';
import { formatSigefHeights } from '../core/vertexHeights';
import { nameCompany, unnamedCompany } from '../print/companyIdentity';
import { keepCodesWhole } from './memorialHtml';
import {
  buildPerimeterDescription,
  formatPlaceAndDate,
  formatSigefCoordinateSystem,
  getSigefVertexLabel,
  tellSigefOrigin,
} from './memorialSigef';
import { findPositioningMethod, requireMemorialSigefReadiness } from './memorialSigefReadiness';

/** The memorial for SIGEF line by line, as text and as a page. */

/** One line of the memorial as plain text; its kind tells the typeset memorials how to print it. */
export type MemorialSigefLine =
  { kind: LineKind; text: string } | { kind: 'fact'; text: string; label: string; value: string };

/**
 * `fact` is absent because such a line must also carry its label and value; `factOf` builds it.
 */
export type LineKind =
  | 'title'
  /** Over the signature, from which no page parts it. */
  | 'closingTitle'
  | 'standard'
  | 'rule'
  | 'sentence'
  | 'tableRow'
  | 'signature'
  | 'signer';

const lineOf =
  (kind: LineKind) =>
  (text: string): MemorialSigefLine => ({ kind, text });

const sentence = lineOf('sentence');
const tableRow = lineOf('tableRow');
const signer = lineOf('signer');
/**
 * One shared object stands for the blank lines, so it must not be changed in place. Its kind is
 * `sentence`: a blank line is told by its empty text.
 */
const emptyLine = sentence('');

/**
 * `column` has to exceed the longest label, since `padEnd` adds nothing to a longer one. With 19,
 * `Tipo de Serviço:` (16 characters) is followed by three spaces. `label` keeps its colon.
 */
const factOf =
  (column: number) =>
  (label: string, value: string): MemorialSigefLine => ({
    kind: 'fact',
    text: label.padEnd(column) + value,
    label,
    value,
  });

/**
 * Adds no blank line after its content, so callers end `lines` with one where another section
 * follows.
 */
const section = (
  title: string,
  lines: readonly MemorialSigefLine[],
  kind: 'title' | 'closingTitle' = 'title',
): MemorialSigefLine[] => [
  lineOf('rule')('─'.repeat(70)),
  emptyLine,
  lineOf(kind)(title),
  emptyLine,
  ...lines,
];

/** The whole memorial; raises `MemorialSigefPendingError` while facts are missing. */
export function listMemorialSigefLines(
  context: DocumentContext,
  provided?: Partial<SigefData>,
): MemorialSigefLine[] {
  // Comes first so that missing facts stop the work before any text is built.
  const method = findPositioningMethod(requireMemorialSigefReadiness(context, provided));
  const sentences = buildPerimeterDescription(context).flatMap((text) => [sentence(text), emptyLine]);
  return [
    lineOf('title')('MEMORIAL DESCRITIVO'),
    lineOf('standard')('Padrão INCRA/SIGEF'),
    emptyLine,
    ...section('IDENTIFICAÇÃO DO IMÓVEL', [...listIdentification(context), emptyLine]),
    ...section('DADOS TOPOGRÁFICOS', [...listTopography(context, method), emptyLine]),
    ...section('DESCRIÇÃO DO PERÍMETRO', sentences),
    ...section('QUADRO DE COORDENADAS DOS VÉRTICES', [...listCoordinates(context), emptyLine]),
    ...section('RESPONSÁVEL TÉCNICO', listClosing(context), 'closingTitle'),
  ];
}

export function renderMemorialSigefText(context: DocumentContext, provided?: Partial<SigefData>): string {
  return listMemorialSigefLines(context, provided)
    .map(({ text }) => text)
    .join('\n');
}

/**
 * Code, comarca and service get a line only when filled in; the remaining facts are listed
 * regardless.
 */
function listIdentification({ imovel }: DocumentContext): MemorialSigefLine[] {
  const fact = factOf(19);
  const code = trimOrEmpty(imovel.codigoIncra);
  const comarca = trimOrEmpty(imovel.comarca);
  const service = trimOrEmpty(imovel.tipoServico);
  return [
    fact('Imóvel:', trimOrEmpty(imovel.nomeImovel)),
    fact('Proprietário:', trimOrEmpty(imovel.proprietario)),
    fact('CPF/CNPJ:', trimOrEmpty(imovel.cpfCnpj)),
    fact('Matrícula:', trimOrEmpty(imovel.matricula)),
    ...(code ? [fact('Código INCRA:', code)] : []),
    fact('Município/UF:', `${trimOrEmpty(imovel.municipio)}/${trimOrEmpty(imovel.uf)}`),
    ...(comarca ? [fact('Comarca:', comarca)] : []),
    ...(service ? [fact('Tipo de Serviço:', service)] : []),
  ];
}

function listTopography(context: DocumentContext, method: string | undefined): MemorialSigefLine[] {
  const fact = factOf(24);
  const declared = trimOrEmpty(context.imovel.areaDeclared);
  return [
    fact('Área calculada:', formatArea(context.area)),
    ...(declared ? [fact('Área declarada:', formatDeclaredArea(declared, context.area))] : []),
    fact('Perímetro calculado:', formatDistance(context.perimeter)),
    // No label and value in two columns: these values are too long.
    sentence(`Sistema de Coordenadas: ${formatSigefCoordinateSystem(context.coordSystem)}`),
    ...(method ? [sentence(`Método de Posicionamento: ${method}`)] : []),
  ];
}

function listCoordinates(context: DocumentContext): MemorialSigefLine[] {
  // 10 + 17 + 17 + 10 characters and three joining spaces make 57, the length of the rule under
  // the head. Padding never cuts, so a longer label shifts the rest of its row to the right.
  const row = (label: string, e: string, n: string, h: string) =>
    tableRow([label.padEnd(10), e.padStart(17), n.padStart(17), h.padStart(10)].join(' '));
  // Formatted for the whole list at once and read by index below, so the result must match the
  // vertices in order and number.
  const heights = formatSigefHeights(context.vertices);
  return [
    row('Vértice', 'E (m)', 'N (m)', 'Alt. (m)'),
    lineOf('rule')('─'.repeat(57)),
    ...context.vertices.map((vertex, i) =>
      row(
        getSigefVertexLabel(context, i),
        formatCoordinate(vertex.e),
        formatCoordinate(vertex.n),
        heights[i]!,
      ),
    ),
  ];
}

function listClosing({ imovel, vertices }: DocumentContext): MemorialSigefLine[] {
  const origin = tellSigefOrigin(vertices);
  const placeAndDate = formatPlaceAndDate(imovel);
  const crea = trimOrEmpty(imovel.crea);
  const art = trimOrEmpty(imovel.art);
  // Blank registrations drop out before joining, so no stray separator remains. With CREA 123
  // alone the line reads `CREA/CFT: 123`; with neither, the text is empty and its signer line is
  // omitted.
  const registrations = [crea && `CREA/CFT: ${crea}`, art && `ART/TRT: ${art}`].filter(Boolean).join('    ');
  return [
    ...(origin ? [sentence(origin), emptyLine] : []),
    ...(placeAndDate ? [sentence(placeAndDate)] : []),
    emptyLine,
    emptyLine,
    lineOf('signature')('_'.repeat(40)),
    signer(trimOrEmpty(imovel.tecnico)),
    ...(registrations ? [signer(registrations)] : []),
    signer('Responsável Técnico'),
  ];
}

export function renderMemorialSigefHtml(context: DocumentContext, provided?: Partial<SigefData>): string {
  const text = renderMemorialSigefText(context, provided);
  const company = nameCompany(context.empresa, unnamedCompany);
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
