/*
 * Composes the memorial as a list of lines, each with its plain text and a kind. Section builders
 * gather facts, sentences, table rows and the closing, and one function joins them in order after
 * the readiness check has passed. The plain-text memorial joins the texts and ignores the kinds,
 * while a typeset one can use the kinds to choose how a line is drawn. Blank facts are dropped on
 * the way, so the number of lines varies with the data.
 */
import { formatDeclaredArea } from '../../../core/declaredArea';
import type { DocumentContext } from '../../../core/documentContext';
import { formatArea, formatCoordinate, formatDistance } from '../../../core/format';
import type { SigefData } from '../../../core/records';
import { trimOrEmpty } from '../../../core/texts';
import { layTextTable, type TextColumn } from '../../../core/textTable';
import { formatSigefHeights } from '../../../core/vertexHeights';
import { listCredentials } from '../../../print/reportFacts';
import {
  buildPerimeterDescription,
  formatPlaceAndDate,
  formatSigefCoordinateSystem,
  getSigefVertexLabel,
  tellSigefOrigin,
} from './memorialSigef';
import { findPositioningMethod, requireMemorialSigefReadiness } from './memorialSigefReadiness';

/** The memorial for SIGEF line by line. */

/** One line of the memorial as plain text; its kind tells the typeset memorials how to print it. */
export type MemorialSigefLine =
  { kind: LineKind; text: string } | { kind: 'fact'; text: string; label: string; value: string };

/**
 * Facts are not listed here because they need a label and a value besides the text.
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
 * One shared object stands for every gap, so lines must not be changed in place.
 */
const emptyLine = sentence('');
const rule = (length: number): MemorialSigefLine => ({ kind: 'rule', text: '─'.repeat(length) });

/** Labels and values in two columns; a fact without a value is left out. */
function listFacts(
  valueColumn: number,
  facts: readonly [label: string, value: string][],
): MemorialSigefLine[] {
  // An empty value drops the whole line. Otherwise the label is padded to the column: with 19,
  // `Imóvel:` has 7 characters and gets 12 spaces before its value. The parts are kept unpadded as
  // well, for printing in real columns.
  return facts
    .filter(([, value]) => value)
    .map(([label, value]) => ({ kind: 'fact', text: label.padEnd(valueColumn) + value, label, value }));
}

/**
 * The title comes third, behind the rule and a gap. Code that splits the list at `closingTitle`
 * thus leaves those two lines with the section before.
 */
function section(
  title: string,
  lines: readonly MemorialSigefLine[],
  kind: 'title' | 'closingTitle' = 'title',
): MemorialSigefLine[] {
  return [rule(70), emptyLine, { kind, text: title }, emptyLine, ...lines];
}

/** The whole memorial; raises `MemorialSigefPendingError` while facts are missing. */
export function listMemorialSigefLines(
  context: DocumentContext,
  provided?: Partial<SigefData>,
): MemorialSigefLine[] {
  const method = findPositioningMethod(requireMemorialSigefReadiness(context, provided));
  // A gap follows each sentence, the last one included, so this section needs no `emptyLine` added
  // below as the ones before it do.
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
 * Raises the same error as the list does while facts are missing, so no partial text is returned.
 */
export function renderMemorialSigefText(context: DocumentContext, provided?: Partial<SigefData>): string {
  return listMemorialSigefLines(context, provided)
    .map(({ text }) => text)
    .join('\n');
}

function listIdentification({ imovel }: DocumentContext): MemorialSigefLine[] {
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
  // When blank, this is an empty string and `declared && …` stays empty, which makes `listFacts`
  // leave the fact out without formatting it.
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

const vertexColumns: readonly TextColumn[] = [
  { title: 'Vértice', width: 10 },
  { title: 'E (m)', width: 17, isNumber: true },
  { title: 'N (m)', width: 17, isNumber: true },
  { title: 'Alt. (m)', width: 10, isNumber: true },
];

function listCoordinates(context: DocumentContext): MemorialSigefLine[] {
  // One height per vertex, looked up by the vertex's position below.
  const heights = formatSigefHeights(context.vertices);
  // The table comes back as lines of text, the head first and then the vertices. They are split
  // here so that a rule as long as the head can be put between them.
  const [head, ...rows] = layTextTable(
    vertexColumns,
    context.vertices.map(({ e, n }, i) => [
      getSigefVertexLabel(context, i),
      formatCoordinate(e),
      formatCoordinate(n),
      heights[i]!,
    ]),
  ).map((text): MemorialSigefLine => ({ kind: 'tableRow', text }));
  return [head!, rule(head!.text.length), ...rows];
}

function listClosing({ imovel, vertices }: DocumentContext): MemorialSigefLine[] {
  const origin = tellSigefOrigin(vertices);
  const placeAndDate = formatPlaceAndDate(imovel);
  // Blank parts are filtered out below. Without credentials the joined list is an empty string, so
  // the role follows the name directly.
  const signer = [
    trimOrEmpty(imovel.tecnico),
    listCredentials(imovel.crea, imovel.art).join('    '),
    'Responsável Técnico',
  ];
  // The origin brings its own gap, while the place and date rely on the two gaps that follow in
  // any case and leave space for signing.
  return [
    ...(origin ? [sentence(origin), emptyLine] : []),
    ...(placeAndDate ? [sentence(placeAndDate)] : []),
    emptyLine,
    emptyLine,
    { kind: 'signature', text: '_'.repeat(40) },
    ...signer.filter(Boolean).map((text): MemorialSigefLine => ({ kind: 'signer', text })),
  ];
}
