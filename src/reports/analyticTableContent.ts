/*
 * Decides what the analytic table says and leaves the drawing to its callers. A column is a
 * description with a heading, a width, a style name and a print function that turns one row into
 * finished text. The vertex columns are built per document because two headings depend on the
 * coordinate system, while the side columns are a constant. The property facts are pairs of label
 * and value, and their order is also their place in the grid.
 */
import {
  formatAreaBothUnits,
  formatCoordinate,
  formatDistance,
  formatPositiveOrDash,
} from '../core/format/format';
import { formatLatitudeDmsPrecise, formatLongitudeDmsPrecise } from '../core/format/formatAngle';
import {
  formatFusoSystemOrDash,
  formatPlace,
  formatTextOrDash,
  missingMark,
} from '../core/format/formatText';
import { spacedRegistrationLabels } from '../core/format/registrationLabels';
import type { DocumentContext, DocumentSegment, DocumentVertex } from '../core/memorial/documentContext';
import { pointHasGnssData } from '../core/survey/gnssSolution';
import { formatHeight } from '../core/survey/vertexHeights';
import { nameDegreeColumns } from '../core/systems/coordinateSystem';
import { describeProjection } from '../print/reportFacts';
import { unnamedNeighbour } from './confrontanteGroups';

/** What the analytic table states, as its PDF and its preview both show it. */

export interface AnalyticColumn<Row> {
  title: string;
  /** Points on paper. */
  width: number | '*' | { upTo: number };
  style: 'td' | 'tdC' | 'tdNum';
  /**
   * Can run more than once for a row, as when a fitted width is measured before the cell is
   * filled, so it must return the same text and change nothing.
   */
  print(row: Row): string;
  /** A phone has no room for it, and its facts stand in other columns. */
  isOnPaperOnly?: true;
}

/**
 * The numeric widths add up to 322 points and the fitted ones to at most 230. Of a page's 770 or
 * so, at least 218 remain for cell padding and the two degree columns.
 */
export function listVertexColumns({
  coordSystem,
}: DocumentContext): readonly AnalyticColumn<DocumentVertex>[] {
  const [latitude, longitude] = nameDegreeColumns(coordSystem.raw);
  return [
    { title: 'Vértice', width: { upTo: 150 }, style: 'tdC', print: ({ label }) => label },
    { title: 'E (m)', width: 74, style: 'tdNum', print: ({ e }) => formatCoordinate(e) },
    { title: 'N (m)', width: 80, style: 'tdNum', print: ({ n }) => formatCoordinate(n) },
    { title: 'Alt (m)', width: 40, style: 'tdNum', print: (vertex) => formatHeight(vertex) },
    { title: latitude, width: '*', style: 'tdNum', print: ({ lat }) => formatLatitudeDmsPrecise(lat) },
    { title: longitude, width: '*', style: 'tdNum', print: ({ lon }) => formatLongitudeDmsPrecise(lon) },
    {
      title: 'Sol. GNSS',
      width: { upTo: 80 },
      style: 'tdC',
      // A solution stored on a vertex without GNSS data is not shown; the mark takes its place.
      print: (vertex) => (pointHasGnssData(vertex) ? formatTextOrDash(vertex.solution) : missingMark),
    },
    { title: 'PDOP', width: 36, style: 'tdNum', print: ({ pdop }) => formatPositiveOrDash(pdop, 2) },
    { title: 'HRMS (m)', width: 46, style: 'tdNum', print: ({ hrms }) => formatPositiveOrDash(hrms, 3) },
    { title: 'VRMS (m)', width: 46, style: 'tdNum', print: ({ vrms }) => formatPositiveOrDash(vrms, 3) },
  ];
}

export const sideColumns: readonly AnalyticColumn<DocumentSegment>[] = [
  {
    title: 'Segmento',
    width: { upTo: 170 },
    style: 'tdC',
    // Labels P-1 and P-2 give "P-1 – P-2"; the spaced dash stands apart from hyphens inside the
    // labels.
    print: ({ fromLabel, toLabel }) => `${fromLabel} – ${toLabel}`,
  },
  {
    title: 'Vért. inicial',
    width: { upTo: 80 },
    style: 'tdC',
    print: ({ fromLabel }) => fromLabel,
    isOnPaperOnly: true,
  },
  {
    title: 'Vért. final',
    width: { upTo: 80 },
    style: 'tdC',
    print: ({ toLabel }) => toLabel,
    isOnPaperOnly: true,
  },
  { title: 'Distância', width: 70, style: 'tdNum', print: ({ distance }) => formatDistance(distance) },
  { title: 'Azimute', width: 96, style: 'tdNum', print: ({ azimuthDMS }) => azimuthDMS },
  {
    title: 'Confrontante',
    width: '*',
    style: 'td',
    // The operator is || because a blank name trims to an empty string, which ?? would let
    // through.
    print: ({ confrontante }) => confrontante.trim() || unnamedNeighbour,
  },
  { title: 'Observação', width: 130, style: 'td', print: () => missingMark, isOnPaperOnly: true },
];

/** Printed in rows of three; the one without a label only fills a place. */
export function listPropertyFacts(context: DocumentContext): [label: string, value: string][] {
  // Position counts: the 18 pairs fill six rows. The empty pair is the fifteenth and closes the
  // fifth row, so the technician and the two registrations share the last one. A fact added before
  // it shifts the rest.
  const { imovel, coordSystem, area, perimeter, vertices } = context;
  // Where utm is absent, the zone's row falls back to the mark, while the other two values arrive
  // ready to print. Zone 22 with meridian -51 prints as "22  ·  MC -51°".
  const { utm, scaleFactor, convergence } = describeProjection(context);
  return [
    ['Imóvel', formatTextOrDash(imovel.nomeImovel)],
    ['Proprietário', formatTextOrDash(imovel.proprietario)],
    ['CPF/CNPJ', formatTextOrDash(imovel.cpfCnpj)],
    ['Matrícula', formatTextOrDash(imovel.matricula)],
    ['Município/UF', formatPlace(imovel)],
    ['Comarca', formatTextOrDash(imovel.comarca)],
    ['Área', formatAreaBothUnits(area)],
    ['Perímetro', formatDistance(perimeter)],
    ['Nº de vértices', String(vertices.length)],
    ['Sistema', formatFusoSystemOrDash(coordSystem.raw)],
    ['Datum', formatTextOrDash(coordSystem.datum)],
    ['Fuso / MC', utm ? `${utm.zone}  ·  MC ${utm.meridian}°` : missingMark],
    ['Fator de escala (k)', scaleFactor],
    ['Convergência meridiana', convergence],
    ['', missingMark],
    ['Responsável técnico', formatTextOrDash(imovel.tecnico)],
    [spacedRegistrationLabels.crea, formatTextOrDash(imovel.crea)],
    [spacedRegistrationLabels.art, formatTextOrDash(imovel.art)],
  ];
}
