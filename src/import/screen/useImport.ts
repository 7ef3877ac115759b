import { useRef, useState } from 'react';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { readFileText } from '../formats';
import { importFile, importText, isReadAsBytes } from '../importFile';
import type { ColumnMapping } from '../rawPoints';
import type { ImportOptions, ImportResult } from '../results';

const emptyFileMessage =
  'O arquivo chegou vazio ao aplicativo. Se ele está no Google Drive ou em outra nuvem, baixe-o primeiro no aparelho (pasta Downloads) e importe de lá pelo app Arquivos. Se o problema continuar, fale com o suporte pelo WhatsApp.';

/** An unexpected failure: what the user reads and, when it is logged, the event's label and reason. */
interface ReadFailure {
  message: string;
  event?: { label: string; reason: string };
}

const fileFailure: ReadFailure = {
  message: 'Erro inesperado ao processar o arquivo.',
  event: { label: 'Erro ao processar arquivo', reason: 'exception' },
};

const mappingFailure: ReadFailure = {
  message: 'Erro ao aplicar o mapeamento de colunas.',
  event: { label: 'Erro no mapeamento', reason: 'exception_mapping' },
};

const choiceFailures = {
  odsSheet: 'Erro ao ler o perímetro selecionado na planilha ODS.',
  pdfParcel: 'Erro ao ler a parcela selecionada no PDF SIGEF.',
  cadParcel: 'Erro ao ler o lote selecionado no desenho CAD.',
} satisfies { [option in keyof ImportOptions]: string };

type ImportChoice = keyof typeof choiceFailures;

/** Text formats are read in one go on this thread: the notice that reading goes on must be on screen first. */
const letScreenPaint = () => new Promise((resolve) => setTimeout(resolve, 50));

/** Reading a picked file, and reading it again with what the user answered; begins with what was read before. */
export function useImport(before?: { result: ImportResult; file?: File }) {
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState('');
  const [result, setResult] = useState(before?.result);
  const isReading = useRef(false);
  const chosen = useRef(before?.file && { file: before.file, text: '' });

  function showError(message: string) {
    setResult(undefined);
    setError(message);
  }

  function handleImportResult(next: ImportResult) {
    const fatal = next.errors.find((issue) => issue.fatal);
    const format = next.detectedFormat;
    if (fatal) {
      showError(fatal.message);
      recordFailure('Falha na importação', { reason: 'fatal', format, detail: fatal.message });
    } else if (next.points.length === 0 && !asksForChoice(next)) {
      showError('Nenhum ponto foi encontrado. Verifique se o formato está correto.');
      recordFailure('Importação sem pontos', { reason: 'zero_points', format });
    } else {
      recordResult(next);
      setResult(next);
    }
  }

  function reportEmptyFile() {
    showError(emptyFileMessage);
    recordFailure('Arquivo vazio (nuvem?)', { reason: 'empty_file' });
  }

  /** One reading at a time; `read` answers nothing for an empty file. */
  async function read(
    readResult: () => Promise<ImportResult | undefined>,
    failure: ReadFailure,
    keepsResult = false,
  ) {
    if (isReading.current) return;
    isReading.current = true;
    setIsBusy(true);
    setError('');
    if (!keepsResult) setResult(undefined);
    try {
      await letScreenPaint();
      const next = await readResult();
      if (next) handleImportResult(next);
      else reportEmptyFile();
    } catch {
      showError(failure.message);
      if (failure.event) recordFailure(failure.event.label, { reason: failure.event.reason });
    } finally {
      isReading.current = false;
      setIsBusy(false);
    }
  }

  return {
    isBusy,
    error,
    result,
    file: chosen.current?.file,

    importChosenFile: (file: File) =>
      read(async () => {
        chosen.current = { file, text: '' };
        if (isReadAsBytes(file)) return file.size > 0 ? importFile(file) : undefined;
        const text = await readFileText(file);
        if (!text.trim()) return undefined;
        chosen.current.text = text;
        return importText(text, file.name);
      }, fileFailure),

    importChoice: (choice: ImportChoice, value: string) =>
      read(
        async () => importFile(chosen.current!.file, { [choice]: value }),
        { message: choiceFailures[choice] },
        true,
      ),

    importWithMapping: (columnMapping: ColumnMapping) =>
      read(async () => {
        const { file, text } = chosen.current!;
        return importText(text, file.name, { columnMapping });
      }, mappingFailure),

    /** Back to the picker; false while a file is being read. */
    discardResult() {
      if (isReading.current) return false;
      showError('');
      return true;
    },
  };
}

/** What the usage log is told where an import asks for a choice. */
const choiceEvents = [
  ['needsOdsSheetSelection', 'import_needs_ods_sheet', 'Importação pede perímetro ODS'],
  ['needsCadParcelSelection', 'import_needs_cad_parcel', 'Importação pede lote do desenho CAD'],
  ['needsPdfParcelSelection', 'import_needs_pdf_parcel', 'Importação pede parcela do PDF SIGEF'],
  ['needsColumnMapping', 'import_needs_mapping', 'Importação pede mapeamento'],
] as const;

const findChoice = (result: ImportResult) => choiceEvents.find(([need]) => result[need]);

/** Whether the user has to choose something before the file can be read whole. */
export const asksForChoice = (result: ImportResult) => findChoice(result) !== undefined;

export function recordFailure(label: string, metadata: Record<string, unknown>) {
  recordToolUsage('import', 'import_fail', 'error', { label, metadata });
}

/** What the file asks of the user before it can be read whole, or that it was read. */
export function recordResult(result: ImportResult) {
  const format = result.detectedFormat;
  const choice = findChoice(result);
  if (!choice) {
    const metadata = { format, points: result.points.length };
    recordToolUsage('import', 'import_success', 'success', { label: 'Importação com sucesso', metadata });
    return;
  }
  const [need, toolId, label] = choice;
  const metadata = need === 'needsColumnMapping' ? { format } : undefined;
  recordToolUsage('import', toolId, 'open', { label, metadata });
}
