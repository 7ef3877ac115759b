import type { ZipEntry } from '../core/files/zip';
import { nameSurveyPoints } from '../core/survey/vertexNames';
import { isOnGlobe } from '../core/systems/coordinateSystem';
import { buildMemorialPdfWithFallback } from '../documents/exportMemorials';
import { captureProjectSatelliteImage, exportPlanPdf, exportPlantaSigefPdf } from '../documents/exportPlans';
import { renderMemorialHtml } from '../documents/memorials/memorialHtml';
import { renderPlanHtml } from '../documents/plans/classic/planClassic';
import { buildSigefPlanBackground } from '../documents/plans/sigef/sigefSurroundings';
import { buildPhotoReportPdf } from '../photos/simplePhotoReport';
import type { SatelliteCapture } from '../platform/pictures/satelliteCapture';
import { diagnoseProject } from '../quality/diagnosis/diagnosis';
import { renderDiagnosisHtml } from '../quality/diagnosis/diagnosisHtml';
import { summarizeGnssQuality } from '../quality/gnss/gnssQuality';
import { renderGnssReportHtml } from '../quality/gnss/gnssReportHtml';
import { findNeighbourParcels } from '../registries/neighbourParcels';
import { buildPerimeterCsv, buildPointsCsv } from './csvFiles';
import type { DrawnProperty, ExportProject } from './exportProject';
import { buildKml } from './kmlFile';
import type { PackageFileId } from './packages/deliveryPresets';
import { type ReportName, renderPhotoReport, renderReport } from './reportPdfs';

type Content = ZipEntry['content'];

export interface FileMaterials extends ExportProject {
  /** Of the ground; taken only when a file `needsPicture`. */
  capture: SatelliteCapture | null;
  /** Takes a sentence for the user on what the file lacks. */
  warn: (text: string) => void;
}

interface ProjectFile {
  /** After the property's file base. */
  ending: string;
  mimeType: string;
  needsPicture?: true;
  /** Answers nothing when this project can have no such document; `warn` has said why. */
  make: (materials: FileMaterials & { coordinateSystem: string }) => Content | undefined | Promise<Content>;
}

/** The SIGEF documents are made of answers that only their own forms ask for. */
export type ProjectFileId = Exclude<PackageFileId, 'sigef-ods' | 'memorial-sigef'>;

const pdf = 'application/pdf';

const reportFile = (name: ReportName, ending: string): ProjectFile => ({
  ending,
  mimeType: pdf,
  make: (materials) => renderReport(name, materials),
});

/** Every document of a project: what a package and a single download hold is the same file. */
export const projectFiles: Record<ProjectFileId, ProjectFile> = {
  'planta-pdf': {
    ending: '_PLANTA.pdf',
    mimeType: pdf,
    needsPicture: true,
    make: ({ polygon, info, coordinateSystem, companyInfo, capture }) =>
      exportPlanPdf(polygon, info, coordinateSystem, companyInfo, capture),
  },
  'memorial-pdf': {
    ending: '_MEMORIAL.pdf',
    mimeType: pdf,
    needsPicture: true,
    make: ({ polygon, info, coordinateSystem, companyInfo, memorial, capture }) =>
      buildMemorialPdfWithFallback(polygon, info, coordinateSystem, companyInfo, memorial, capture),
  },
  'planta-sigef-pdf': {
    ending: '_PLANTA_SIGEF.pdf',
    mimeType: pdf,
    make: ({ polygon, info, coordinateSystem, companyInfo, warn }) =>
      makeSigefPlan({ polygon, info, coordSystem: coordinateSystem, companyInfo }, warn),
  },
  'gnss-pdf': reportFile('gnss', '_RELATORIO_GNSS.pdf'),
  'laudo-pdf': reportFile('laudo', '_LAUDO_TECNICO.pdf'),
  'anuencia-pdf': reportFile('anuencia', '_ANUENCIA.pdf'),
  'requerimento-pdf': reportFile('requerimento', '_REQUERIMENTO.pdf'),
  'planta-html': {
    ending: '_PLANTA.html',
    mimeType: 'text/html',
    needsPicture: true,
    make: ({ polygon, info, coordinateSystem, companyInfo, capture }) =>
      renderPlanHtml(polygon, info, coordinateSystem, capture?.dataUrl, companyInfo, capture?.bbox),
  },
  'memorial-html': {
    ending: '_MEMORIAL.html',
    mimeType: 'text/html',
    make: ({ polygon, info, coordinateSystem, companyInfo, memorial }) =>
      renderMemorialHtml(polygon, info, coordinateSystem, memorial, companyInfo),
  },
  'memorial-txt': { ending: '_MEMORIAL.txt', mimeType: 'text/plain', make: ({ memorial }) => memorial },
  'perimetro-csv': {
    ending: '_PERIMETRO.csv',
    mimeType: 'text/csv',
    make: ({ polygon, coordinateSystem }) => buildPerimeterCsv(polygon, coordinateSystem),
  },
  'pontos-csv': {
    ending: '_PONTOS.csv',
    mimeType: 'text/csv',
    make: ({ parsedData, coordinateSystem }) => buildPointsCsv(parsedData.points, coordinateSystem),
  },
  kml: {
    ending: '.kml',
    mimeType: 'application/vnd.google-earth.kml+xml',
    make: ({ polygon, info, coordinateSystem, warn }) => {
      if (isOnGlobe(polygon, coordinateSystem)) return buildKml(polygon, info, coordinateSystem);
      warn('Não há KML deste projeto: as coordenadas são locais, e ele precisa delas num fuso UTM.');
      return undefined;
    },
  },
  'diagnostico-html': {
    ending: '_DIAGNOSTICO.html',
    mimeType: 'text/html',
    make: ({ polygon, info, companyInfo, coordinateSystem, parsedData }) => {
      const report = diagnoseProject({
        vertices: polygon.vertices,
        polygon,
        propertyInfo: info,
        companyInfo,
        confrontantes: polygon.segments.map(({ confrontante }) => confrontante),
        coordSystem: coordinateSystem,
        isZoneGuessed: parsedData.info.isZoneGuessed,
      });
      return renderDiagnosisHtml(report, info);
    },
  },
  'gnss-html': {
    ending: '_GNSS.html',
    mimeType: 'text/html',
    make: ({ parsedData, polygon, info }) =>
      renderGnssReportHtml(summarizeGnssQuality(nameSurveyPoints(parsedData.points, polygon)), info),
  },
  'fotos-pdf': {
    ending: '_FOTOS.pdf',
    mimeType: pdf,
    make: ({ parsedData, photos, info, companyInfo, polygon }) =>
      buildPhotoReportPdf(parsedData.points, photos, info, companyInfo, polygon),
  },
  'fotos-premium-pdf': {
    ending: '_RELATORIO_FOTOGRAFICO.pdf',
    mimeType: pdf,
    make: ({ parsedData, photos, info, companyInfo, polygon, coordinateSystem }) =>
      renderPhotoReport({
        points: parsedData.points,
        photos,
        info,
        companyInfo,
        coordinateSystem,
        polygon,
      }),
  },
};

/** Whether it is one of the documents that a package is opened for, which are also those that take time to make. */
export const isPdf = (id: ProjectFileId): boolean => projectFiles[id].mimeType === pdf;

/** A document's content, or nothing when the project can have none. Raises an error when it came out empty. */
export async function makeContent(id: ProjectFileId, materials: FileMaterials): Promise<Content | undefined> {
  const { coordinateSystem } = materials.parsedData.info;
  const content = await projectFiles[id].make({ ...materials, coordinateSystem });
  if (content?.length === 0) throw new Error(`${id} saiu vazio`);
  return content;
}

/** One document by itself; raises an error when there is none. */
export async function makeProjectFile(
  id: ProjectFileId,
  project: ExportProject,
  warn: (text: string) => void,
): Promise<Content> {
  const capture = projectFiles[id].needsPicture
    ? await captureProjectSatelliteImage(project.polygon, project.parsedData.info.coordinateSystem)
    : null;
  const content = await makeContent(id, { ...project, capture, warn });
  if (!content) throw new Error(`${id} não existe neste projeto`);
  return content;
}

/** The plan for SIGEF, with the public parcels around the property. `warn` takes a sentence on what it lacks. */
export async function makeSigefPlan(
  { polygon, info, companyInfo, coordSystem }: DrawnProperty,
  warn: (text: string) => void,
) {
  const { parcels, unread } = await findNeighbourParcels(polygon, coordSystem);
  // A sheet without neighbours would read as "nobody borders it".
  if (unread.length > 0) {
    warn(
      `Podem faltar confrontantes na Planta SIGEF: não foi possível ler ${unread.join(' e ')}. Baixe de novo com internet.`,
    );
  }
  const background = await buildSigefPlanBackground(polygon, coordSystem, parcels.length > 0);
  return exportPlantaSigefPdf(polygon, info, coordSystem, companyInfo, background, parcels);
}
