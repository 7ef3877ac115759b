import { formatArea, formatCoordinate, formatDistance } from '../../core/format/format';
import { formatLatitudeDms, formatLongitudeDms } from '../../core/format/formatAngle';
import {
  formatPlace,
  formatTextOrDash,
  missingMark,
  replaceZoneWithFuso,
} from '../../core/format/formatText';
import { formatDeclaredArea } from '../../core/memorial/declaredArea';
import type { MemorialModel, MemorialSegment, PropertyInfo, SurveyPoint } from '../../core/records';
import { formatHeight } from '../../core/survey/vertexHeights';
import { getVertexLabel } from '../../core/survey/vertexNames';
import {
  isOnGlobe,
  nameDegreeColumns,
  readCoordinateSystem,
  surveyToLatLon,
} from '../../core/systems/coordinateSystem';
import { type OptionalText, trimOrEmpty } from '../../core/texts';
import { describeSheetProjection } from '../../print/reportFacts';

/**
 * What the memorial descritivo states, for all its forms: a new fact or column is one row here. The forms are the
 * themed PDF, its preview on the screen, the page to print, and the plain PDF that needs no layout engine.
 */
type MemorialForm = 'themed' | 'preview' | 'page' | 'plain';

export type MemorialFact = [label: string, value: string];

/** What each form calls the fact, or all of them; a form that has no name for it leaves it out. */
type FactRow = [names: string | Partial<Record<MemorialForm, string>>, value: OptionalText];

/** The property, its owner, and where it is registered. */
export function listMemorialFacts(info: PropertyInfo, system: string, form: MemorialForm): MemorialFact[] {
  const { codigoIncra, tipoServico } = info;
  const ownerAndClient = 'Proprietário/Contratante';
  // Only the themed form has a place for it that may stay empty.
  const givenCode = trimOrEmpty(codigoIncra) ? 'Código INCRA' : undefined;
  return pickFacts(form, [
    ['Imóvel', info.nomeImovel],
    [
      { themed: ownerAndClient, preview: ownerAndClient, page: 'Proprietário', plain: 'Proprietário' },
      info.proprietario,
    ],
    ['CPF/CNPJ', info.cpfCnpj],
    ['Matrícula', info.matricula],
    [{ page: givenCode }, codigoIncra],
    ['Município/UF', formatPlace(info)],
    ['Comarca', info.comarca],
    [{ themed: 'Código INCRA', preview: 'Código INCRA' }, codigoIncra],
    [{ themed: 'Tipo de serviço', preview: 'Tipo de serviço' }, tipoServico],
    [{ page: 'Tipo de Serviço', plain: 'Tipo de Serviço' }, tipoServico],
    [{ preview: 'Sistema de coordenadas' }, system],
    [{ page: 'Sist. Coord.', plain: 'Sistema de Coord.' }, replaceZoneWithFuso(system)],
    [{ plain: givenCode }, codigoIncra],
  ]);
}

/** What was measured and computed; the plain form has room for four. */
export function listMemorialFigures(
  model: MemorialModel,
  { areaDeclared }: PropertyInfo,
  system: string,
  form: MemorialForm,
): MemorialFact[] {
  const { utm, scaleFactor, convergence } = describeSheetProjection(system, model.centroid);
  const declaredArea = areaDeclared && formatDeclaredArea(areaDeclared, model.area);
  const declared = declaredArea ? 'Área Declarada' : undefined;
  return pickFacts(form, [
    [{ themed: 'Área', preview: 'Área', page: 'Área Total', plain: 'Área Total' }, formatArea(model.area)],
    [{ page: declared }, declaredArea],
    [
      { themed: 'Perímetro', preview: 'Perímetro', page: 'Perímetro Total', plain: 'Perímetro' },
      formatDistance(model.perimeter),
    ],
    [{ plain: declared }, declaredArea],
    [{ themed: 'Nº de vértices' }, String(model.vertices.length)],
    [{ themed: 'Sistema' }, replaceZoneWithFuso(system).replace(/\s*\/\s*/g, ' · ')],
    [{ themed: 'Fuso / MC' }, utm && `${utm.zone} · ${utm.meridian}°`],
    [{ themed: 'Fator K' }, scaleFactor],
    [{ themed: 'Convergência γ' }, convergence],
  ]);
}

function pickFacts(form: MemorialForm, rows: readonly FactRow[]): MemorialFact[] {
  return rows.flatMap(([names, value]): MemorialFact[] => {
    const label = typeof names === 'string' ? names : names[form];
    return label ? [[label, formatTextOrDash(value)]] : [];
  });
}

/** Points on paper, or a share of what is left. */
export type PaperWidth = number | 'auto' | '*';

/** Of the themed memorial. */
export interface MemorialColumn<Row, Width = PaperWidth | { from: number; upTo: number }> {
  title: string;
  /** Between two limits a column is as wide as its texts. */
  width: Width;
  style: 'td' | 'tdC' | 'tdNum';
  /** A phone has no room for it. */
  isOnPaperOnly?: true;
  print: (row: Row) => string;
}

interface ColumnLooks {
  themed: Omit<MemorialColumn<never>, 'print'>;
  page: { title: string };
  /** Its widths in millimetres. */
  plain: { title: string; width: number };
}

/** A column as the forms set it that have it; the preview shows the themed ones. */
export type ContentColumn<Row> = Partial<ColumnLooks> & { print: (row: Row) => string };

export function pickColumns<Row, Form extends keyof ColumnLooks>(
  columns: readonly ContentColumn<Row>[],
  form: Form,
): (ColumnLooks[Form] & { print: (row: Row) => string })[] {
  return columns.flatMap((column) => {
    const look = column[form] as ColumnLooks[Form] | undefined;
    return look ? [{ ...look, print: column.print }] : [];
  });
}

export type MemorialVertex = SurveyPoint & { label: string };

export function listMemorialVertices(model: MemorialModel): MemorialVertex[] {
  return model.vertices.map((vertex, i) => ({ ...vertex, label: getVertexLabel(model, i) }));
}

export function listMemorialVertexColumns(
  model: MemorialModel,
  systemText: string,
): ContentColumn<MemorialVertex>[] {
  const system = readCoordinateSystem(systemText);
  const [latitude, longitude] = nameDegreeColumns(systemText);
  // A survey that isn't placed in the world, on a total station's own grid, has no degrees.
  const isPlaced = isOnGlobe(model, systemText);
  return [
    {
      print: ({ label }) => label,
      themed: { title: 'Vért.', width: { from: 26, upTo: 110 }, style: 'tdC' },
      page: { title: 'Vértice' },
      plain: { title: 'V', width: 14 },
    },
    { print: ({ name }) => name, page: { title: 'Nome' }, plain: { title: 'Nome', width: 28 } },
    {
      print: ({ e }) => formatCoordinate(e),
      themed: { title: 'E (m)', width: 70, style: 'tdNum' },
      page: { title: 'E (m)' },
      plain: { title: 'E (m)', width: 42 },
    },
    {
      print: ({ n }) => formatCoordinate(n),
      themed: { title: 'N (m)', width: 74, style: 'tdNum' },
      page: { title: 'N (m)' },
      plain: { title: 'N (m)', width: 42 },
    },
    {
      print: (vertex) => formatHeight(vertex),
      themed: { title: 'Alt (m)', width: 38, style: 'tdNum' },
      page: { title: 'Altitude (m)' },
      plain: { title: 'Alt. (m)', width: 26 },
    },
    {
      print: (vertex) => (isPlaced ? formatLatitudeDms(surveyToLatLon(vertex, system).lat) : missingMark),
      themed: { title: latitude, width: '*', style: 'tdNum', isOnPaperOnly: true },
    },
    {
      print: (vertex) => (isPlaced ? formatLongitudeDms(surveyToLatLon(vertex, system).lon) : missingMark),
      themed: { title: longitude, width: '*', style: 'tdNum', isOnPaperOnly: true },
    },
  ];
}

/** The themed memorial names a side's azimuth before its length, the others after it. */
export const memorialSideColumns: readonly ContentColumn<MemorialSegment>[] = [
  {
    print: ({ fromLabel, toLabel }) => `${fromLabel} – ${toLabel}`,
    themed: { title: 'Segmento', width: { from: 40, upTo: 200 }, style: 'tdC' },
  },
  {
    print: ({ fromLabel, toLabel }) => `${fromLabel}→${toLabel}`,
    page: { title: 'Segmento' },
    plain: { title: 'Segmento', width: 30 },
  },
  { print: ({ azimuthDMS }) => azimuthDMS, themed: { title: 'Azimute', width: 'auto', style: 'tdNum' } },
  {
    print: ({ distance }) => formatDistance(distance),
    themed: { title: 'Distância', width: 'auto', style: 'tdNum' },
    page: { title: 'Distância' },
    plain: { title: 'Distância', width: 28 },
  },
  {
    print: ({ azimuthDMS }) => azimuthDMS,
    page: { title: 'Azimute' },
    plain: { title: 'Azimute', width: 28 },
  },
  {
    print: ({ confrontante }) => formatTextOrDash(confrontante),
    themed: { title: 'Confrontante', width: '*', style: 'td' },
    page: { title: 'Confrontante' },
    plain: { title: 'Confrontante', width: 66 },
  },
];
