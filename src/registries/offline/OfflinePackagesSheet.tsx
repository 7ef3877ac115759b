import { useCallback, useEffect, useState } from 'react';
import type { LonLatBox } from '../../core/webMercator';
import { useConnectivity } from '../../platform/fieldMode';
import { Dialog } from '../../ui/Dialog';
import { Notice } from '../../ui/Notice';
import { askRegistries } from '../askRegistries';
import styles from './OfflinePackagesSheet.module.css';
import type { HeldPackages } from './offlineRecords';
import { PackageDownload } from './PackageDownload';
import { PackageList } from './PackageList';
import { maxPackageDegrees } from './packageLimits';
import { usePackageDownload } from './usePackageDownload';

interface OfflinePackagesSheetProps {
  open: boolean;
  onClose: () => void;
  /** What the map shows. */
  viewBbox: LonLatBox;
}

export function OfflinePackagesSheet(props: OfflinePackagesSheetProps) {
  return props.open ? <OpenSheet {...props} /> : null;
}

/** What is on the device, as it was last read. */
function useHeldPackages() {
  const { effectiveOffline } = useConnectivity();
  const [held, setHeld] = useState<HeldPackages | 'reading' | 'failed'>('reading');
  const [outdated, setOutdated] = useState<ReadonlySet<string>>(new Set());
  const [isDeletionFailed, setIsDeletionFailed] = useState(false);
  const reload = useCallback(async () => {
    setHeld(await askRegistries('heldPackages').catch(() => 'failed' as const));
    if (!effectiveOffline) setOutdated(await askRegistries('outdatedPackages').catch(() => new Set()));
  }, [effectiveOffline]);
  useEffect(() => void reload(), [reload]);

  async function remove(ids: readonly string[]) {
    setIsDeletionFailed(false);
    const answers = await Promise.allSettled(ids.map((id) => askRegistries('deletePackage', id)));
    setIsDeletionFailed(answers.some(({ status }) => status === 'rejected'));
    await reload();
  }

  return { held, outdated, isDeletionFailed, reload, remove };
}

function OpenSheet({ onClose, viewBbox }: OfflinePackagesSheetProps) {
  const { held, outdated, isDeletionFailed, reload, remove } = useHeldPackages();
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
              void remove(ids);
            }}
          />
        )}
      </Dialog>
    </div>
  );
}
