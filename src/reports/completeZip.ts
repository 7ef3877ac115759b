/*
 * Gathers a project's plan, memorial, data files and SIGEF documents into one ZIP and tells how
 * the two SIGEF documents fared. The ordinary files are made first, and an empty plan or memorial
 * stops everything before any SIGEF work begins. The SIGEF memorial is gentler: if data is missing
 * or its making fails, a text file with the reasons takes its place and the ZIP is still built.
 * Its status goes back to the caller next to the file, so the outcome can be shown without opening
 * the ZIP.
 */
import { buildDocumentContext, type DocumentContext } from '../core/documentContext';
import { packageFileBase, packageFileName, sanitizeFileBase } from '../core/fileNames';
import type { SigefData } from '../core/records';
import { buildZipBlob, type ZipEntry } from '../core/zip';
import { exportMemorialSigefPdfWithFallback } from '../documents/memorialPdfs';
import { renderMemorialSigefHtml, renderMemorialSigefText } from '../documents/memorialSigef';
import { checkMemorialSigefReadiness, pickMemorialSigefData } from '../documents/memorialSigefReadiness';
import type { FileDelivery } from '../platform/deliverFile';
import { failureText } from '../platform/failureText';
import {
  countParts,
  makePackageFiles,
  makeSigefSheetEntry,
  type ReportProgress,
  type ZipDocumentStatus,
} from './deliveryPackage';
import type { PresetFileId } from './deliveryPresets';
import { describeSigefIssue, listPendingItems } from './exportHelpers';
import type { ExportProject } from './exportProject';

/**
 * A finished ZIP does not mean that both SIGEF documents are in it: read the two statuses as well.
 */
export interface CompleteZip {
  file: FileDelivery;
  sheetStatus: ZipDocumentStatus;
  memorialStatus: ZipDocumentStatus;
}

const mainFiles: readonly PresetFileId[] = ['planta-pdf', 'memorial-pdf'];
const otherFiles: readonly PresetFileId[] = [
  'planta-html',
  'memorial-html',
  'memorial-txt',
  'perimetro-csv',
  'pontos-csv',
  'kml',
];

/** Every main document of the project in one ZIP. Raises an error rather than leave out plan or memorial. */
export async function buildCompleteZip(
  project: ExportProject,
  sigef: SigefData,
  onProgress?: ReportProgress,
): Promise<CompleteZip> {
  const { polygon, info, parsedData, companyInfo, photos } = project;
  const context = buildDocumentContext({ polygon, info, parsedData, companyInfo });
  const sigefFileBase = sanitizeFileBase(info.nomeImovel);
  // Eight files without photos, nine with them; the photo report is not even asked for when there
  // are none.
  const fileIds = [...mainFiles, ...otherFiles, ...(photos.size > 0 ? (['fotos-pdf'] as const) : [])];
  // The extra 1 has its counterpart in the single onPart call after both SIGEF documents; a
  // further step of that kind needs both places changed.
  const onPart = countParts(fileIds, 1, onProgress);
  const { entries, empty } = await makePackageFiles(
    fileIds,
    project,
    packageFileBase(info.nomeImovel),
    onPart,
  );
  // Only the main files are checked here, so an empty file from otherFiles or an empty photo
  // report does not stop the ZIP.
  const missing = mainFiles.filter((id) => empty.includes(id));
  if (missing.length > 0) throw new Error(`sem conteúdo: ${missing.join(', ')}`);
  const sheet = await makeSigefSheetEntry(context, sigef, sigefFileBase, describeSigefIssue);
  const memorial = await makeSigefMemorialEntries(
    context,
    pickMemorialSigefData(context, sigef),
    sigefFileBase,
  );
  onPart();
  return {
    file: {
      filename: packageFileName(info.nomeImovel, 'completo'),
      mimeType: 'application/zip',
      data: buildZipBlob([...entries, sheet.entry, ...memorial.entries]),
    },
    sheetStatus: sheet.status,
    memorialStatus: memorial.status,
  };
}

/** The SIGEF memorial as page, text and PDF, or in their place the list of what it still lacks. */
async function makeSigefMemorialEntries(
  context: DocumentContext,
  sigef: Partial<SigefData>,
  fileBase: string,
): Promise<{ entries: ZipEntry[]; status: ZipDocumentStatus }> {
  // Stands outside the try block: an error raised by the check itself rejects the whole ZIP
  // instead of becoming a note in it.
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
    // Lands in the catch below, like a failure of the page or the text. The three formats
    // therefore go in together or not at all.
    if (pdf.length === 0) throw new Error('o PDF saiu vazio');
    const entries = [
      { name: `${name}.html`, content: renderMemorialSigefHtml(context, sigef) },
      { name: `${name}.txt`, content: renderMemorialSigefText(context, sigef) },
      { name: `${name}.pdf`, content: pdf },
    ];
    return { entries, status: { type: 'included' } };
  } catch (error) {
    console.error('[DOC-7] Erro ao gerar Memorial SIGEF:', error);
    const msg = failureText(error);
    return {
      entries: [listMemorialPending([`Erro ao gerar: ${msg}`])],
      status: { type: 'error', msg },
    };
  }
}

function listMemorialPending(lines: readonly string[]): ZipEntry {
  const content = ['MEMORIAL SIGEF/INCRA — PENDÊNCIAS', '', ...lines, ''].join('\n');
  // Missing data and a failed run share this one name. They can't collide, since each run takes
  // only one of the two ways.
  return { name: 'documentos/PENDENCIAS-MEMORIAL-SIGEF.txt', content };
}
