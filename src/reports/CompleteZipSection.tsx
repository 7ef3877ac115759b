/*
 * Draws the button that makes the complete ZIP, with its progress while it is built and its
 * outcome afterwards. A click clears what the former run left and hands the export job a function
 * that builds the ZIP. That function returns the file to the job and keeps the statuses of the two
 * SIGEF documents in the component's state. Once those statuses are there, each is drawn as a
 * note: included, pending for lack of data, or failed.
 */
import { useState } from 'react';
import type { SigefData } from '../core/records';
import { ExportAlert, ExportStatus, Spinner } from '../delivery/exportFeedback';
import { useExportJob } from '../delivery/useExportJob';
import { recordToolUsage } from '../platform/usageLog';
import { Icon } from '../ui/icons';
import { Notice, Progress } from '../ui/Notice';
import styles from './CompleteZipSection.module.css';
import { buildCompleteZip, type CompleteZip } from './completeZip';
import type { ZipDocumentStatus } from './deliveryPackage';
import type { ExportProject } from './exportProject';

interface CompleteZipSectionProps {
  project: ExportProject;
  sigef: SigefData;
}

/** The screen's main button, how far it got, and what the ZIP lacks. */
export function CompleteZipSection({ project, sigef }: CompleteZipSectionProps) {
  const job = useExportJob();
  const [progress, setProgress] = useState(0);
  // Only the statuses are kept, not the file, which goes to the job. Undefined until a build has
  // finished, and so long no notes are drawn.
  const [zip, setZip] = useState<Omit<CompleteZip, 'file'>>();
  const download = () => {
    // Counted at the click, before anything is built, so a run that fails later is counted too.
    recordToolUsage('export', 'complete_zip', 'download', {
      label: 'Pacote completo ZIP',
      metadata: { photos: project.photos.size },
    });
    setProgress(0);
    // Without this the notes on the former ZIP would stay beside the progress of the new one, and
    // would remain if the new one failed.
    setZip(undefined);
    void job.start(async () => {
      // The builder reports how far it got through `setProgress`. If it rejects, the next line
      // isn't reached: no notes appear, and the failure is left to the job.
      const { file, ...statuses } = await buildCompleteZip(project, sigef, setProgress);
      setZip(statuses);
      return file;
    });
  };
  const isBusy = job.state === 'working';
  const title = isBusy ? 'Gerando PDFs…' : 'Baixar Pacote Completo ZIP';
  const sub = isBusy ? 'Aguarde alguns segundos' : 'PDF planta + PDF memorial + HTML, CSV e KML';
  return (
    <>
      <button type="button" className={styles.main} disabled={isBusy} onClick={download}>
        {isBusy ? <Spinner size={26} /> : <Icon name="layers" size={28} />}
        <span>
          <strong>{title}</strong>
          <small>{sub}</small>
        </span>
      </button>
      {isBusy ? (
        <Progress label="Montando o pacote completo" value={progress} />
      ) : (
        <ExportStatus state={job.state} />
      )}
      <ExportAlert title="Pacote Completo ZIP" job={job} />
      {zip && (
        <>
          <ZipNote
            name="Planilha SIGEF"
            status={zip.sheetStatus}
            included="incluída"
            pendingReason="Dados SIGEF incompletos."
            pendingFile="PENDENCIAS-SIGEF.txt"
          />
          <ZipNote
            name="Memorial SIGEF/INCRA"
            status={zip.memorialStatus}
            included="incluído"
            pendingReason="Dados obrigatórios ausentes."
            pendingFile="PENDENCIAS-MEMORIAL-SIGEF.txt"
          />
        </>
      )}
    </>
  );
}

interface ZipNoteProps {
  name: string;
  status: ZipDocumentStatus;
  /**
   * The participle in the gender of `name`, "incluída" for the Planilha and "incluído" for the
   * Memorial: the success and the pending texts both build their sentence with it.
   */
  included: string;
  pendingReason: string;
  pendingFile: string;
}

/**
 * `pendingReason` is shown only for missing data; a failed document shows the message that its
 * status carries. Both name `pendingFile`, the text that stands in the ZIP in the document's
 * place.
 */
function ZipNote({ name, status, included, pendingReason, pendingFile }: ZipNoteProps) {
  switch (status.type) {
    case 'included':
      return (
        <Notice tone="success">
          {name} {included} no ZIP
        </Notice>
      );
    case 'pending':
      return (
        <Notice tone="warn">
          <strong>
            {name} não {included} no ZIP
          </strong>
          <p>
            {pendingReason} Foi incluído <b>{pendingFile}</b> no ZIP. Complete os dados abaixo e gere
            novamente.
          </p>
        </Notice>
      );
    // This comes with a ZIP that was made: a document's failure arrives as a status and not as a
    // rejection, so the file is still returned to the job.
    case 'error':
      return (
        <Notice tone="error">
          <strong>Erro ao gerar {name}</strong>
          <p>{status.msg}</p>
          <p>
            O restante do ZIP foi gerado. Foi incluído <b>{pendingFile}</b> com o detalhe do erro.
          </p>
        </Notice>
      );
  }
}
