/*
 * Offers the Memorial SIGEF as PDF, HTML or plain text, all made from the same context and the
 * answers given for the spreadsheet. A click logs the use and starts a job, which picks the
 * memorial's data and hands it to the maker of that format. PDF has a job of its own, while HTML
 * and text share the second one. A perimeter with faults is pointed out but doesn't disable the
 * buttons; only a memorial that isn't ready does.
 */
import { sanitizeFileBase } from '../../core/format/fileNames';
import type { DocumentContext } from '../../core/memorial/documentContext';
import type { SigefData } from '../../core/records';
import { ExportAlert } from '../../delivery/exportFeedback';
import { useExportJob } from '../../delivery/useExportJob';
import { exportMemorialSigefPdfWithFallback } from '../../documents/exportMemorials';
import {
  renderMemorialSigefHtml,
  renderMemorialSigefText,
} from '../../documents/memorials/sigef/memorialSigef';
import { pickMemorialSigefData } from '../../documents/memorials/sigef/memorialSigefReadiness';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { Button } from '../../ui/Button';
import type { SurveyedProperty } from '../exportProject';
import type { SigefState } from '../sigef/sigefRequirements';
import { ExportCard, Outcome, Readiness } from './ExportCard';
import styles from './MemorialSigefCard.module.css';

/**
 * Each key serves as file extension, as the end of the log's tool id and as the argument of
 * download, so it has to be a valid extension. The makers share one signature, and as their result
 * is awaited, they may return a value or a promise.
 */
const formats = {
  pdf: { mimeType: 'application/pdf', make: exportMemorialSigefPdfWithFallback },
  html: { mimeType: 'text/html', make: renderMemorialSigefHtml },
  txt: { mimeType: 'text/plain', make: renderMemorialSigefText },
};

interface MemorialSigefCardProps extends Pick<SurveyedProperty, 'info'> {
  context: DocumentContext;
  /** What was chosen for the spreadsheet. */
  sigef: SigefData;
  state: SigefState;
  onShowMissing: () => void;
}

export function MemorialSigefCard({
  context,
  sigef,
  state: { isMemorialReady, isPerimeterSound },
  onShowMissing,
  info,
}: MemorialSigefCardProps) {
  const pdf = useExportJob();
  const text = useExportJob();
  const download = (extension: keyof typeof formats) => {
    const { mimeType, make } = formats[extension];
    // Logged ahead of the work, so a download that fails is counted too.
    recordToolUsage('export', `memorial_sigef_${extension}`, 'download', {
      label: `Memorial SIGEF ${extension.toUpperCase()}`,
    });
    // The maker runs inside the async function, so an error it throws reaches the job as a
    // rejection and not the click handler.
    void (extension === 'pdf' ? pdf : text).start(async () => ({
      filename: `memorial-sigef-${sanitizeFileBase(info.nomeImovel)}.${extension}`,
      mimeType,
      data: await make(context, pickMemorialSigefData(context, sigef)),
    }));
  };
  // Follows the PDF job alone; a running HTML or TXT export leaves the PDF button as it is.
  const isWorking = pdf.state === 'working';
  return (
    <ExportCard icon="document" title="Memorial SIGEF/INCRA" sub="Padrão INCRA, gerado automaticamente">
      <Readiness
        title={
          isMemorialReady
            ? 'O memorial pode ser baixado, mas o perímetro tem o que corrigir'
            : 'Campos obrigatórios ausentes'
        }
        isReady={isMemorialReady && isPerimeterSound}
        onShowMissing={onShowMissing}
        context={context}
      />
      <Button block disabled={!isMemorialReady} isBusy={isWorking} onClick={() => download('pdf')}>
        {isWorking ? 'Gerando PDF…' : 'Baixar PDF'}
      </Button>
      <Outcome state={pdf.state} />
      <div className={styles.pair}>
        <Button disabled={!isMemorialReady} onClick={() => download('html')}>
          Baixar HTML
        </Button>
        <Button disabled={!isMemorialReady} onClick={() => download('txt')}>
          Baixar TXT
        </Button>
      </div>
      <Outcome state={text.state} />
      <ExportAlert title="Memorial SIGEF/INCRA" job={pdf} />
      <ExportAlert title="Memorial SIGEF/INCRA" job={text} />
    </ExportCard>
  );
}
