/*
 * Lists the options found in one file as buttons with their name, vertex count and a further
 * detail. A press passes the option's id to `files.choose`, and closing the dialog calls the same
 * function without an id, which stands for cancelling. The file's kind changes only the title:
 * `ods` asks for a perimeter, `pdf` for a parcel.
 */
import { countOf } from '../../core/format/format';
import { Dialog } from '../../ui/Dialog';
import type { SheetProps } from '../groups';
import styles from './ImportChoiceSheet.module.css';
import type { ImportChoice } from './readMapFile';

/** Offers the sheets or parcels of a file that has several. */
export function ImportChoiceSheet({ map: { files }, subject: { kind, options } }: SheetProps<ImportChoice>) {
  return (
    <Dialog
      title={kind === 'ods' ? 'Escolha o perímetro' : 'Escolha a parcela'}
      place="sheet"
      closeLabel="Cancelar seleção"
      onClose={() => void files.choose()}
    >
      <p className={styles.note}>Vira um polígono no mapa. Você pode importar os outros depois.</p>
      <ul className={styles.options}>
        {options.map(({ id, name, pointCount, sub }) => (
          <li key={id}>
            <button type="button" onClick={() => void files.choose(id)}>
              <strong>{name}</strong>
              <span>
                {countOf(pointCount, 'vértice')} · {sub}
              </span>
            </button>
          </li>
        ))}
      </ul>
    </Dialog>
  );
}
