/*
 * Turns the bytes of a SIGEF memorial into survey points, boundaries and warnings for one parcel.
 * The PDF's text lines become vertex rows, the rows become closed parcels, and one parcel is
 * projected to UTM. When there are several and none has been chosen, the result asks the user
 * instead, and a second call with the chosen id finishes the import. Nothing is kept between the
 * two calls, so the second reads the document again.
 */
import { meanPoint, sidesOf } from '../../core/geometry/ring';
import type { ImportedBoundary, SurveyPoint } from '../../core/records';
import { untoldSolution } from '../../core/survey/gnssSolution';
import { nameUtmSystem } from '../../core/systems/systemText';
import { inferUtmZone, parseZoneLabel, sirgas2000LatLonToUtm } from '../../core/systems/utmCoordinates';
import { findSurveyZone } from '../normalize';
import {
  askUser,
  type ImportIssue,
  type ImportOptions,
  ImportParseError,
  type ImportResult,
} from '../results';
import { checkPointRanges } from '../surveyNotices';
import type { SigefMetadata } from './sigefPdfMetadata';
import { buildPdfParcels, type SigefPdfParcel } from './sigefPdfParcels';
import { collectVertexRows, type SigefVertexRow } from './sigefPdfRows';
import { type PdfTextLine, readPdfLines } from './sigefPdfText';

/**
 * A file of exactly this size, 20,971,520 bytes, is still accepted.
 */
const maxBytes = 20 * 1024 * 1024;

/** The parcel of a memorial descritivo that SIGEF generated. Throws an ImportParseError for any other PDF. */
export async function parseSigefPdf(
  bytes: Uint8Array,
  fileName: string,
  options: ImportOptions = {},
): Promise<ImportResult> {
  if (bytes.length === 0) throw new ImportParseError('EMPTY_FILE', 'O arquivo PDF está vazio.');
  if (bytes.length > maxBytes) {
    throw new ImportParseError('PDF_LIMIT_EXCEEDED', 'O PDF SIGEF ultrapassa o limite seguro de 20 MB.');
  }
  // The await stands inside the try, so a rejected read and an error thrown during conversion both
  // end up in the catch.
  try {
    return convertSigefMemorial(await readPdfLines(bytes), fileName, options);
  } catch (error) {
    // Errors that already carry a code and a message for the user pass unchanged; anything else is
    // reported as a file that cannot be opened.
    if (error instanceof ImportParseError) throw error;
    throw new ImportParseError(
      'CORRUPT_FILE',
      'Não foi possível abrir o PDF. Verifique se o arquivo está íntegro e não possui senha.',
    );
  }
}

/** From the text lines of each page. */
export function convertSigefMemorial(
  pages: readonly (readonly PdfTextLine[])[],
  fileName: string,
  options: ImportOptions = {},
): ImportResult {
  const rows = collectVertexRows(pages);
  if (rows.length === 0) {
    throw new ImportParseError(
      'NO_POINTS_FOUND',
      'Nenhum vértice foi encontrado. Use um Memorial Descritivo digital gerado pelo SIGEF/INCRA.',
    );
  }
  const parcels = buildPdfParcels(rows, pages);
  // A lone parcel is taken without asking. A given id skips the question but must still match,
  // even when there is just one parcel.
  if (parcels.length > 1 && options.pdfParcel === undefined) return buildParcelChoiceResult(parcels);
  return buildParcelResult(findParcel(parcels, options.pdfParcel), fileName, options);
}

/** The parcel with the id; without one the only parcel. */
function findParcel(parcels: readonly SigefPdfParcel[], wanted: string | undefined): SigefPdfParcel {
  const parcel = parcels.find(({ id }) => wanted === undefined || id === wanted);
  if (parcel) return parcel;
  throw new ImportParseError('NO_POINTS_FOUND', `A parcela "${wanted}" não foi encontrada no PDF.`);
}

function buildParcelResult(parcel: SigefPdfParcel, fileName: string, options: ImportOptions): ImportResult {
  // The zone is settled once for the whole parcel, because eastings from different zones cannot be
  // joined into one outline.
  const zone = resolveUtmZone(parcel.rows, options);
  const points = buildPdfPoints(parcel, zone);
  return {
    points,
    skipped: [],
    warnings: [
      ...conversionWarnings(zone, options.utmZone === undefined),
      ...zoneCrossingWarnings(parcel.rows, zone),
      ...metadataWarnings(parcel.metadata),
      ...checkPointRanges(points).warnings,
    ],
    errors: [],
    info: { name: parcel.metadata.prefilledInfo?.nomeImovel ?? fileName.replace(/\.pdf$/i, '') },
    detectedFormat: 'sigef-pdf',
    coordSystem: nameUtmSystem('SIRGAS 2000', zone),
    boundaries: buildPdfBoundaries(parcel, points),
    ...parcel.metadata,
    preserveVertexNames: true,
    sourceParcel: parcel.id,
  };
}

function buildParcelChoiceResult(parcels: readonly SigefPdfParcel[]): ImportResult {
  // Each row stands for one vertex, so the number of rows is the number of points.
  const pdfParcelOptions = parcels.map(({ id, name, rows }) => ({ id, name, pointCount: rows.length }));
  return askUser(
    'sigef-pdf',
    { needsPdfParcelSelection: true, pdfParcelOptions },
    { preserveVertexNames: true },
  );
}

function resolveUtmZone(rows: readonly SigefVertexRow[], { utmZone }: ImportOptions): string {
  if (utmZone === undefined) {
    const middle = meanPoint(rows.map(({ lon, lat }) => ({ x: lon, y: lat })));
    // The rows go along with the middle because the mean alone does not settle the hemisphere: a
    // parcel lying mostly north of the equator still gets a southern zone if a vertex lies south
    // of it.
    return findSurveyZone({ lat: middle.y, lon: middle.x }, rows);
  }
  const zone = parseZoneLabel(utmZone.trim());
  if (!zone) throw new ImportParseError('INVALID_NUMBER', `Zona UTM inválida: "${utmZone}".`);
  return zone;
}

function buildPdfPoints(parcel: SigefPdfParcel, zone: string): SurveyPoint[] {
  // Points keep the order of the rows, on which the boundaries rely. The parcel id pdf-1-a-1 gives
  // the point ids pdf_1_a_1_0, pdf_1_a_1_1 and so on.
  return parcel.rows.map((row, k) => {
    const { e, n } = sirgas2000LatLonToUtm(row.lat, row.lon, zone);
    return {
      id: `${parcel.id.replaceAll('-', '_')}_${k}`,
      name: row.fromCode,
      e,
      n,
      h: row.altitude,
      isEllipsoidal: true,
      solution: untoldSolution,
      pdop: 0,
      hrms: 0,
      vrms: 0,
    };
  });
}

/**
 * Side k starts at point k, which was made from row k, so the neighbour named in that row belongs
 * to this side. The last side returns to the first point.
 */
const buildPdfBoundaries = (parcel: SigefPdfParcel, points: readonly SurveyPoint[]): ImportedBoundary[] =>
  sidesOf(points).map(([from, to], k) => ({
    fromPointId: from.id,
    toPointId: to.id,
    confrontante: parcel.rows[k]?.confrontante,
  }));

function conversionWarnings(zone: string, isInferred: boolean): ImportIssue[] {
  const converted: ImportIssue = {
    code: 'LAT_LON_CONVERTED',
    message: `Coordenadas geodésicas SIRGAS 2000 convertidas para UTM (zona ${zone}).`,
  };
  const inferred: ImportIssue = {
    code: 'ZONE_ASSUMED',
    message: `Zona UTM ${zone} inferida pela longitude média da parcela. Confira se está correta.`,
  };
  return isInferred ? [converted, inferred] : [converted];
}

function zoneCrossingWarnings(rows: readonly SigefVertexRow[], zone: string): ImportIssue[] {
  // Longitude comes first here, while the conversion to UTM takes latitude first. The set keeps
  // the zones in the order in which the outline meets them.
  const zones = [...new Set(rows.map(({ lon, lat }) => inferUtmZone(lon, lat)))];
  if (zones.every((found) => found === zone)) return [];
  return [
    {
      code: 'ZONE_ASSUMED',
      message: `A parcela cruza limite de fuso ou hemisfério (${zones.join(', ')}). Todos os vértices foram convertidos na zona única ${zone}.`,
    },
  ];
}

function metadataWarnings({ prefilledInfo }: SigefMetadata): ImportIssue[] {
  // Each entry is either false or the name of a missing value, and the filter leaves the names.
  const missing = [
    !prefilledInfo?.nomeImovel && 'denominação',
    !prefilledInfo?.proprietario && 'proprietário',
    !prefilledInfo?.municipio && 'município/UF',
  ].filter(Boolean);
  if (missing.length === 0) return [];
  return [
    {
      code: 'PDF_METADATA_PARTIAL',
      message: `O PDF não informou ${missing.join(', ')}. Complete esses dados antes de exportar os documentos.`,
    },
  ];
}
