/*
 * Offers the SIGEF memorial as PDF, HTML or plain text, and only once its required data is
 * complete. The property is turned into a document context, the relevant SIGEF answers are picked
 * out, and the readiness check on both decides whether the buttons work. The same context and
 * answers then go to the chosen renderer, so what was checked is what gets printed.
 */
import { sanitizeFileBase } from '../core/fileNames';
import type { SigefData } from '../core/records';
import { ExportAlert } from '../delivery/exportFeedback';
import { useExportJob } from '../delivery/useExportJob';
import { exportMemorialSigefPdfWithFallback } from '../documents/exportMemorials';
import { renderMemorialSigefHtml } from '../documents/memorialSigefHtml';
import { checkMemorialSigefReadiness, pickMemorialSigefData } from '../documents/memorialSigefReadiness';
import { renderMemorialSigefText } from '../documents/memorialSigefText';
import { recordToolUsage } from '../platform/usageLog';
import { Button } from '../ui/Button';
import { ExportCard, Outcome, Readiness } from './ExportCard';
import type { SurveyedProperty } from './exportProject';
import styles from './MemorialSigefCard.module.css';
import { listPendingItems } from './sigefPendingItems';
import { useDocumentContext } from './useDocumentContext';

/**
 * Each key doubles as the file extension and as part of the logged tool id: "pdf" gives a name
 * ending in ".pdf" and the id "memorial_sigef_pdf". Every `make` must accept the context and the
 * picked answers, as download calls them all alike.
 */
const formats = {
  pdf: { mimeType: 'application/pdf', make: exportMemorialSigefPdfWithFallback },
  html: { mimeType: 'text/html', make: renderMemorialSigefHtml },
  txt: { mimeType: 'text/plain', make: renderMemorialSigefText },
};

/** `sigef` is what was chosen for the spreadsheet. */
export function MemorialSigefCard({ sigef, ...property }: SurveyedProperty & { sigef: SigefData }) {
  // The PDF has a job of its own, so its progress and errors appear under its own button. HTML and
  // text share the second job and therefore one outcome line.
  const pdf = useExportJob();
  const text = useExportJob();
  const context = useDocumentContext(property);
  const provided = pickMemorialSigefData(context, sigef);
  const readiness = checkMemorialSigefReadiness(context, provided);
  const download = (extension: keyof typeof formats) => {
    const { mimeType, make } = formats[extension];
    recordToolUsage('export', `memorial_sigef_${extension}`, 'download', {
      label: `Memorial SIGEF ${extension.toUpperCase()}`,
    });
    // The promise is dropped on purpose, since the outcome is read from the job's state. Awaiting
    // `make` serves renderers that return at once as well as those that return a promise.
    void (extension === 'pdf' ? pdf : text).start(async () => ({
      filename: `memorial-sigef-${sanitizeFileBase(property.info.nomeImovel)}.${extension}`,
      mimeType,
      data: await make(context, provided),
    }));
  };
  // Only the PDF job turns its button busy; the HTML and text buttons show no working state.
  const isWorking = pdf.state === 'working';
  return (
    <ExportCard icon="document" title="Memorial SIGEF/INCRA" sub="Padrão INCRA, gerado automaticamente">
      <Readiness
        title="Campos obrigatórios ausentes"
        items={listPendingItems(readiness, ({ motivo }) => motivo)}
        context={context}
      />
      <Button block disabled={!readiness.pronto} isBusy={isWorking} onClick={() => download('pdf')}>
        {isWorking ? 'Gerando PDF…' : 'Baixar PDF'}
      </Button>
      <Outcome state={pdf.state} />
      <div className={styles.pair}>
        <Button disabled={!readiness.pronto} onClick={() => download('html')}>
          Baixar HTML
        </Button>
        <Button disabled={!readiness.pronto} onClick={() => download('txt')}>
          Baixar TXT
        </Button>
      </div>
      <Outcome state={text.state} />
      <ExportAlert title="Memorial SIGEF/INCRA" job={pdf} />
      <ExportAlert title="Memorial SIGEF/INCRA" job={text} />
    </ExportCard>
  );
}
