import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { CadEditorDrawing } from '../core/drawing';
import type { LatLon, ParsedData } from '../core/records';
import type { RingVertex } from '../core/ringVertex';
import type { Surface } from '../surface/surface';
import { useSurfaceView } from '../surface/useSurfaceView';
import { useBackGesture } from '../ui/hooks/useBackGesture';
import { Progress } from '../ui/Notice';
import styles from './CadEditor.module.css';
import type { CadState } from './cadModel';
import { countDrawn } from './cadOutputs';
import { EditorBottomBar } from './EditorBottomBar';
import { EditorGround } from './EditorGround';
import { EditorSheets } from './EditorSheets';
import { EditorTopBar } from './EditorTopBar';
import { createEditorState, type EditorState } from './editorState';
import { findResult } from './findOutline';
import { cancelOffset } from './offsetCommands';
import { putFarDraftBy } from './tools/outlineTool';
import { useCadGps } from './useCadGps';
import { useCadOutputs } from './useCadOutputs';
import { useCadPanels } from './useCadPanels';
import { useDxfImport } from './useDxfImport';
import { recordCadUsage, useEditor } from './useEditor';
import { useKeptDrawing } from './useKeptDrawing';
import { type StoredDrawing, useStoredDrawing } from './useStoredDrawing';
import { useToast } from './useToast';
import { useUndoKey } from './useUndoKey';

interface CadEditorProps {
  /** Receives the outline when the user goes on to its memorial. */
  onImported: (parsedData: ParsedData) => void;
  /** The user leaves, with the property's outline if there is one. `isOld`: it was there when the editor opened. */
  onBack: (ring?: RingVertex[], isOld?: boolean) => void;
  initialCenter?: LatLon;
  initialZoom?: number;
  initialDrawing?: CadEditorDrawing;
  /** The figure that was being drawn in it. */
  initialDraft?: CadState['draft'];
  /** Receives the drawing and the view when the screen goes away. */
  onPersist?: (state: CadState) => void;
  /** The ground of the map that the editor lies over; without it the editor has its own. */
  surface?: Surface;
}

const defaultCenter: LatLon = { lat: -3.4663, lon: -51.2 };
const defaultZoom = 16;
const zoomRange = { min: 3, max: 20 };

/** Draws and edits a drawing, on the satellite map or alone. */
export function CadEditor(props: CadEditorProps) {
  const stored = useStoredDrawing(!props.initialDrawing);
  if (stored.kind === 'reading') {
    return (
      <div className={styles.loading} data-map-control>
        <Progress label="Abrindo o desenho…" />
      </div>
    );
  }
  const { surface } = props;
  return surface ? (
    <Editor {...props} stored={stored} surface={surface} />
  ) : (
    <StandaloneEditor {...props} stored={stored} />
  );
}

function StandaloneEditor(props: CadEditorProps & { stored: StoredDrawing }) {
  const { kept } = props.stored;
  const element = useRef<HTMLDivElement>(null);
  const surface = useSurfaceView({
    element,
    zoomRange,
    firstView: () => ({
      ...(props.initialCenter ?? kept?.center ?? defaultCenter),
      zoom: Math.round(props.initialZoom ?? kept?.zoom ?? defaultZoom),
    }),
  });
  return (
    <div ref={element} className={styles.alone}>
      <Editor {...props} surface={surface} isAlone />
    </div>
  );
}

/** What became of the drawing that the user left. */
function tellOfOpening({ past }: EditorState, stored: StoredDrawing): string | undefined {
  if (stored.kind === 'unreadable') {
    return 'O desenho guardado não pôde ser lido agora. Ele continua no aparelho: feche e abra o Velunor de novo.';
  }
  const hasEndedLine = past.some(({ draft }) => draft.length > 1);
  return hasEndedLine
    ? 'A linha que você deixou em aberto em outro ponto do mapa foi concluída (↶ desfaz).'
    : undefined;
}

interface EditorProps extends CadEditorProps {
  stored: StoredDrawing;
  surface: Surface;
  isAlone?: boolean;
}

function beginDrawing({ initialDrawing, initialDraft, stored, surface }: EditorProps): EditorState {
  const { kept } = stored;
  const begun = createEditorState(initialDrawing ?? kept?.drawing, initialDraft ?? kept?.draft);
  return putFarDraftBy(begun, surface.latest());
}

function Editor(props: EditorProps) {
  const { surface, isAlone = false, onImported, onBack } = props;
  const messages = useToast();
  const gps = useCadGps(surface, messages.say, recordCadUsage);
  const editor = useEditor(() => beginDrawing(props), messages, gps.follow);
  const { state, latest, run, say } = editor;
  const [firstDrawing] = useState(state.drawing);
  const dxf = useDxfImport(surface, editor);
  const panels = useCadPanels();
  useKeptDrawing(surface, editor, props.onPersist);
  const outputs = useCadOutputs(surface, editor, onImported);
  const noteOpening = useEffectEvent(() => {
    recordCadUsage({
      toolId: 'cad_canvas',
      action: 'open',
      label: isAlone ? 'Projeto CAD' : 'Modo CAD no satelite',
      metadata: { embedded: !isAlone, hasDrawing: props.initialDrawing !== undefined },
    });
    const news = tellOfOpening(state, props.stored);
    if (news) say(news);
  });
  useEffect(() => noteOpening(), []);

  const close = () => {
    recordCadUsage({
      toolId: 'cad_back_to_satellite',
      action: 'close',
      label: 'Concluir CAD',
      metadata: countDrawn(latest()),
    });
    const result = findResult(latest().drawing, firstDrawing, surface.latest());
    if (result) onBack(result.ring, result.isOld);
    else onBack();
  };
  useBackGesture(() => {
    if (state.offset) run(cancelOffset);
    else if (panels.isOpen('layers')) panels.toggle('layers');
    else close();
  });
  useUndoKey(editor);
  const isMapShown = panels.isOpen('map');
  const shared = { surface, editor, panels, gps };
  return (
    <div className={styles.editor} data-map-control>
      <EditorGround
        surface={surface}
        editor={editor}
        gpsPosition={gps.marker?.position}
        hasGrid={isAlone && !isMapShown}
        isMapShown={isMapShown}
      />
      <EditorTopBar {...shared} isAlone={isAlone} onClose={close} />
      <EditorBottomBar {...shared} outputs={outputs} dxf={dxf} />
      <EditorSheets surface={surface} editor={editor} panels={panels} />
    </div>
  );
}
