/*
 * Sums up the imported features in one line and passes its buttons on to the file, parcel and
 * notice groups. The first feature decides for the whole list whether it is shown as a monitored
 * farm.
 */
import { countOf } from '../../core/format/format';
import { isOfWatchlist } from '../../farm/farmFeatures';
import type { MapGroups } from '../groups';
import styles from './ImportedBar.module.css';

/** Tells how many areas were imported, with buttons to add, edit and remove them. */
export function ImportedBar({ map: { features, files, parcels, notices } }: { map: MapGroups }) {
  const { imported } = features;
  // Undefined when the list is empty, hence the checks of `first` below. Editing needs exactly one
  // feature, and one that isn't from the watchlist.
  const [first] = imported;
  return (
    <div className={styles.bar} data-map-control>
      <span className={styles.dot} />
      <span>
        {first && isOfWatchlist(first)
          ? 'Fazenda monitorada'
          : countOf(imported.length, 'imóvel importado', 'imóveis importados')}
      </span>
      <button type="button" aria-label="Adicionar outro arquivo ao mapa" onClick={files.openPicker}>
        + Adicionar
      </button>
      {first && imported.length === 1 && !isOfWatchlist(first) && (
        <button type="button" aria-label="Editar geometria importada" onClick={() => parcels.edit(first)}>
          Editar
        </button>
      )}
      <button
        type="button"
        aria-label="Remover feições importadas"
        onClick={() => {
          // The notice of kind `place` is cleared along with the features, so it doesn't outlast
          // them.
          features.removeAll();
          notices.clear('place');
        }}
      >
        ×
      </button>
    </div>
  );
}
