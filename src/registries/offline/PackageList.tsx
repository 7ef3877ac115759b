/*
 * Lists the packages held on the device and passes the user's wish to update or delete them to
 * callbacks. Nothing is changed here: a row disappears when the parent hands down a new list.
 * Records that couldn't be read have no row of their own and are offered for deletion together.
 */
import { useState } from 'react';
import { countOf } from '../../core/format';
import { Button } from '../../ui/Button';
import styles from './OfflinePackagesSheet.module.css';
import type { HeldPackages, OfflinePackage } from './offlineRecords';
import { formatPackageDate, formatPackageSize, packageStatusLabels } from './packageTexts';

interface PackageListProps {
  held: HeldPackages;
  /**
   * Ids of packages, looked up once per row.
   */
  outdated: ReadonlySet<string>;
  isBusy: boolean;
  onUpdate: (id: string) => void;
  /**
   * Takes several ids because the unreadable packages go in one call, while a row passes just its
   * own.
   */
  onDelete: (ids: readonly string[]) => void;
}

/** The packages on the device, each with what can be done about it. */
export function PackageList({
  held: { packages, unreadableIds },
  outdated,
  isBusy,
  onUpdate,
  onDelete,
}: PackageListProps) {
  return (
    <>
      {packages.length === 0 && <p className={styles.note}>Nenhum pacote baixado ainda.</p>}
      <ul className={styles.list}>
        {packages.map((entry) => (
          <PackageRow
            key={entry.id}
            entry={entry}
            isOutdated={outdated.has(entry.id)}
            isBusy={isBusy}
            onUpdate={() => onUpdate(entry.id)}
            onDelete={() => onDelete([entry.id])}
          />
        ))}
      </ul>
      {unreadableIds.length > 0 && (
        <div className={styles.row}>
          <p className={styles.note}>
            {unreadableIds.length === 1
              ? 'Um pacote está danificado ou é de outra versão do aplicativo e não pode ser usado.'
              : `${unreadableIds.length} pacotes estão danificados ou são de outra versão do aplicativo e não podem ser usados.`}
          </p>
          <Button variant="danger" onClick={() => onDelete(unreadableIds)}>
            Apagar
          </Button>
        </div>
      )}
    </>
  );
}

interface PackageRowProps {
  entry: OfflinePackage;
  isOutdated: boolean;
  isBusy: boolean;
  onUpdate: () => void;
  onDelete: () => void;
}

function PackageRow({ entry, isOutdated, isBusy, onUpdate, onDelete }: PackageRowProps) {
  // Deleting takes two presses of the same button. The first sets this and turns the button red
  // beside a "Não"; the second calls onDelete. The state belongs to the row, so asking about one
  // package leaves the others alone.
  const [isAsking, setIsAsking] = useState(false);
  const status = packageStatusLabels[entry.status];
  // Updating is offered for an outdated package or one that isn't 'complete', and is hidden while
  // busy or while the deletion question is open. Deleting stays possible while busy.
  return (
    <li className={styles.row}>
      <span className={styles.dot} style={{ background: status.color }} />
      <div className={styles.rowText}>
        <strong>{entry.label}</strong>
        <span>
          {formatPackageDate(entry.createdAt)} · {countOf(entry.counts.features, 'imóvel', 'imóveis')} ·{' '}
          {formatPackageSize(entry.sizeBytes)} · {status.label}
        </span>
        {isOutdated && <span className={styles.outdated}>Pode estar desatualizado</span>}
      </div>
      <div className={styles.buttons}>
        {(isOutdated || entry.status !== 'complete') && !isBusy && !isAsking && (
          <Button aria-label={`Atualizar pacote ${entry.label}`} onClick={onUpdate}>
            Atualizar
          </Button>
        )}
        {isAsking && <Button onClick={() => setIsAsking(false)}>Não</Button>}
        <Button
          variant={isAsking ? 'danger' : 'quiet'}
          aria-label={isAsking ? undefined : `Apagar pacote ${entry.label}`}
          onClick={() => (isAsking ? onDelete() : setIsAsking(true))}
        >
          Apagar
        </Button>
      </div>
    </li>
  );
}
