/*
 * Lists the lots that a division saved as projects, opens one on a tap and can export them all as
 * one ZIP. Projects are read from the store when the screen mounts, and the header, the notices
 * and the buttons are drawn from that reading. The export keeps two states, its progress and its
 * problem, which decide what stands below the list.
 */
import { useState } from 'react';
import { countOf, formatAsHectares, formatLotArea } from '../../../core/format/format';
import { joinWords } from '../../../core/texts';
import { tellFailure } from '../../../platform/logs/failureText';
import { listChildProjects, loadProject } from '../../../project/projectStore';
import type { SavedProject } from '../../../project/savedProject';
import { BackButton } from '../../../ui/BackButton';
import { Button } from '../../../ui/Button';
import { MobileFrame } from '../../../ui/MobileFrame';
import { Notice, Progress } from '../../../ui/Notice';
import { SpokenOnly } from '../../../ui/SpokenOnly';
import { lotColor } from '../lots';
import styles from './ParcelsScreen.module.css';
import { hasDividedOutline } from './renewProject';

/**
 * Without onExportAll the screen shows no export button.
 */
interface ParcelsScreenProps {
  parentId: string;
  onOpen: (lot: SavedProject) => void;
  /** Makes one ZIP of all lots and tells the share that is done. Answers what could not be made. */
  onExportAll?: (parentId: string, onProgress: (share: number) => void) => Promise<string | undefined>;
  onBack: () => void;
}

/** The lots of a division, each a project of its own. */
export function ParcelsScreen({ parentId, onOpen, onExportAll, onBack }: ParcelsScreenProps) {
  // Read once, at the first render: later changes in the store, or another parentId, show only
  // after a new mount. The parent may be gone while its lots remain; then the header uses a
  // general title and the notices are left out.
  const [{ parent, lots }] = useState(() => ({
    parent: loadProject(parentId),
    lots: listChildProjects(parentId),
  }));
  // Undefined means that no export runs. Zero is a share already, so the checks below compare with
  // undefined instead of testing for truth.
  const [progress, setProgress] = useState<number>();
  const [problem, setProblem] = useState<string>();
  // A lot without parcel data counts as zero, and a total of zero is left out of the header.
  const totalM2 = lots.reduce((sum, { parcel }) => sum + (parcel?.areaM2 ?? 0), 0);

  const exportAll = async () => {
    setProgress(0);
    // Clears what an earlier attempt reported, so its notice doesn't stand beside the new progress
    // bar.
    setProblem(undefined);
    try {
      // A text that comes back is a partial result, shown as it is; undefined shows no notice.
      // Only a rejected promise reaches the catch.
      setProblem(await onExportAll?.(parentId, setProgress));
    } catch (failure) {
      setProblem(tellFailure(failure, 'Não foi possível gerar o ZIP. Tente novamente.'));
    } finally {
      // Runs after success and failure alike: it removes the bar and enables the button again.
      setProgress(undefined);
    }
  };

  return (
    <MobileFrame>
      <main className={styles.screen}>
        <BackButton onClick={onBack} />
        <header>
          <h1>Parcelas da subdivisão</h1>
          <p>
            {parent?.name ?? 'Área subdividida'} · {countOf(lots.length, 'lote')}
            {totalM2 > 0 && ` · ${formatAsHectares(totalM2)}`}
          </p>
        </header>
        {parent && <WhatStayed parent={parent} />}
        {lots.length === 0 && <p>Nenhuma parcela encontrada para este projeto.</p>}
        <ul className={styles.lots}>
          {lots.map((lot) => (
            <li key={lot.id}>
              <LotButton lot={lot} onClick={() => onOpen(lot)} />
            </li>
          ))}
        </ul>
        {onExportAll && lots.length > 0 && (
          <Button variant="primary" block disabled={progress !== undefined} onClick={() => void exportAll()}>
            {progress === undefined ? 'Exportar subdivisão completa (ZIP)' : 'Gerando ZIP…'}
          </Button>
        )}
        {progress !== undefined && <Progress label="Documentos dos lotes" value={progress} />}
        {problem && <Notice tone="warn">{problem}</Notice>}
        <p className={styles.note}>
          Toque num lote para abrir, editar os dados do imóvel e exportar (memorial, planta, PDF, ODS, KML).
        </p>
      </main>
    </MobileFrame>
  );
}

/** What the user changed in projects of this tract, and the new lots didn't take over. */
function WhatStayed({ parent }: { parent: SavedProject }) {
  // An id whose project can't be loaded adds no name, because flatMap drops the empty list. If
  // none is left, the notice isn't shown.
  const [apart] = useState(() =>
    (parent.subdivision?.apartIds ?? []).flatMap((id) => loadProject(id)?.name ?? []),
  );
  return (
    <>
      {!hasDividedOutline(parent) && (
        <Notice tone="warn">
          O perímetro no projeto “{parent.name}” não é o dos lotes. Confira qual dos dois vale antes de emitir
          os documentos.
        </Notice>
      )}
      {apart.length > 0 && (
        <Notice>
          Os lotes mudaram. O que você preencheu nos anteriores continua em “Abrir projeto”:{' '}
          {joinWords(apart)}.
        </Notice>
      )}
    </>
  );
}

function LotButton({ lot, onClick }: { lot: SavedProject; onClick: () => void }) {
  // The order matters: the default colour uses the index taken just before it. The index counts
  // from zero, so index 1 has the badge 2, and a project without parcel data gets badge 1 and the
  // first colour.
  const { index = 0, color = lotColor(index), areaM2 } = lot.parcel ?? {};
  return (
    <button type="button" onClick={onClick}>
      <span className={styles.badge} style={{ background: color }}>
        {index + 1}
      </span>
      <span className={styles.name}>
        <SpokenOnly>Abrir </SpokenOnly>
        <strong>{lot.name}</strong>
        <small>{formatLotArea(areaM2) || `${lot.pointCount} vértices`}</small>
      </span>
    </button>
  );
}
