import { useRef, useState } from 'react';
import { deliverFile, type FileDelivery } from '../platform/device/deliverFile';
import { logClientError } from '../platform/logs/errorLog';
import { failureText } from '../platform/logs/failureText';

export type ExportJobState = 'idle' | 'working' | 'downloaded' | 'shared' | 'failed';

export interface ExportJob {
  state: ExportJobState;
  /** Why the last run failed, until it was read. */
  alert?: string;
  closeAlert: () => void;
  /** Makes a file and hands it to the user. A failure ends in `alert`, never in an exception. */
  start: (make: () => FileDelivery | Promise<FileDelivery>) => Promise<void>;
}

export const tellNotMade = (file: string) =>
  `Não foi possível gerar ${file} agora. Tente novamente; se persistir, verifique as imagens de assinatura/carimbo/timbre nos Dados do Imóvel.`;
const notDeliveredText = 'O arquivo foi gerado, mas não pôde ser salvo neste aparelho. Tente novamente.';

/** One download button's work: every button shows its own. */
export function useExportJob(explain: (error: unknown) => string = () => tellNotMade('este PDF')): ExportJob {
  const [state, setState] = useState<ExportJobState>('idle');
  const [alert, setAlert] = useState<string>();
  const fail = (text: string) => {
    setState('failed');
    setAlert(text);
  };
  // The last run's: while a share sheet is open the next file can be made.
  const lastRun = useRef(0);
  const start: ExportJob['start'] = async (make) => {
    lastRun.current += 1;
    const run = lastRun.current;
    setState('working');
    setAlert(undefined);
    let file: FileDelivery;
    try {
      file = await make();
      requireContent(file);
    } catch (error) {
      logClientError(`exportação falhou: ${failureText(error)}`);
      fail(explain(error));
      return;
    }
    // A phone's share sheet may stay open for long, or never answer.
    setState('idle');
    const result = await deliverFile(file);
    if (run !== lastRun.current) return;
    if (result.ok) setState(result.method === 'native-share' ? 'shared' : 'downloaded');
    else if (!result.canceled) fail(notDeliveredText);
  };
  return { state, alert, closeAlert: () => setAlert(undefined), start };
}

/** A generator that failed quietly must not leave an empty file with the user. */
function requireContent({ data, mimeType }: FileDelivery): void {
  if ((data instanceof Blob ? data.size : data.length) === 0) throw new Error(`sem conteúdo (${mimeType})`);
}
