/*
 * Defines the documents that the export screen offers one by one, each as a row with its look, the
 * ending and MIME type of its file, and a `make` function that builds the content. Nothing is
 * built while the rows are listed: `make` runs later with the open project and its coordinate
 * system, and returns the data directly or as a promise. The maps and plans fetch their picture
 * first and hand it to the renderer. `listExportRows` returns the fixed rows, with the photo rows
 * added at the end when there are photos.
 */
import type { RowAccent } from '../delivery/ExportDownloadRow';
import { buildMemorialPdfWithFallback } from '../documents/memorialPdfs';
import { renderPlanHtml } from '../documents/planClassic';
import { captureProjectSatelliteImage, exportPlanPdf, exportPlantaSigefPdf } from '../documents/planPdfs';
import { buildSigefPlanBackground } from '../documents/sigefSurroundings';
import { buildPhotoReportPdf } from '../photos/simplePhotoReport';
import type { FileDelivery } from '../platform/deliverFile';
import { buildSatelliteImage, vertexToLatLon } from '../platform/satelliteCapture';
import { waitForPicture } from '../platform/waitForPicture';
import { findNeighbourParcels } from '../registries/neighbourParcels';
import type { IconName } from '../ui/icons';
import { buildKml, buildPerimeterCsv, buildPointsCsv } from './exchangeFiles';
import type { ExportProject } from './exportProject';
import {
  exportAnuenciaPdf,
  exportGnssReportPdf,
  exportLaudoTecnicoPdf,
  exportPhotoReportPdf,
  exportRequerimentoPdf,
} from './reportExports';

/**
 * `satisfies` checks every pair against `RowAccent` but keeps the five keys known to the compiler,
 * so a misspelt `accents.reprot` does not compile. A `Record<string, RowAccent>` annotation would
 * let it through.
 */
const accents = {
  memorial: ['#1e3a8a', '#bfdbfe'],
  plan: ['#134e4a', '#99f6e4'],
  report: ['#4c1d95', '#ddd6fe'],
  data: ['#334155', '#e2e8f0'],
  photo: ['#831843', '#fbcfe8'],
} satisfies Record<string, RowAccent>;

/** One document that the export screen offers by itself. */
export interface ExportRow {
  icon: IconName;
  label: string;
  sub: string;
  accent: RowAccent;
  /** After the property's file base. */
  fileEnding: string;
  mimeType: string;
  /**
   * Gets the whole project and picks what it needs. Callers have to await the result, since some
   * rows return plain text at once and others a promise. A `warn` does not stop the download; to
   * fail, a row throws or rejects.
   */
  make: (
    project: ExportProject,
    coordSystem: string,
    /** Says beside the download what the document lacks. */
    warn: (text: string) => void,
  ) => FileDelivery['data'] | Promise<FileDelivery['data']>;
}

/**
 * Spares the PDF rows their MIME type. `Omit` makes it an error to pass one, so a row made here
 * cannot contradict its type.
 */
function pdfRow(row: Omit<ExportRow, 'mimeType'>): ExportRow {
  return { ...row, mimeType: 'application/pdf' };
}

/**
 * The order here is the order on the screen. The endings have to stay distinct, because they are
 * all that tells apart the files of one property: `_PLANTA.pdf`, `_PLANTA.html` and
 * `_PLANTA_SIGEF.pdf` share the same base.
 */
const fixedRows: readonly ExportRow[] = [
  pdfRow({
    icon: 'document',
    label: 'Memorial Descritivo (PDF)',
    sub: 'Documento vetorial para impressão e assinatura',
    accent: accents.memorial,
    fileEnding: '_MEMORIAL.pdf',
    make: async ({ polygon, info, companyInfo, memorial }, coordSystem) => {
      // The picture is awaited before the PDF is begun, because the builder takes it as a finished
      // argument.
      const capture = await captureProjectSatelliteImage(polygon, coordSystem);
      return buildMemorialPdfWithFallback(polygon, info, coordSystem, companyInfo, memorial, capture);
    },
  }),
  pdfRow({
    icon: 'map-polygon',
    label: 'Planta Topográfica (PDF)',
    sub: 'Layout A4 paisagem com satélite e carimbo',
    accent: accents.plan,
    fileEnding: '_PLANTA.pdf',
    make: async ({ polygon, info, companyInfo }, coordSystem) => {
      const capture = await captureProjectSatelliteImage(polygon, coordSystem);
      return exportPlanPdf(polygon, info, coordSystem, companyInfo, capture);
    },
  }),
  {
    icon: 'map-polygon',
    label: 'Planta Topográfica (HTML)',
    sub: 'Versão web — abrir no browser e imprimir',
    accent: accents.plan,
    fileEnding: '_PLANTA.html',
    mimeType: 'text/html',
    make: async ({ polygon, info, companyInfo }, coordSystem) => {
      // The HTML plan asks for its own picture by latitude and longitude, so the vertices are
      // converted from the project's coordinate system first.
      const ground = vertexToLatLon(polygon.vertices, coordSystem);
      // The image and its bounding box come from the same picture and must be passed on together,
      // or the drawing would not match the ground behind it. Without a picture both are undefined
      // and the plan is still rendered.
      const picture = await waitForPicture(buildSatelliteImage(ground, 550, 200));
      return renderPlanHtml(polygon, info, coordSystem, picture?.dataUrl, companyInfo, picture?.bbox);
    },
  },
  pdfRow({
    icon: 'map-polygon',
    label: 'Planta SIGEF (PDF)',
    sub: 'Padrão SIGEF A4 — satélite, confrontantes CAR/SIGEF e coordenadas',
    accent: accents.plan,
    fileEnding: '_PLANTA_SIGEF.pdf',
    make: async ({ polygon, info, companyInfo }, coordSystem, warn) => {
      // The neighbours are looked up first because both later steps depend on them: the background
      // is told whether there are any, and the sheet receives the list itself.
      const { parcels, unread } = await findNeighbourParcels(polygon, coordSystem);
      // A sheet without neighbours would read as "nobody borders it".
      if (unread.length > 0) {
        // Names the registries that could not be read: with `unread` as `['CAR', 'SIGEF']` the
        // text says "CAR e SIGEF". The plan is made all the same, with the parcels that were
        // found.
        warn(
          `Podem faltar confrontantes na planta: não foi possível ler ${unread.join(' e ')}. Baixe de novo com internet.`,
        );
      }
      const background = await buildSigefPlanBackground(polygon, coordSystem, parcels.length > 0);
      return exportPlantaSigefPdf(polygon, info, coordSystem, companyInfo, background, parcels);
    },
  }),
  pdfRow({
    icon: 'gnss',
    label: 'Relatório de Qualidade GNSS/RTK (PDF)',
    sub: 'Indicadores GNSS por vértice + resumo técnico',
    accent: accents.report,
    fileEnding: '_RELATORIO_GNSS.pdf',
    // This report and the three after it take the parsed survey besides the polygon, but no
    // coordinate system and no picture, so nothing has to be awaited here.
    make: ({ polygon, info, parsedData, companyInfo }) =>
      exportGnssReportPdf(polygon, info, parsedData, companyInfo),
  }),
  pdfRow({
    icon: 'shield-search',
    label: 'Laudo Técnico (PDF)',
    sub: 'Parecer técnico do levantamento, sujeito à conferência',
    accent: accents.report,
    fileEnding: '_LAUDO_TECNICO.pdf',
    make: ({ polygon, info, parsedData, companyInfo }) =>
      exportLaudoTecnicoPdf(polygon, info, parsedData, companyInfo),
  }),
  pdfRow({
    icon: 'folder-doc',
    label: 'Anuência de Confrontantes (PDF)',
    sub: 'Modelo para coleta de assinaturas dos confrontantes',
    accent: accents.report,
    fileEnding: '_ANUENCIA.pdf',
    make: ({ polygon, info, parsedData, companyInfo }) =>
      exportAnuenciaPdf(polygon, info, parsedData, companyInfo),
  }),
  pdfRow({
    icon: 'document',
    label: 'Requerimento / Ofício (PDF)',
    sub: 'Peça formal com linhas para preencher',
    accent: accents.report,
    fileEnding: '_REQUERIMENTO.pdf',
    make: ({ polygon, info, parsedData, companyInfo }) =>
      exportRequerimentoPdf(polygon, info, parsedData, companyInfo),
  }),
  {
    icon: 'document',
    label: 'Memorial Descritivo (TXT)',
    sub: 'Texto simples para edição',
    accent: accents.memorial,
    fileEnding: '_MEMORIAL.txt',
    mimeType: 'text/plain',
    // The text is already in the project and goes out unchanged.
    make: ({ memorial }) => memorial,
  },
  {
    icon: 'layers',
    label: 'Coordenadas do Perímetro (CSV)',
    sub: 'Planilha com vértices, azimutes e distâncias',
    accent: accents.data,
    fileEnding: '_PERIMETRO.csv',
    mimeType: 'text/csv',
    make: ({ polygon }, coordSystem) => buildPerimeterCsv(polygon, coordSystem),
  },
  {
    icon: 'gnss',
    label: 'Todos os Pontos (CSV)',
    sub: 'Tabela completa com qualidade GNSS',
    accent: accents.data,
    fileEnding: '_PONTOS.csv',
    mimeType: 'text/csv',
    // Takes the points of the parsed survey, whereas the perimeter table above is made from the
    // polygon.
    make: ({ parsedData }, coordSystem) => buildPointsCsv(parsedData.points, coordSystem),
  },
  {
    icon: 'satellite',
    label: 'Polígono (KML)',
    sub: 'Para Google Earth e Google Maps',
    accent: accents.data,
    fileEnding: '.kml',
    mimeType: 'application/vnd.google-earth.kml+xml',
    make: ({ polygon, info }, coordSystem) => buildKml(polygon, info, coordSystem),
  },
];

/**
 * Kept apart from the fixed rows because they are offered just when the project has photos. The
 * count serves the label; the photos themselves are read from the project at the time of the
 * download.
 */
function listPhotoRows(photoCount: number): ExportRow[] {
  return [
    pdfRow({
      icon: 'camera',
      label: 'Relatório Fotográfico (PDF)',
      sub: `${photoCount} ${photoCount === 1 ? 'foto' : 'fotos'} vinculadas aos vértices`,
      accent: accents.photo,
      fileEnding: '_FOTOS.pdf',
      make: ({ parsedData, photos, info, companyInfo, polygon }) =>
        buildPhotoReportPdf(parsedData.points, photos, info, companyInfo, polygon),
    }),
    pdfRow({
      icon: 'camera',
      label: 'Relatório Fotográfico Premium (PDF)',
      sub: 'Foto + mini satélite por vértice — uma página por foto',
      accent: accents.photo,
      fileEnding: '_RELATORIO_FOTOGRAFICO.pdf',
      // Unlike the plainer photo report above, this one also needs the coordinate system. Its
      // ending differs too, so both can be saved for the same property.
      make: ({ parsedData, photos, info, companyInfo, polygon }, coordSystem) =>
        exportPhotoReportPdf(parsedData.points, photos, info, companyInfo, coordSystem, polygon),
    }),
  ];
}

/** The documents offered one by one, in the order of the screen. */
export function listExportRows(photoCount: number): readonly ExportRow[] {
  // Without photos the shared `fixedRows` array itself is returned, not a copy, which is why the
  // result is readonly: a caller that sorted it in place would change the list for everyone.
  return photoCount > 0 ? [...fixedRows, ...listPhotoRows(photoCount)] : fixedRows;
}
