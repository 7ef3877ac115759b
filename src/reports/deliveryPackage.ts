import { buildDocumentContext, type DocumentContext } from '../core/documentContext';
import { packageFileBase } from '../core/fileNames';
import { nextTask } from '../core/nextTask';
import type { SigefData } from '../core/records';
import { nameSurveyPoints } from '../core/vertexNames';
import type { ZipEntry } from '../core/zip';
import { renderMemorialHtml } from '../documents/memorialPage';
import { buildMemorialPdfWithFallback } from '../documents/memorialPdfs';
import type { RequirementIssue } from '../documents/memorialSigefReadiness';
import { renderPlanHtml } from '../documents/planClassic';
import { captureProjectSatelliteImage, exportPlanPdf } from '../documents/planPdfs';
import { buildPhotoReportPdf } from '../photos/simplePhotoReport';
import { failureText } from '../platform/failureText';
import type { SatelliteCapture } from '../platform/satelliteCapture';
import { renderDiagnosisHtml, renderGnssReportHtml } from '../quality/analysisHtml';
import { diagnoseProject } from '../quality/diagnosis';
import { summarizeGnssQuality } from '../quality/gnssQuality';
import { type DeliveryPreset, type PresetFileId, splitPresetFiles } from './deliveryPresets';
import { buildKml, buildPerimeterCsv, buildPointsCsv } from './exchangeFiles';
import { listPendingItems } from './exportHelpers';
import type { ExportProject } from './exportProject';
import { buildSigefOds, buildSigefPendingText, checkSigefOdsRequirements } from './sigefOds';

/** Receives the share of the work that is done, from 0 to 1. */
export type ReportProgress = (share: number) => void;

export interface DeliveryPackageRequest extends ExportProject {
  pkg: DeliveryPreset;
  sigefProvided?: SigefData;
  /** Put before every entry's name; a folder ends in "/". */
  prefix?: string;
  onProgress?: ReportProgress;
  takePicture?: PictureTaker;
}

/** Answers a picture of the property's ground, or null. */
export type PictureTaker = typeof captureProjectSatelliteImage;

export interface DeliveryPackageResult {
  entries: ZipEntry[];
  /** Why a complete SIGEF spreadsheet could not be made. */
  sigefError?: string;
  /** Labels of the files that belong to the package but came out empty. */
  failedFiles: string[];
}

/** Whether a SIGEF document went into a ZIP. */
export type ZipDocumentStatus =
  { type: 'included' } | { type: 'pending'; pendentes: string[] } | { type: 'error'; msg: string };

type Content = ZipEntry['content'];

interface Materials extends ExportProject {
  coordSystem: string;
  capture: SatelliteCapture | null;
}

/** Name and contents of each file, in the order of the ZIP. */
const packageFiles: readonly {
  id: Exclude<PresetFileId, 'sigef-ods'>;
  name: (fileBase: string) => string;
  make: (materials: Materials) => Content | Promise<Content>;
}[] = [
  {
    id: 'planta-pdf',
    name: (base) => `${base}_PLANTA.pdf`,
    make: ({ polygon, info, coordSystem, companyInfo, capture }) =>
      exportPlanPdf(polygon, info, coordSystem, companyInfo, capture),
  },
  {
    id: 'memorial-pdf',
    name: (base) => `${base}_MEMORIAL.pdf`,
    make: ({ polygon, info, coordSystem, companyInfo, memorial, capture }) =>
      buildMemorialPdfWithFallback(polygon, info, coordSystem, companyInfo, memorial, capture),
  },
  {
    id: 'planta-html',
    name: (base) => `extras/${base}_PLANTA.html`,
    make: ({ polygon, info, coordSystem, companyInfo, capture }) =>
      renderPlanHtml(polygon, info, coordSystem, capture?.dataUrl, companyInfo, capture?.bbox),
  },
  {
    id: 'memorial-html',
    name: (base) => `extras/${base}_MEMORIAL.html`,
    make: ({ polygon, info, coordSystem, companyInfo, memorial }) =>
      renderMemorialHtml(polygon, info, coordSystem, memorial, companyInfo),
  },
  { id: 'memorial-txt', name: (base) => `extras/${base}_MEMORIAL.txt`, make: ({ memorial }) => memorial },
  {
    id: 'perimetro-csv',
    name: (base) => `extras/${base}_PERIMETRO.csv`,
    make: ({ polygon, coordSystem }) => buildPerimeterCsv(polygon, coordSystem),
  },
  {
    id: 'pontos-csv',
    name: (base) => `extras/${base}_PONTOS.csv`,
    make: ({ parsedData, coordSystem }) => buildPointsCsv(parsedData.points, coordSystem),
  },
  {
    id: 'kml',
    name: (base) => `extras/${base}.kml`,
    make: ({ polygon, info, coordSystem }) => buildKml(polygon, info, coordSystem),
  },
  {
    id: 'diagnostico-html',
    name: (base) => `extras/${base}_DIAGNOSTICO.html`,
    make: ({ polygon, info, companyInfo, coordSystem }) => {
      const confrontantes = polygon.segments.map(({ confrontante }) => confrontante);
      const { vertices } = polygon;
      return renderDiagnosisHtml(
        diagnoseProject({ vertices, polygon, propertyInfo: info, companyInfo, confrontantes, coordSystem }),
        info,
      );
    },
  },
  {
    id: 'gnss-html',
    name: (base) => `extras/${base}_GNSS.html`,
    make: ({ parsedData, polygon, info }) =>
      renderGnssReportHtml(summarizeGnssQuality(nameSurveyPoints(parsedData.points, polygon)), info),
  },
  {
    id: 'fotos-pdf',
    name: (base) => `${base}_FOTOS.pdf`,
    make: ({ parsedData, photos, info, companyInfo, polygon }) =>
      buildPhotoReportPdf(parsedData.points, photos, info, companyInfo, polygon),
  },
];

const takesTime = (id: PresetFileId) => id.endsWith('-pdf');

/** Turns finished parts into a share of the whole: the satellite picture, each PDF and `more` parts. */
export function countParts(ids: readonly PresetFileId[], more: number, onProgress?: ReportProgress) {
  const total = 1 + ids.filter(takesTime).length + more;
  let done = 0;
  return () => {
    done += 1;
    onProgress?.(done / total);
  };
}

/** The files asked for; those without content are only named in `empty`. */
export async function makePackageFiles(
  ids: readonly PresetFileId[],
  project: ExportProject,
  fileBase: string,
  onPart: () => void,
  takePicture: PictureTaker = captureProjectSatelliteImage,
): Promise<{ entries: ZipEntry[]; empty: PresetFileId[] }> {
  const coordSystem = project.parsedData.info.coordinateSystem;
  const makeFiles = (isWanted: (id: PresetFileId) => boolean, capture: SatelliteCapture | null) =>
    Promise.all(
      packageFiles
        .filter(({ id }) => ids.includes(id) && isWanted(id))
        .map(async ({ id, name, make }) => {
          // Each starts in a task of its own, so that the screen can move in between.
          await nextTask();
          const content = await make({ ...project, coordSystem, capture });
          if (takesTime(id)) onPart();
          return { id, entry: { name: name(fileBase), content } };
        }),
    );
  const getPicture = async () => {
    const isNeeded = ids.includes('planta-pdf') || ids.includes('planta-html');
    const capture = isNeeded ? await takePicture(project.polygon, coordSystem) : null;
    onPart();
    return capture;
  };

  // Sixty photos take most of the memory there is: their report is made before the others need some.
  const isPhotoReport = (id: PresetFileId) => id === 'fotos-pdf';
  const [capture, photoReport] = await Promise.all([getPicture(), makeFiles(isPhotoReport, null)]);
  const made = [...(await makeFiles((id) => !isPhotoReport(id), capture)), ...photoReport];
  return {
    entries: made.filter(({ entry }) => entry.content.length > 0).map(({ entry }) => entry),
    empty: made.filter(({ entry }) => entry.content.length === 0).map(({ id }) => id),
  };
}

/** The filled SIGEF spreadsheet, or in its place the list of what it still lacks. */
export async function makeSigefSheetEntry(
  context: DocumentContext,
  sigef: SigefData,
  fileBase: string,
  describeIssue: (issue: RequirementIssue) => string,
): Promise<{ entry: ZipEntry; status: ZipDocumentStatus }> {
  const requirements = checkSigefOdsRequirements(context, sigef);
  if (!requirements.pronto) {
    const pendentes = listPendingItems(requirements, describeIssue);
    return { entry: listSigefPending(pendentes), status: { type: 'pending', pendentes } };
  }
  try {
    const content = await buildSigefOds(context, sigef);
    const name = `documentos/planilha-sigef-${fileBase}.ods`;
    return { entry: { name, content }, status: { type: 'included' } };
  } catch (error) {
    console.error('[DOC-3E] Erro ao gerar Planilha SIGEF:', error);
    const msg = failureText(error);
    return { entry: listSigefPending([], msg), status: { type: 'error', msg } };
  }
}

function listSigefPending(items: readonly string[], error?: string): ZipEntry {
  return { name: 'documentos/PENDENCIAS-SIGEF.txt', content: buildSigefPendingText(items, error) };
}

/** The files of one delivery package, ready for `buildZipBlob`. */
export async function buildDeliveryPackage(request: DeliveryPackageRequest): Promise<DeliveryPackageResult> {
  const { pkg, sigefProvided, prefix = '', onProgress, takePicture, ...project } = request;
  const { polygon, info, parsedData, companyInfo, photos } = project;
  const fileBase = packageFileBase(info.nomeImovel);
  const { hasGnssData } = summarizeGnssQuality(parsedData.points);
  const { included } = splitPresetFiles(pkg, photos.size > 0, hasGnssData);
  const ids = included.map(({ id }) => id);
  const { entries, empty } = await makePackageFiles(
    ids,
    project,
    fileBase,
    countParts(ids, 0, onProgress),
    takePicture,
  );

  let sigefError: string | undefined;
  if (pkg.files.some(({ id }) => id === 'sigef-ods')) {
    if (sigefProvided) {
      const context = buildDocumentContext({ polygon, info, parsedData, companyInfo });
      const { entry, status } = await makeSigefSheetEntry(
        context,
        sigefProvided,
        fileBase,
        ({ campo, motivo }) => `${campo}: ${motivo}`,
      );
      entries.push(entry);
      if (status.type === 'error') sigefError = status.msg;
    } else {
      entries.push(
        listSigefPending([
          'Dados SIGEF não informados — acesse a tela de Exportação e preencha a seção SIGEF',
        ]),
      );
    }
  }
  return {
    entries: entries.map(({ name, content }) => ({ name: prefix + name, content })),
    sigefError,
    failedFiles: included.filter(({ id }) => empty.includes(id)).map(({ label }) => label),
  };
}
