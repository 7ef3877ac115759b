/*
 * Shows the editor's row of buttons and turns each tap into either a command on the drawing or a
 * call to the screen around it. Commands go through run, which is given the function itself and
 * not a new state. Which buttons appear depends on the tool and on how many vertices the draft
 * has. Because they come and go, the row filters clicks before any button receives them.
 */
import {
  Check,
  ChevronsRight,
  Download,
  DraftingCompass,
  FilePlus2,
  FileText,
  LayoutGrid,
  Lock,
  LockOpen,
  type LucideIcon,
  PaintBucket,
  Satellite,
  ScrollText,
  Spline,
  Table2,
  Trash2,
  Undo2,
  Upload,
} from 'lucide-react';
import { type ChangeEvent, type MouseEvent, useRef } from 'react';
import styles from './CadEditor.module.css';
import { clearDrawing, deleteCadSelection, openOffsetSheet, toggleSolidFill } from './editCommands';
import { type Command, type EditorState, undoCad } from './editorState';
import { finishDraft } from './tools/outlineTool';

interface CadActionBarProps {
  state: EditorState;
  /**
   * Takes a command uncalled: toggleSnapOnly is one itself, while finishDraft(true) first makes
   * one.
   */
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

/**
 * The action is named from the state before the change: with snapOnly false the new state has
 * true, and the usage says 'enable'.
 */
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
    // Taken out before the next line, because emptying the input's value empties its file list
    // too.
    const file = target.files?.[0];
    target.value = ''; // the same file can be chosen again
    if (file) props.onImportDxf(file);
  };
  /** Buttons come and go: the second of two taps must not reach the one that moved under the finger. */
  const lastPressed = useRef<HTMLElement>(null);
  // Runs in the capture phase, so stopping the event here keeps the button's own onClick from
  // running. If the first tap on "Fechar" ends the draft, that button goes; a second quick tap
  // landing on its neighbour has detail 2 and another button, and is dropped. Two quick taps on
  // "Desfazer" both count, as the button is the same and has no data-once. Clicks from the
  // keyboard have detail 0 and pass.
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
          <Action icon={DraftingCompass} text="COGO" onClick={props.onOpenCogo} />
          <Action
            icon={state.snapOnly ? Lock : LockOpen}
            text={state.snapOnly ? 'Só pontos' : 'Livre'}
            onClick={() => run(toggleSnapOnly)}
            isOn={state.snapOnly}
          />
        </>
      )}
      {state.draft.length >= 3 && (
        <Action icon={Check} text="Fechar" onClick={() => run(finishDraft(true))} isMain />
      )}
      {state.draft.length >= 2 && (
        <Action icon={Spline} text="Aberta" onClick={() => run(finishDraft(false))} />
      )}
      <Action icon={Undo2} label="Desfazer" onClick={() => run(undoCad)} />
      <Action icon={ChevronsRight} text="Offset" onClick={() => run(openOffsetSheet)} />
      <Action icon={PaintBucket} text="Sólido" onClick={() => run(toggleSolidFill)} />
      {/* The first tap takes a vertex, a second one would take the whole figure. */}
      <Action icon={Trash2} label="Excluir" onClick={() => run(deleteCadSelection)} isOnce />
      <Action icon={FilePlus2} text="Novo" onClick={() => run(clearDrawing)} />
      <Action icon={Satellite} text="Satélite" onClick={props.onToggleMap} isOn={props.isMapShown} />
      <Action icon={Table2} text="Tabela" onClick={props.onToggleTable} />
      <Action
        icon={Upload}
        text="Importar DXF"
        onClick={() => {
          props.onOpenDxfChooser();
          // Clicked within the same tap, since browsers open a file chooser only in answer to the
          // user.
          chooser.current?.click();
        }}
      />
      <Action icon={Download} text="Exportar DXF" onClick={props.onExportDxf} />
      <Action icon={LayoutGrid} text="Lotear" onClick={props.onSubdivide} />
      <Action icon={FileText} text="Planta PDF" onClick={props.onExportPlan} />
      <Action icon={ScrollText} text="Memorial" onClick={props.onMemorial} isMain />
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
  icon: LucideIcon;
  text?: string;
  onClick: () => void;
  /** For buttons that show only a sign. */
  label?: string;
  /**
   * Left out, aria-pressed is not rendered and the button is no toggle; false still marks a
   * toggle, one that is off.
   */
  isOn?: boolean;
  isMain?: boolean;
  /** The second of two quick taps does nothing. */
  isOnce?: boolean;
}

/**
 * Leave isOnce out instead of passing false: React writes data attributes as text, and the text
 * "false" would count as set in the row's click filter.
 */
function Action({ icon: Icon, text, onClick, label, isOn, isMain, isOnce }: ActionProps) {
  return (
    <button
      type="button"
      className={isMain ? styles.main : undefined}
      aria-label={label}
      aria-pressed={isOn}
      data-once={isOnce}
      onClick={onClick}
    >
      <Icon size={18} aria-hidden />
      {text}
    </button>
  );
}
