/*
 * Shows the sheet where offline packages are downloaded, updated and deleted. `useHeldPackages`
 * reads what is on the device and `usePackageDownload` runs downloads and updates; `OpenSheet`
 * joins the two by handing `reload` to the download. The list below gets its data and callbacks
 * from there and sends ids back. After a deletion the device is read again, so the list shows what
 * is really left rather than what was hoped for.
 */
import { useCallback, useEffect, useState } from 'react';
import { countOf } from '../../core/format/format';
import type { LonLatBox } from '../../core/records';
import { useConnectivity } from '../../platform/network/fieldMode';
import { Button } from '../../ui/Button';
import { Dialog } from '../../ui/Dialog';
import { Notice } from '../../ui/Notice';
import { askRegistries } from '../askRegistries';
import styles from './OfflinePackagesSheet.module.css';
import { type HeldPackages, maxPackageDegrees, type OfflinePackage } from './offlineRecords';
import { PackageDownload, usePackageDownload } from './PackageDownload';
import { formatPackageDate, formatPackageSize, packageStatusLabels } from './packageTexts';

interface OfflinePackagesSheetProps {
  open: boolean;
  onClose: () => void;
  /** What the map shows. */
  viewBbox: LonLatBox;
}

/**
 * The inner component exists only while the sheet is open, so each opening starts with fresh state
 * and a new reading of the device.
 */
export function OfflinePackagesSheet(props: OfflinePackagesSheetProps) {
  return props.open ? <OpenSheet {...props} /> : null;
}

function OpenSheet({ onClose, viewBbox }: OfflinePackagesSheetProps) {
  const { held, outdated, isDeletionFailed, reload, remove } = useHeldPackages();
  // New downloads and updates go through one hook, so a single `isBusy` holds the dialog and hides
  // the update buttons.
  const download = usePackageDownload(viewBbox, reload);
  const { isBusy, run, reset } = download;
  return (
    <div data-map-control>
      <Dialog
        title="Pacotes offline"
        place="sheet"
        closeLabel="Fechar pacotes offline"
        isHeld={isBusy}
        onClose={onClose}
      >
        <p className={styles.intro}>
          Baixe os imóveis CAR/SIGEF e o mapa base IBGE (vias, rios, limites e localidades) da área visível
          para usar o mapa e a busca sem internet. Limite por pacote: {maxPackageDegrees}°×{maxPackageDegrees}
          °. A imagem de satélite é baixada à parte, em “Satélite offline”.
        </p>
        <PackageDownload download={download} />
        <h3 className={styles.heading}>Pacotes no aparelho</h3>
        {isDeletionFailed && <Notice tone="warn">O pacote não pôde ser apagado por completo.</Notice>}
        {held === 'reading' && <p className={styles.note}>Lendo os pacotes…</p>}
        {held === 'failed' && (
          <Notice tone="warn">Não foi possível ler os pacotes deste aparelho. Feche e tente de novo.</Notice>
        )}
        {typeof held === 'object' && (
          <PackageList
            held={held}
            outdated={outdated}
            isBusy={isBusy}
            onUpdate={(id) =>
              run(
                (options) => askRegistries('redownloadPackage', id, options),
                'Falha ao atualizar o pacote.',
              )
            }
            onDelete={(ids) => {
              // What was said of the last download may have been of this one.
              if (!isBusy) reset();
              // Not awaited, and needs no catch: `remove` turns failed deletions into a flag, and
              // `reload` catches its own.
              void remove(ids);
            }}
          />
        )}
      </Dialog>
    </div>
  );
}

/** What is on the device, as it was last read. */
function useHeldPackages() {
  const { effectiveOffline } = useConnectivity();
  // The two words and the object are told apart in the sheet, so that neither waiting nor a
  // failure looks like an empty device.
  const [held, setHeld] = useState<HeldPackages | 'reading' | 'failed'>('reading');
  // Keeps its last answer when the device goes offline, since it is not asked for then.
  const [outdated, setOutdated] = useState<ReadonlySet<string>>(new Set());
  const [isDeletionFailed, setIsDeletionFailed] = useState(false);
  // The list is shown before the question about outdated packages is asked, so a slow answer there
  // does not hold it back. If that question fails, no package is marked; if the reading itself
  // fails, the sheet says so.
  const reload = useCallback(async () => {
    setHeld(await askRegistries('heldPackages').catch(() => 'failed' as const));
    if (!effectiveOffline) setOutdated(await askRegistries('outdatedPackages').catch(() => new Set()));
  }, [effectiveOffline]);
  // `reload` changes with `effectiveOffline`, so this runs on opening and again whenever the
  // connection or field mode changes that.
  useEffect(() => void reload(), [reload]);

  async function remove(ids: readonly string[]) {
    // Takes back the warning of an earlier attempt before the new one starts.
    setIsDeletionFailed(false);
    // Waits for every deletion, whatever becomes of the others: with three ids of which one fails,
    // the other two are still carried out and the warning appears.
    const answers = await Promise.allSettled(ids.map((id) => askRegistries('deletePackage', id)));
    setIsDeletionFailed(answers.some(({ status }) => status === 'rejected'));
    // Also after a failure, since part of the packages may be gone.
    await reload();
  }

  return { held, outdated, isDeletionFailed, reload, remove };
}

/**
 * The ids in `outdated` only mark rows; an id that is not in the list has no effect.
 */
interface PackageListProps {
  held: HeldPackages;
  outdated: ReadonlySet<string>;
  isBusy: boolean;
  onUpdate: (id: string) => void;
  /**
   * Takes several ids because the unreadable packages are deleted together, while a row sends just
   * its own.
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
  // Unreadable packages have no label or date to show, so they share one row with their number and
  // one button.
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

/**
 * The callbacks carry no id: the list has already bound them to this entry.
 */
interface PackageRowProps {
  entry: OfflinePackage;
  isOutdated: boolean;
  isBusy: boolean;
  onUpdate: () => void;
  onDelete: () => void;
}

/**
 * A package can be updated when it is outdated or not complete. The button steps aside while a
 * download runs or the row is asking about deletion.
 */
function PackageRow({ entry, isOutdated, isBusy, onUpdate, onDelete }: PackageRowProps) {
  // Deleting takes two clicks on the same button: the first sets this and turns it to the danger
  // style, the second deletes. "Não" takes it back. Each row asks for itself.
  const [isAsking, setIsAsking] = useState(false);
  const status = packageStatusLabels[entry.status];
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
