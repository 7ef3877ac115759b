import { countOf } from '../../core/format';
import { SpokenOnly } from '../../ui/SpokenOnly';
import { describeSize } from '../drawing/areaTexts';
import type { DrawnArea } from '../drawing/useDrawnArea';
import styles from './UseAreaButton.module.css';

interface UseAreaButtonProps {
  area: Pick<DrawnArea, 'vertices' | 'size'>;
  isBusy: boolean;
  /** It is out of sight: the button leads there first. */
  isAway: boolean;
  onUse: () => void;
}

/** The one main action of the map: the area in sight becomes a project. */
export function UseAreaButton({ area: { vertices, size }, isBusy, isAway, onUse }: UseAreaButtonProps) {
  const vertexCount = vertices.length;
  const isClosed = vertexCount >= 3;
  return (
    <button type="button" className={styles.useArea} disabled={isBusy || !isClosed} onClick={onUse}>
      {isBusy && <strong>Processando…</strong>}
      {!isBusy && !isClosed && <MissingCorners vertexCount={vertexCount} />}
      {!isBusy && isClosed && (
        <>
          <span>{describeSize(size)}</span>
          <strong>{isAway ? 'Ver a área desenhada →' : 'Usar esta área →'}</strong>
        </>
      )}
      <SpokenOnly>{isAway ? 'Ver a área desenhada' : 'Usar esta área como projeto'}</SpokenOnly>
    </button>
  );
}

/** A lit dot for each corner that is there. */
function MissingCorners({ vertexCount }: { vertexCount: number }) {
  return (
    <>
      <span className={styles.dots} aria-hidden="true">
        {[0, 1, 2].map((dot) => (
          <i key={dot} className={dot < vertexCount ? styles.lit : ''} />
        ))}
      </span>
      <strong>Adicione {countOf(3 - vertexCount, 'ponto')}</strong>
    </>
  );
}
