/*
 * Renders the editor's buttons from the list that `listCadActions` builds out of the given props.
 * Importing takes a detour: its action clicks a hidden file field through a ref, and the picked
 * file goes to `onImportDxf`.
 */
import { useRef } from 'react';
import { HiddenFileField } from '../../ui/HiddenFileField';
import styles from '../CadEditor.module.css';
import { type CadActionGround, listCadActions } from '../cadActions';
import { recordCadUsage } from '../state/useEditor';

/**
 * `chooseDxf` is left out because the bar supplies it itself; only the bar holds the file field.
 */
interface CadActionBarProps extends Omit<CadActionGround, 'chooseDxf'> {
  onImportDxf: (file: File) => void;
}

export function CadActionBar({ onImportDxf, ...ground }: CadActionBarProps) {
  const chooser = useRef<HTMLInputElement>(null);
  const chooseDxf = () => {
    // Noted before a file is picked, so a chooser that is closed again counts as well.
    recordCadUsage({ toolId: 'cad_import_dxf_button', action: 'open', label: 'Abrir importacao DXF' });
    chooser.current?.click();
  };
  return (
    <div className={styles.actions}>
      {listCadActions({ ...ground, chooseDxf }).map(
        ({ icon: Icon, text, name, isOn, isMain, isOnce, isShown = true, run }, place) =>
          isShown && (
            <button
              key={place}
              type="button"
              className={isMain ? styles.main : undefined}
              aria-label={name}
              aria-pressed={isOn}
              data-taps={isOnce && 'once'}
              onClick={run}
            >
              <Icon size={18} aria-hidden />
              {text}
            </button>
          ),
      )}
      <HiddenFileField ref={chooser} label="Arquivo DXF" accept=".dxf,application/dxf" onPick={onImportDxf} />
    </div>
  );
}
