import { Button } from '../ui/Button';
import { Dialog } from '../ui/Dialog';
import { Icon } from '../ui/drawing/icons';
import styles from './exportFeedback.module.css';
import type { ExportJob, ExportJobState } from './useExportJob';

const stateTexts: Record<Exclude<ExportJobState, 'idle'>, string> = {
  working: 'Gerando…',
  downloaded: 'Baixado',
  shared: 'Compartilhado',
  failed: 'Não foi gerado',
};

/** What became of a download; before the first one there is nothing to show. */
export function ExportStatus({ state }: { state: ExportJobState }) {
  if (state === 'idle') return null;
  return (
    <span className={`${styles.status} ${styles[state]}`} role="status">
      {state === 'working' ? (
        <span className={styles.spinner} aria-hidden="true" />
      ) : (
        <Icon name={state === 'failed' ? 'alert-triangle' : 'check-circle'} size={17} strokeWidth={2.2} />
      )}
      {stateTexts[state]}
    </span>
  );
}

/** Says why a download failed, under the name of the document. */
export function ExportAlert({ title, job }: { title: string; job: ExportJob }) {
  if (!job.alert) return null;
  return (
    <Dialog
      title={title}
      onClose={job.closeAlert}
      actions={<Button onClick={job.closeAlert}>Entendi</Button>}
    >
      <p>{job.alert}</p>
    </Dialog>
  );
}
