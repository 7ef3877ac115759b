import { buildDocumentContext, type DocumentContext } from '../core/documentContext';
import { packageFileBase, packageFileName, sanitizeFileBase } from '../core/fileNames';
import { nextTask } from '../core/nextTask';
import { emptySigefData, type SigefData } from '../core/records';
import { buildZipBlob, type ZipEntry } from '../core/zip';
import { exportMemorialSigefPdfWithFallback } from '../documents/exportMemorials';
import { captureProjectSatelliteImage } from '../documents/exportPlans';
import { renderMemorialSigefHtml, renderMemorialSigefText } from '../documents/memorialSigef';
import { checkMemorialSigefReadiness, pickMemorialSigefData } from '../documents/memorialSigefReadiness';
import type { FileDelivery } from '../platform/deliverFile';
import { logClientError } from '../platform/errorLog';
import { failureText, tellFailure } from '../platform/failureText';
import { summarizeGnssQuality } from '../quality/gnssQuality';
import {
  type AvailableData,
  type DeliveryPreset,
  labelOf,
  type PackageFileId,
  splitPresetFiles,
} from './deliveryPresets';
import type { ExportProject } from './exportProject';
import { type FileMaterials, isPdf, makeContent, type ProjectFileId, projectFiles } from './projectFiles';
import { buildSigefOds, buildSigefPendingText, checkSigefOdsRequirements } from './sigefOds';
import { describeSigefIssue, listPendingItems } from './sigefPendingItems';
import { listSigefGaps } from './sigefRows';

/** Answers a picture of the property's ground, or null. */
export type PictureTaker = typeof captureProjectSatelliteImage;

export interface DeliveryPackageRequest extends ExportProject {
  pkg: DeliveryPreset;
  sigefProvided?: SigefData;
  /** Put before every entry's name; a folder ends in "/". */
  prefix?: string;
  /** Receives the share of the work that is done, from 0 to 1. */
  onProgress?: (share: number) => void;
  takePicture?: PictureTaker;
}

/** Whether a SIGEF document went into a ZIP, and what SIGEF still misses in it. */
export type ZipDocumentStatus =
  | { type: 'included'; gaps?: string[] }
  | { type: 'pending'; pendentes: string[] }
  | { type: 'error'; msg: string };

/** What there is to say of a package once it is made. */
export interface PackageOutcome {
  /** Labels of the files that belong to the package but came out empty. */
  failedFiles: string[];
  /** What single documents lack. */
  warnings: string[];
  sheetStatus?: ZipDocumentStatus;
  memorialStatus?: ZipDocumentStatus;
}

export interface DeliveryPackageResult extends PackageOutcome {
  entries: ZipEntry[];
}

const isProjectFile = (id: PackageFileId): id is ProjectFileId => id in projectFiles;

const describeProject = ({ polygon, info, parsedData, companyInfo }: ExportProject): DocumentContext =>
  buildDocumentContext({ polygon, info, parsedData, companyInfo });

/** What the project has of the data that some documents are made of. */
export function findAvailableData(
  project: ExportProject,
  sigef: SigefData,
  context = describeProject(project),
): AvailableData {
  return {
    'has-photos': project.photos.size > 0,
    'has-gnss': summarizeGnssQuality(project.parsedData.points).hasGnssData,
    'has-sigef': checkSigefOdsRequirements(context, sigef).pronto,
    'has-sigef-memorial': checkMemorialSigefReadiness(context, pickMemorialSigefData(context, sigef)).pronto,
  };
}

/** The files of one delivery package, ready for `buildZipBlob`. */
export async function buildDeliveryPackage(request: DeliveryPackageRequest): Promise<DeliveryPackageResult> {
  const { pkg, sigefProvided = emptySigefData, prefix = '', onProgress, takePicture, ...project } = request;
  const context = describeProject(project);
  const available = findAvailableData(project, sigefProvided, context);
  const ids = splitPresetFiles(pkg, available)
    .included.map(({ id }) => id)
    .filter(isProjectFile);
  const total = 1 + ids.filter(isPdf).length;
  let done = 0;
  const onPart = () => {
    done += 1;
    onProgress?.(done / total);
  };
  const { entries, ...outcome } = await makePackageFiles(ids, project, onPart, takePicture);

  const fileBase = sanitizeFileBase(project.info.nomeImovel);
  const belongs = (wanted: PackageFileId) => pkg.files.some(({ id }) => id === wanted);
  const sheet = belongs('sigef-ods') ? await makeSigefSheet(context, sigefProvided, fileBase) : undefined;
  const memorial = belongs('memorial-sigef')
    ? await makeSigefMemorial(context, pickMemorialSigefData(context, sigefProvided), fileBase)
    : undefined;
  return {
    entries: [...entries, ...(sheet?.entries ?? []), ...(memorial?.entries ?? [])].map(
      ({ name, content }) => ({ name: prefix + name, content }),
    ),
    ...outcome,
    sheetStatus: sheet?.status,
    memorialStatus: memorial?.status,
  };
}

/** A package as the one file that the user gets. */
export async function buildPackageZip(
  request: DeliveryPackageRequest,
): Promise<PackageOutcome & { file: FileDelivery }> {
  const { entries, ...outcome } = await buildDeliveryPackage(request);
  if (entries.length === 0) throw new Error('nenhum documento do pacote pôde ser gerado');
  const file = {
    filename: packageFileName(request.info.nomeImovel, request.pkg.id),
    mimeType: 'application/zip',
    data: buildZipBlob(entries),
  };
  return { file, ...outcome };
}

/** Nothing when it can't be made: that must not cost the other documents. */
async function makeOrLeaveOut(
  id: ProjectFileId,
  materials: FileMaterials,
): Promise<ZipEntry['content'] | undefined> {
  try {
    return await makeContent(id, materials);
  } catch (error) {
    logClientError(`pacote sem ${id}: ${failureText(error)}`);
    return undefined;
  }
}

/** The files asked for, in this order; those without content are only named. */
async function makePackageFiles(
  ids: readonly ProjectFileId[],
  project: ExportProject,
  onPart: () => void,
  takePicture: PictureTaker = captureProjectSatelliteImage,
): Promise<Pick<DeliveryPackageResult, 'entries' | 'failedFiles' | 'warnings'>> {
  const fileBase = packageFileBase(project.info.nomeImovel);
  const coordinateSystem = project.parsedData.info.coordinateSystem;
  const warnings: string[] = [];
  const contents = new Map<ProjectFileId, ZipEntry['content']>();
  // One after another: what each is made of takes memory of its own.
  const makeFiles = async (
    wanted: readonly ProjectFileId[],
    capture: Awaited<ReturnType<PictureTaker>>,
  ): Promise<void> => {
    for (const id of wanted) {
      // Each starts in a task of its own, so that the screen can move in between.
      await nextTask();
      const warn = (text: string) => warnings.push(text);
      const content = await makeOrLeaveOut(id, { ...project, coordinateSystem, capture, warn });
      if (content) contents.set(id, content);
      if (isPdf(id)) onPart();
    }
  };
  const getPicture = async () => {
    const isNeeded = ids.some((id) => projectFiles[id].needsPicture);
    const capture = isNeeded ? await takePicture(project.polygon, coordinateSystem) : null;
    onPart();
    return capture;
  };

  // Sixty photos take most of the memory there is: their report is made before the others need some.
  const isPhotoReport = (id: ProjectFileId) => id === 'fotos-pdf';
  const [capture] = await Promise.all([getPicture(), makeFiles(ids.filter(isPhotoReport), null)]);
  await makeFiles(
    ids.filter((id) => !isPhotoReport(id)),
    capture,
  );
  return {
    entries: ids.flatMap((id) => {
      const content = contents.get(id);
      const folder = isPdf(id) ? '' : 'extras/';
      return content ? [{ name: folder + fileBase + projectFiles[id].ending, content }] : [];
    }),
    failedFiles: ids.filter((id) => !contents.has(id)).map(labelOf),
    warnings,
  };
}

/** By these marks the errors are found in a device's log. */
const logMarks = { sheet: '[DOC-3E]', memorial: '[DOC-7]' };

interface SigefEntries {
  entries: ZipEntry[];
  status: ZipDocumentStatus;
}

/** The filled SIGEF spreadsheet, or in its place the list of what it still lacks. */
async function makeSigefSheet(
  context: DocumentContext,
  sigef: SigefData,
  fileBase: string,
): Promise<SigefEntries> {
  const listPending = (items: readonly string[], error?: string): ZipEntry[] => [
    { name: 'documentos/PENDENCIAS-SIGEF.txt', content: buildSigefPendingText(items, error) },
  ];
  const requirements = checkSigefOdsRequirements(context, sigef);
  if (!requirements.pronto) {
    const pendentes = listPendingItems(requirements, describeSigefIssue);
    return { entries: listPending(pendentes), status: { type: 'pending', pendentes } };
  }
  try {
    const content = await buildSigefOds(context, sigef);
    const name = `documentos/planilha-sigef-${fileBase}.ods`;
    return {
      entries: [{ name, content }],
      status: { type: 'included', gaps: listSigefGaps(context, sigef) },
    };
  } catch (error) {
    console.error(`${logMarks.sheet} Erro ao gerar Planilha SIGEF:`, error);
    const msg = tellFailure(error, 'a planilha não pôde ser preenchida');
    return { entries: listPending([], msg), status: { type: 'error', msg } };
  }
}

/** The SIGEF memorial as page, text and PDF, or in their place the list of what it still lacks. */
async function makeSigefMemorial(
  context: DocumentContext,
  sigef: Partial<SigefData>,
  fileBase: string,
): Promise<SigefEntries> {
  const readiness = checkMemorialSigefReadiness(context, sigef);
  if (!readiness.pronto) {
    const pendentes = listPendingItems(readiness, ({ motivo }) => motivo);
    const lines = [
      'Preencha os campos obrigatórios para incluir o Memorial SIGEF/INCRA no próximo ZIP:',
      '',
      ...pendentes.map((item) => `• ${item}`),
    ];
    return { entries: [listMemorialPending(lines)], status: { type: 'pending', pendentes } };
  }
  try {
    const name = `documentos/memorial-sigef-incra-${fileBase}`;
    const pdf = await exportMemorialSigefPdfWithFallback(context, sigef);
    if (pdf.length === 0) throw new Error('o PDF saiu vazio');
    const entries = [
      { name: `${name}.html`, content: renderMemorialSigefHtml(context, sigef) },
      { name: `${name}.txt`, content: renderMemorialSigefText(context, sigef) },
      { name: `${name}.pdf`, content: pdf },
    ];
    return { entries, status: { type: 'included' } };
  } catch (error) {
    console.error(`${logMarks.memorial} Erro ao gerar Memorial SIGEF:`, error);
    const msg = tellFailure(error, 'o memorial não pôde ser montado');
    return {
      entries: [listMemorialPending([`Erro ao gerar: ${msg}`])],
      status: { type: 'error', msg },
    };
  }
}

function listMemorialPending(lines: readonly string[]): ZipEntry {
  const content = ['MEMORIAL SIGEF/INCRA — PENDÊNCIAS', '', ...lines, ''].join('\n');
  return { name: 'documentos/PENDENCIAS-MEMORIAL-SIGEF.txt', content };
}
