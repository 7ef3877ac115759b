import type { DocumentContext } from '../core/documentContext';
import type { SigefData } from '../core/records';
import type { ZipEntry } from '../core/zip';
import { exportMemorialSigefPdfWithFallback } from '../documents/exportMemorials';
import { checkMemorialSigefReadiness } from '../documents/memorialSigefReadiness';
import { renderMemorialSigefHtml, renderMemorialSigefText } from '../documents/memorialSigefText';
import { tellFailure } from '../platform/failureText';
import { buildSigefOds } from './sigefOds';
import { buildSigefPendingText, describeSigefIssue, listPendingItems } from './sigefPendingItems';
import { checkSigefOdsRequirements } from './sigefRequirements';
import { listSigefGaps } from './sigefRows';

/** What a package carries for SIGEF: each document, or in its place the list of what it still lacks. */

/** Whether a SIGEF document went into a ZIP, and what SIGEF still misses in it. */
export type ZipDocumentStatus =
  | { type: 'included'; gaps?: string[] }
  | { type: 'pending'; pendentes: string[] }
  | { type: 'error'; msg: string };

/** By these marks the errors are found in a device's log. */
const logMarks = { sheet: '[DOC-3E]', memorial: '[DOC-7]' };

interface SigefEntries {
  entries: ZipEntry[];
  status: ZipDocumentStatus;
}

/** The filled SIGEF spreadsheet, or in its place the list of what it still lacks. */
export async function makeSigefSheet(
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
export async function makeSigefMemorial(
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
