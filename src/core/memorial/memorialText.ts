/*
 * Sets the memorial as plain text: the property's facts, the boundary in sentences, the area, a
 * table of vertices and the signature. renderMemorialText gathers the lines of each section and
 * joins them once at the end, so a section that has nothing to say adds no line. Blank facts
 * become bracketed placeholders or, where they are optional, drop out. listBoundarySentences goes
 * the other way and cuts the boundary back out of the finished text, relying on the same title and
 * rule that were written into it.
 */
import { formatArea, formatCoordinate, formatDistance } from '../format/format';
import { replaceZoneWithFuso } from '../format/formatText';
import { formatCreaNumber, registrationLabels } from '../format/registrationLabels';
import type { MemorialModel, PropertyInfo } from '../records';
import { formatHeight } from '../survey/vertexHeights';
import { getVertexLabel } from '../survey/vertexNames';
import { describeVertexSources } from '../survey/vertexSources';
import { isNonBlank } from '../texts';
import { formatDeclaredArea } from './declaredArea';
import {
  describePerimeter,
  joinRuns,
  memorialPlaceholders,
  orPlaceholder,
  usualPerimeterEnding,
} from './memorialSentences';

/**
 * Also marks where the boundary's sentences end when listBoundarySentences reads the text back, so
 * it must stay a line of its own.
 */
const sectionRule = '─'.repeat(60);
const tableRule = '─'.repeat(70);
const signatureLine = '_'.repeat(40);
/**
 * Written as a heading and later searched for as a whole line; both uses must share this text.
 */
const boundaryTitle = 'DESCRIÇÃO DO PERÍMETRO';

export function renderMemorialText(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
): string {
  // A memorial without corners has no boundary to tell, so not even the headings are printed.
  if (model.vertices.length === 0) return '';
  // Used at the head and again in the opening sentence, so that both show the same name or the
  // same placeholder.
  const propertyName = orPlaceholder(info.nomeImovel, '[NOME DO IMÓVEL]');
  // A local grid, such as a total station's, has no system that could be named or filled in.
  const nameSystem = (label: string) =>
    isNonBlank(coordinateSystem) ? [`${label} ${replaceZoneWithFuso(coordinateSystem)}`] : [];
  // Each boundary sentence brings a blank line after it. That is why the area's section writes its
  // rule and title by hand: sectionHead would put a second blank line before the rule.
  return [
    'MEMORIAL DESCRITIVO',
    '',
    `IMÓVEL: ${propertyName}`,
    `PROPRIETÁRIO: ${orPlaceholder(info.proprietario, '[PROPRIETÁRIO]')}`,
    `CPF/CNPJ: ${orPlaceholder(info.cpfCnpj, '[CPF/CNPJ]')}`,
    `MATRÍCULA: ${orPlaceholder(info.matricula, '[MATRÍCULA]')}`,
    ...(isNonBlank(info.codigoIncra) ? [`CÓDIGO INCRA: ${info.codigoIncra}`] : []),
    `MUNICÍPIO/UF: ${orPlaceholder(info.municipio, '[MUNICÍPIO]')}/${orPlaceholder(info.uf, '[UF]')}`,
    `COMARCA: ${orPlaceholder(info.comarca, '[COMARCA]')}`,
    `TIPO DE SERVIÇO: ${orPlaceholder(info.tipoServico, '[TIPO DE SERVIÇO]')}`,
    ...nameSystem('SISTEMA DE COORDENADAS:'),
    ...sectionHead(boundaryTitle),
    ...describePerimeter(model.vertices, model.segments, {
      propertyName,
      ending: usualPerimeterEnding,
    }).flatMap((sentence) => [joinRuns(sentence), '']),
    sectionRule,
    '',
    'DADOS DA ÁREA',
    '',
    `Área Total: ${formatArea(model.area)}`,
    ...(isNonBlank(info.areaDeclared)
      ? [`Área Declarada: ${formatDeclaredArea(info.areaDeclared, model.area)}`]
      : []),
    `Perímetro Total: ${formatDistance(model.perimeter)}`,
    ...nameSystem('Sistema de Coordenadas:'),
    `Origem das coordenadas: ${describeVertexSources(
      model.vertices,
      model.segments.map(({ fromLabel }) => fromLabel),
    )}`,
    ...listCoordinates(model),
    ...listSignature(info),
  ].join('\n');
}

/** The sentences of the boundary, out of the whole text: the memorial's other forms have the rest in tables of their own. */
export function listBoundarySentences(memorialText: string): string[] {
  // Whole lines are compared, so a sentence that merely contains the title's words doesn't match.
  // The first rule after the title ends the boundary, and the blank lines between sentences are
  // dropped. An empty text gives an empty list.
  const lines = memorialText.split('\n');
  const afterTitle = lines.slice(lines.indexOf(boundaryTitle) + 1);
  return afterTitle.slice(0, afterTitle.indexOf(sectionRule)).filter(isNonBlank);
}

/**
 * The order must match the cells that listCoordinates builds for each vertex. These are least
 * widths: a longer name widens its column in the whole table.
 */
const vertexColumns: readonly TextColumn[] = [
  { title: 'Vértice', width: 10 },
  { title: 'Nome', width: 12 },
  { title: 'E (m)', width: 16, isNumber: true },
  { title: 'N (m)', width: 16, isNumber: true },
  { title: 'Altitude (m)', width: 14, isNumber: true },
];

function listCoordinates(model: MemorialModel): string[] {
  // The heading is laid out together with the rows, so they share widths; it is split off
  // afterwards only to set the rule beneath it. It is there even when no rows are.
  const [head, ...rows] = layTextTable(
    vertexColumns,
    model.vertices.map((vertex, i) => [
      getVertexLabel(model, i),
      vertex.name,
      formatCoordinate(vertex.e),
      formatCoordinate(vertex.n),
      formatHeight(vertex),
    ]),
  );
  return [...sectionHead('QUADRO DE COORDENADAS DOS VÉRTICES'), head!, tableRule, ...rows];
}

function listSignature(info: PropertyInfo): string[] {
  // Printed twice, beside its label and under the line for signing, so the placeholder is settled
  // once for both.
  const technician = orPlaceholder(info.tecnico, '[NOME DO TÉCNICO]');
  const technicianNumber = orPlaceholder(info.crea, memorialPlaceholders.number);
  return [
    ...sectionHead('RESPONSÁVEL TÉCNICO'),
    `Técnico Responsável: ${technician}`,
    `${registrationLabels.crea}: ${technicianNumber}`,
    `${registrationLabels.art}: ${orPlaceholder(info.art, memorialPlaceholders.number)}`,
    '',
    `${orPlaceholder(info.localLaudo, memorialPlaceholders.place)}, ${orPlaceholder(info.dataLaudo, memorialPlaceholders.date)}`,
    '',
    signatureLine,
    technician,
    formatCreaNumber(technicianNumber),
  ];
}

/**
 * Begins with a blank line, so the lines before it should not end with one.
 */
function sectionHead(title: string): string[] {
  return ['', sectionRule, '', title, ''];
}

/** A column of a table set in letters of one width. */
export interface TextColumn {
  title: string;
  /** In letters; a longer text widens it. */
  width: number;
  /** Texts stand on the left of their column, numbers on the right. */
  isNumber?: true;
}

/** The head and the rows, each a line of text. */
export function layTextTable(columns: readonly TextColumn[], rows: readonly (readonly string[])[]): string[] {
  // The titles count as a row, so a title longer than its column widens it too. Each row needs
  // exactly one cell per column: a missing or surplus one throws.
  const lines = [columns.map(({ title }) => title), ...rows];
  // Takes the larger of the set width and the longest cell: a column of 10 that holds a label of
  // 12 letters becomes 12 in every line.
  const widths = columns.map(({ width }, column) =>
    lines.reduce((widest, cells) => Math.max(widest, cells[column]!.length), width),
  );
  // "700.000,000" has 11 letters, so in a number column of 16 it gets 5 spaces before it; a text
  // would get them after it.
  const pad = (text: string, column: number) =>
    columns[column]!.isNumber ? text.padStart(widths[column]!) : text.padEnd(widths[column]!);
  return lines.map((cells) => cells.map(pad).join(' '));
}
