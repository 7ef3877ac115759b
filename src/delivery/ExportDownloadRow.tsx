/*
 * Shows one downloadable document as a row with its icon, status, warning and button. A click
 * records the usage, clears the old warning and passes the caller's generator to the export job,
 * whose state then replaces the subtitle and keeps the button busy while the file is made. A
 * failure opens the job's alert under the row's label.
 */
import { useState } from 'react';
import { removeAccents } from '../core/texts';
import type { FileDelivery } from '../platform/device/deliverFile';
import { recordToolUsage } from '../platform/logs/usageLog';
import { Button } from '../ui/Button';
import { Icon, type IconName } from '../ui/drawing/icons';
import styles from './ExportDownloadRow.module.css';
import { ExportAlert, ExportStatus } from './exportFeedback';
import { useExportJob } from './useExportJob';

/** The colours of a row's icon. */
export type RowAccent = readonly [ground: string, line: string];

interface ExportDownloadRowProps {
  icon: IconName;
  label: string;
  sub: string;
  accent: RowAccent;
  /** Makes the file; the row hands it over and shows how it went, with what `warn` was told. */
  onDownload: (warn: (text: string) => void) => FileDelivery | Promise<FileDelivery>;
  /**
   * Without it the id is derived from the label, so a reworded label then counts as another
   * document.
   */
  telemetryId?: string;
}

export function ExportDownloadRow({
  icon,
  label,
  sub,
  accent: [ground, line],
  onDownload,
  telemetryId,
}: ExportDownloadRowProps) {
  const job = useExportJob();
  const [warning, setWarning] = useState<string>();
  const download = () => {
    recordToolUsage('export', telemetryId ?? buildExportEventId(label), 'download', { label });
    // A warning belongs to one run, so the previous one goes before the generator can give a new
    // one.
    setWarning(undefined);
    void job.start(() => onDownload(setWarning));
  };
  return (
    <article className={styles.row}>
      <span className={styles.tile} style={{ background: ground, color: line }}>
        <Icon name={icon} size={24} />
      </span>
      <div className={styles.text}>
        <h3>{label}</h3>
        {job.state === 'idle' ? <p>{sub}</p> : <ExportStatus state={job.state} />}
        {warning && <p className={styles.warning}>{warning}</p>}
      </div>
      <Button isBusy={job.state === 'working'} aria-label={`Baixar ${label}`} onClick={download}>
        Baixar
      </Button>
      <ExportAlert title={label} job={job} />
    </article>
  );
}

/** The usage id of a download row, such as "export_memorial_descritivo_pdf". */
export function buildExportEventId(label: string): string {
  // Accents go first, otherwise "ó" would become an underscore. Each run of other characters gives
  // one underscore, so cutting one at either end is enough: "Planta (PDF)" becomes "planta_pdf_"
  // and then "planta_pdf".
  const slug = removeAccents(label)
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '');
  // A label such as "—" shrinks to "_" and then to nothing, which would leave a bare "export_".
  return `export_${slug || 'arquivo'}`;
}
