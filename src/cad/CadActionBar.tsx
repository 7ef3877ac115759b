import { type ChangeEvent, type MouseEvent, type ReactNode, useRef } from 'react';
import styles from './CadEditor.module.css';
import { clearDrawing, deleteCadSelection, openOffsetSheet, toggleSolidFill } from './editCommands';
import { type Command, type EditorState, undoCad } from './editorState';
import { finishDraft } from './tools/outlineTool';

interface CadActionBarProps {
  state: EditorState;
  run: (command: Command) => void;
  isMapShown: boolean;
  onToggleMap: () => void;
  onToggleTable: () => void;
  onOpenCogo: () => void;
  onImportDxf: (file: File) => void;
  onOpenDxfChooser: () => void;
  onExportDxf: () => void;
  onSubdivide: () => void;
  onExportPlan: () => void;
  onMemorial: () => void;
}

const toggleSnapOnly: Command = (state) => ({
  state: { ...state, snapOnly: !state.snapOnly },
  usage: {
    toolId: 'cad_snap_only',
    action: state.snapOnly ? 'disable' : 'enable',
    label: 'Snap somente em pontos',
  },
});

export function CadActionBar(props: CadActionBarProps) {
  const { state, run } = props;
  const chooser = useRef<HTMLInputElement>(null);
  const isOutlineTool = state.tool === 'polygon' || state.tool === 'line';
  const takeFile = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const file = target.files?.[0];
    target.value = ''; // the same file can be chosen again
    if (file) props.onImportDxf(file);
  };
  /** Buttons come and go: the second of two taps must not reach the one that moved under the finger. */
  const lastPressed = useRef<HTMLElement>(null);
  const keepToOneButton = (event: MouseEvent<HTMLElement>) => {
    const button = (event.target as Element).closest('button');
    const isSecond = event.detail > 1;
    if (isSecond && (button !== lastPressed.current || button?.dataset.once)) event.stopPropagation();
    else lastPressed.current = button;
  };
  return (
    <div className={styles.actions} onClickCapture={keepToOneButton}>
      {isOutlineTool && (
        <>
          <Action onClick={props.onOpenCogo}>📐 COGO</Action>
          <Action onClick={() => run(toggleSnapOnly)} isOn={state.snapOnly}>
            {state.snapOnly ? '🔒 Só pontos' : '🔓 Livre'}
          </Action>
        </>
      )}
      {state.draft.length >= 3 && (
        <Action onClick={() => run(finishDraft(true))} isMain>
          ✓ Fechar
        </Action>
      )}
      {state.draft.length >= 2 && <Action onClick={() => run(finishDraft(false))}>↳ Aberta</Action>}
      <Action onClick={() => run(undoCad)} label="Desfazer">
        ↶
      </Action>
      <Action onClick={() => run(openOffsetSheet)}>⇉ Offset</Action>
      <Action onClick={() => run(toggleSolidFill)}>▰ Sólido</Action>
      {/* The first tap takes a vertex, a second one would take the whole figure. */}
      <Action onClick={() => run(deleteCadSelection)} label="Excluir" isOnce>
        🗑
      </Action>
      <Action onClick={() => run(clearDrawing)}>🆕 Novo</Action>
      <Action onClick={props.onToggleMap}>{props.isMapShown ? '🛰 Mapa' : '⬛ Sem mapa'}</Action>
      <Action onClick={props.onToggleTable}>▦ Tabela</Action>
      <Action
        onClick={() => {
          props.onOpenDxfChooser();
          chooser.current?.click();
        }}
      >
        ⬆ DXF
      </Action>
      <Action onClick={props.onExportDxf}>⬇ DXF</Action>
      <Action onClick={props.onSubdivide}>▦ Lotear</Action>
      <Action onClick={props.onExportPlan}>📄 Planta PDF</Action>
      <Action onClick={props.onMemorial} isMain>
        Memorial ›
      </Action>
      <input
        ref={chooser}
        type="file"
        accept=".dxf,application/dxf"
        aria-label="Arquivo DXF"
        hidden
        onChange={takeFile}
      />
    </div>
  );
}

interface ActionProps {
  onClick: () => void;
  /** For buttons that show only a sign. */
  label?: string;
  isOn?: boolean;
  isMain?: boolean;
  /** The second of two quick taps does nothing. */
  isOnce?: boolean;
  children: ReactNode;
}

function Action({ onClick, label, isOn, isMain, isOnce, children }: ActionProps) {
  return (
    <button
      type="button"
      className={isMain ? styles.main : undefined}
      aria-label={label}
      aria-pressed={isOn}
      data-once={isOnce}
      onClick={onClick}
    >
      {children}
    </button>
  );
}
