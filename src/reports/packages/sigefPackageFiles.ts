import type { ZipEntry } from '../../core/files/zip';
import type { DocumentContext } from '../../core/memorial/documentContext';
import type { SigefData } from '../../core/records';
import { exportMemorialSigefPdfWithFallback } from '../../documents/exportMemorials';
import {
  renderMemorialSigefHtml,
  renderMemorialSigefText,
} from '../../documents/memorials/sigef/memorialSigef';
import { checkMemorialSigefReadiness } from '../../documents/memorials/sigef/memorialSigefReadiness';
import { tellFailure } from '../../platform/logs/failureText';
import { buildSigefOds } from '../sigef/sigefOds';
import {
  buildSigefPendingText,
  checkSigefOdsRequirements,
  describeSigefIssue,
  listPendingItems,
  pendingFiles,
} from '../sigef/sigefRequirements';
import { listSigefGaps } from '../sigef/sigefRows';

/** What a package carries for SIGEF: each document, or in its place the list of what it still lacks. */

/** Whether a SIGEF document went into a ZIP, and what SIGEF still misses in it. */
export type ZipDocumentStatus =
  | { type: 'included'; gaps?: string[] }
  | { type: 'pending'; pendentes: string[] }
  | { type: 'error'; msg: string };

interface SigefEntries {
  entries: ZipEntry[];
  status: ZipDocumentStatus;
}

/** The filled SIGEF spreadsheet, or in its place the list of what it still lacks. */
export function makeSigefSheet(
  context: DocumentContext,
  sigef: SigefData,
  fileBase: string,
): Promise<SigefEntries> {
  return packOrExplain({
    pendingFile: pendingFiles.sheet,
    pendentes: listPendingItems(checkSigefOdsRequirements(context, sigef), describeSigefIssue),
    make: async () => ({
      entries: [
        {
          name: `documentos/planilha-sigef-${fileBase}.ods`,
          content: await buildSigefOds(context, sigef),
        },
      ],
      gaps: listSigefGaps(context, sigef),
    }),
    explain: buildSigefPendingText,
    logLine: '[DOC-3E] Erro ao gerar Planilha SIGEF:',
    failure: 'a planilha não pôde ser preenchida',
  });
}

/** One document of the package. */
interface SigefDocument {
  pendingFile: string;
  /** What it still lacks; it is only made when there is nothing. */
  pendentes: string[];
  make: () => Promise<{ entries: ZipEntry[]; gaps?: string[] }>;
  /** The text of the pending file. */
  explain: (pendentes: readonly string[], error?: string) => string;
  /** By its mark the error is found in a device's log. */
  logLine: string;
  /** Told when the error has no words for the user. */
  failure: string;
}

async function packOrExplain(document: SigefDocument): Promise<SigefEntries> {
  const { pendingFile, pendentes, make, explain, logLine, failure } = document;
  const explanation = (error?: string): ZipEntry[] => [
    { name: `documentos/${pendingFile}`, content: explain(pendentes, error) },
  ];
  if (pendentes.length > 0) return { entries: explanation(), status: { type: 'pending', pendentes } };
  try {
    const { entries, gaps } = await make();
    return { entries, status: { type: 'included', gaps } };
  } catch (error) {
    console.error(logLine, error);
    const msg = tellFailure(error, failure);
    return { entries: explanation(msg), status: { type: 'error', msg } };
  }
}

/** The SIGEF memorial as page, text and PDF, or in their place the list of what it still lacks. */
export function makeSigefMemorial(
  context: DocumentContext,
  sigef: Partial<SigefData>,
  fileBase: string,
): Promise<SigefEntries> {
  const name = `documentos/memorial-sigef-incra-${fileBase}`;
  return packOrExplain({
    pendingFile: pendingFiles.memorial,
    pendentes: listPendingItems(checkMemorialSigefReadiness(context, sigef), ({ motivo }) => motivo),
    make: async () => {
      const pdf = await exportMemorialSigefPdfWithFallback(context, sigef);
      if (pdf.length === 0) throw new Error('o PDF saiu vazio');
      return {
        entries: [
          { name: `${name}.html`, content: renderMemorialSigefHtml(context, sigef) },
          { name: `${name}.txt`, content: renderMemorialSigefText(context, sigef) },
          { name: `${name}.pdf`, content: pdf },
        ],
      };
    },
    explain: explainMemorial,
    logLine: '[DOC-7] Erro ao gerar Memorial SIGEF:',
    failure: 'o memorial não pôde ser montado',
  });
}

function explainMemorial(pendentes: readonly string[], error?: string): string {
  const lines = error
    ? [`Erro ao gerar: ${error}`]
    : [
        'Preencha os campos obrigatórios para incluir o Memorial SIGEF/INCRA no próximo ZIP:',
        '',
        ...pendentes.map((item) => `• ${item}`),
      ];
  return ['MEMORIAL SIGEF/INCRA — PENDÊNCIAS', '', ...lines, ''].join('\n');
}
