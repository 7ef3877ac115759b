/*
 * Turns the text of a KML document into survey points. The parsed document is reduced to raw rows,
 * either its marked points or the vertices of its outlines, and these rows are then normalized
 * into points with a zone and warnings. Choosing the rows is a step of its own that takes a parsed
 * document and also returns the notices about what was left out. A text that can't be parsed or
 * gives no rows throws, while rows that all prove invalid still give a result, with an error in
 * it.
 */
import { parseKml } from '../../core/files/kmlShapes';
import { hasExtension } from '../../core/format/fileNames';
import { countOf } from '../../core/format/format';
import { nameUtmSystem } from '../../core/systems/systemText';
import { importFormatRows } from '../formats';
import { normalizeRawPoints } from '../normalize';
import type { RawPoint } from '../rawPoints';
import { type ImportIssue, ImportParseError, noticeNoPoints, type TextImporter } from '../results';
import { checkPointRanges } from '../surveyNotices';
import {
  countAreas,
  countOutlines,
  hasUnreadOutlines,
  listMarkedPoints,
  listOutlineVertices,
  listPlacemarks,
} from './kmlPlacemarks';

export const kmlImporter: TextImporter = {
  id: 'kml',
  label: 'KML (Google Earth)',
  extensions: importFormatRows.kml.extensions,

  // The scores compete with those of the other importers. A root element written with a prefix, as
  // in "<kml:kml", doesn't match the search, so such a text is recognized by its file name alone,
  // with 0.7.
  canParse(text, fileName) {
    const start = text.search(/<kml[\s>]/i);
    const isNamedKml = hasExtension(fileName, kmlImporter.extensions);
    if (start >= 0 && isNamedKml) return 0.99;
    if (start >= 0 && /xmlns/i.test(text.slice(start))) return 0.95;
    return isNamedKml ? 0.7 : 0;
  },

  parse(text, _fileName, options) {
    const document = parseKml(text);
    if (!document) {
      throw new ImportParseError('CORRUPT_FILE', 'O arquivo KML está corrompido ou mal formado.');
    }
    const { rows, warnings: notices } = readKmlPlacemarks(document);
    if (rows.length === 0) {
      throw new ImportParseError(
        'NO_POINTS_FOUND',
        'Nenhum ponto (Placemark) foi encontrado no arquivo KML.',
      );
    }
    const { points, warnings, invalidIndices, usedZone } = normalizeRawPoints(rows, {
      utmZone: options.utmZone,
      parserId: 'kml',
    });
    // The invalid indices point into the rows, so the rows must keep their order and number until
    // here. A system chosen by the user goes before the one named from the zone.
    return {
      points,
      skipped: invalidIndices.flatMap((i) => rows[i] ?? []),
      warnings: [...warnings, ...notices, ...checkPointRanges(points).warnings],
      errors: noticeNoPoints(points, 'Nenhum ponto válido foi encontrado no KML.'),
      detectedFormat: 'kml',
      coordSystem: options.coordSystem ?? (usedZone && nameUtmSystem('WGS84', usedZone)),
      isDatumAssumed: usedZone !== undefined && !options.coordSystem,
    };
  },
};

/** Fewer corners make no perimeter. */
const fewestCorners = 3;

/**
 * The marked points; a document without enough of them for a perimeter gives the vertices of its lines and areas, if
 * there are more.
 */
export function readKmlPlacemarks(document: Document): { rows: RawPoint[]; warnings: ImportIssue[] } {
  const placemarks = listPlacemarks(document);
  const marked = listMarkedPoints(placemarks);
  // Two pins and four vertices give the outline; two pins and two vertices give the pins. Without
  // any pins the vertices are returned however few they are, even none, which the caller has to
  // handle.
  const vertices = marked.length < fewestCorners ? listOutlineVertices(placemarks) : [];
  if (marked.length > 0 && vertices.length < fewestCorners) {
    return {
      rows: restoreSurveyNames(marked),
      warnings: hasUnreadOutlines(placemarks) ? [unreadOutlines] : [],
    };
  }
  const outlineCount = countOutlines(placemarks);
  return {
    rows: vertices,
    warnings: [
      ...(marked.length > 0 ? [noticeUnreadPoints(marked.length)] : []),
      ...(outlineCount > 1 ? [noticeOutlines(outlineCount, countAreas(placemarks) > 1)] : []),
    ],
  };
}

/** "P1 (M-01)" is what this program's own KML calls the vertex M-01. */
function restoreSurveyNames(points: RawPoint[]): RawPoint[] {
  // A label counts only when its number is the point's place in the list: "P2 (M-07)" in second
  // place gives M-07, in third place nothing.
  const names = points.map(({ name }, i) => {
    const [label, surveyName] = /^(P\d+)(?: \((.+)\))?$/s.exec(String(name))?.slice(1) ?? [];
    return label === `P${i + 1}` ? (surveyName ?? label) : undefined;
  });
  // One name that doesn't fit leaves all names as they were, so a list is never renamed in part.
  return names.every(Boolean) ? points.map((point, i) => ({ ...point, name: names[i] })) : points;
}

const unreadOutlines: ImportIssue = {
  code: 'INCOMPLETE_FILE',
  message:
    'O arquivo também tem linhas ou áreas, que ficaram de fora: havendo pontos marcados, só eles são lidos. Para importar um contorno, salve-o sozinho num KML.',
};

const noticeUnreadPoints = (count: number): ImportIssue => ({
  code: 'INCOMPLETE_FILE',
  message: `O arquivo também tem ${countOf(count, 'ponto marcado', 'pontos marcados')}, que não ${count === 1 ? 'entrou' : 'entraram'}: foi lido o contorno.`,
});

/** The map reads areas one by one. */
const noticeOutlines = (count: number, hasSeveralAreas: boolean): ImportIssue => ({
  code: 'CAD_MULTIPLE_BOUNDARIES',
  message: `O arquivo tem ${count} contornos (linhas, áreas ou furos), lidos como uma só lista de pontos. ${
    hasSeveralAreas
      ? 'Para usar uma das áreas, toque em "Desenhar no Satélite" e importe o arquivo pelas camadas: o mapa lê cada uma em separado. Ou deixe'
      : 'Na seleção do perímetro, deixe'
  } só os vértices que formam a poligonal.`,
});
