/*
 * Draws the lower edge of the CAD editor: progress and toast, the buttons for position and zoom,
 * the row of tools and the row of actions. It keeps no state of the drawing: a tool button sends a
 * command through `run`, while the zoom buttons act on the surface directly. The actions come from
 * `listCadActions`, to which this code adds the step that opens the chooser for a DXF. The file
 * that is picked goes to `dxf.start`, and the progress of an import comes back in through the same
 * `dxf` prop.
 */
import { Crosshair, Minus, Plus } from 'lucide-react';
import { useRef } from 'react';
import { satelliteCredit } from '../../platform/tiles/satelliteCredit';
import type { Surface } from '../../surface/surface';
import { HiddenFileField } from '../../ui/fields/HiddenFileField';
import { Progress } from '../../ui/Notice';
import styles from '../CadEditor.module.css';
import { type CadActionGround, listCadActions } from '../cadActions';
import { cadTools, findCadTool } from '../cadTools';
import type { DxfImporting } from '../dxf/useDxfImport';
import { type Command, chooseTool, type EditorState } from '../state/editorState';
import { type Editor, recordCadUsage } from '../state/useEditor';
import type { CadOutputs } from '../useCadOutputs';
import type { CadGps } from './useCadGps';
import type { CadPanels } from './useCadPanels';

interface EditorBottomBarProps {
  surface: Surface;
  editor: Editor;
  panels: CadPanels;
  gps: CadGps;
  outputs: CadOutputs;
  dxf: DxfImporting;
  isBlank: boolean;
}

/** The tools and actions, and above them what came of the last one. */
export function EditorBottomBar({
  surface,
  editor,
  panels,
  gps,
  outputs,
  dxf,
  isBlank,
}: EditorBottomBarProps) {
  const { state, run, toast } = editor;
  // When an output is being made during a DXF import, the output wins: its text is the label and
  // the value is left undefined, so the import's progress never stands under the wrong label. The
  // import is tested against undefined, so a progress of 0 already shows the bar.
  return (
    <div className={styles.bottom}>
      <div className={styles.overBars}>
        <div className={styles.news}>
          {(dxf.progress !== undefined || outputs.work) && (
            <div className={styles.progress}>
              <Progress
                label={outputs.work ?? 'Abrindo o DXF…'}
                value={outputs.work ? undefined : dxf.progress}
              />
            </div>
          )}
          {toast && (
            <p className={state.offset ? styles.toastOverSheet : styles.toast} role="status">
              {toast}
            </p>
          )}
        </div>
        <GroundButtons surface={surface} gps={gps} />
      </div>
      {panels.isOpen('map') && <small className={styles.attribution}>{satelliteCredit}</small>}
      <div className={styles.bars} data-cad-bar>
        <ToolBar chosen={state.tool} run={run} />
        <CadActionBar
          state={state}
          run={run}
          surface={surface}
          panels={panels}
          outputs={outputs}
          isBlank={isBlank}
          onImportDxf={dxf.start}
        />
      </div>
    </div>
  );
}

function GroundButtons({ surface, gps }: { surface: Surface; gps: CadGps }) {
  // Takes the zoom at the tap and not at the render, so a step starts from wherever the surface is
  // by then: at 17.4 the plus button asks for 18.4 and the minus button for 16.4.
  const zoomBy = (steps: number) => surface.zoomTo(surface.latest().zoom + steps);
  return (
    <div className={styles.round}>
      <button
        type="button"
        aria-label="Minha localização (GPS)"
        aria-pressed={gps.marker !== undefined}
        onClick={gps.locate}
      >
        <Crosshair size={20} aria-hidden />
      </button>
      <button type="button" aria-label="Aproximar" onClick={() => zoomBy(1)}>
        <Plus size={20} aria-hidden />
      </button>
      <button type="button" aria-label="Afastar" onClick={() => zoomBy(-1)}>
        <Minus size={20} aria-hidden />
      </button>
    </div>
  );
}

/** What the next tap does, and the other tools. */
function ToolBar({ chosen, run }: { chosen: EditorState['tool']; run: (command: Command) => void }) {
  // `chosen` is just an id. The hint needs the whole entry, with its icon and tip, while the row
  // marks the pressed button by comparing the same id, so the two agree.
  const tool = findCadTool(chosen);
  return (
    <>
      <p className={styles.hint}>
        <tool.icon size={18} aria-hidden />
        <strong>{tool.name}</strong> · {tool.tip}
      </p>
      <div className={styles.tools}>
        {cadTools.map(({ id, name, short, icon: Icon }) => (
          <button
            key={id}
            type="button"
            aria-label={name}
            aria-pressed={id === chosen}
            onClick={() => run(chooseTool(id, name))}
          >
            <Icon size={22} aria-hidden />
            {short ?? name}
          </button>
        ))}
      </div>
    </>
  );
}

/**
 * `chooseDxf` is left out because the action bar makes it itself: it owns the file field that has
 * to be opened.
 */
interface CadActionBarProps extends Omit<CadActionGround, 'chooseDxf'> {
  onImportDxf: (file: File) => void;
}

/**
 * Turns each entry of `listCadActions` into a button. An entry that says nothing of `isShown` is
 * shown. The key is the place in the full list, hidden entries included, so a button keeps its
 * identity when a neighbour disappears.
 */
export function CadActionBar({ onImportDxf, ...ground }: CadActionBarProps) {
  const chooser = useRef<HTMLInputElement>(null);
  const chooseDxf = () => {
    // Recorded when the chooser is asked for, so a user who then picks no file is counted too.
    recordCadUsage({ toolId: 'cad_import_dxf_button', action: 'open', label: 'Abrir importacao DXF' });
    // Browsers want a user's gesture behind a file chooser, so this click belongs directly in the
    // tap; waiting for something slow before it could keep the chooser shut.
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
