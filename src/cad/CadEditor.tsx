import { useEffect, useEffectEvent, useRef } from 'react';
import type { CadEditorDrawing } from '../core/drawing/drawing';
import type { LatLon, ParsedData } from '../core/records';
import type { RingVertex } from '../core/survey/ringVertex';
import type { Surface } from '../surface/surface';
import { useSurfaceView } from '../surface/useSurfaceView';
import type { SurfaceView } from '../surface/view';
import { useBackGesture } from '../ui/hooks/useBackGesture';
import { Progress } from '../ui/Notice';
import styles from './CadEditor.module.css';
import { type CadState, perimeterLayerId, toPosition } from './drawing/cadModel';
import { useKeptDrawing, useStoredDrawing } from './drawing/useKeptDrawing';
import { useDxfImport } from './dxf/useDxfImport';
import { EditorBottomBar } from './screen/EditorBottomBar';
import { EditorGround } from './screen/EditorGround';
import { EditorSheets } from './screen/EditorSheets';
import { EditorTopBar } from './screen/EditorTopBar';
import { useCadGps } from './screen/useCadGps';
import { useCadPanels } from './screen/useCadPanels';
import { createEditorState, type EditorState } from './state/editorState';
import { findOutline } from './state/findOutline';
import { createUnplacedDrawing, lacksPlace } from './state/placement';
import { type Editor, recordCadUsage, useEditor, useEditorKeys, useToast } from './state/useEditor';
import { closeHandedOver, putFarDraftBy } from './tools/outlineTool';
import { countDrawn, useCadOutputs } from './useCadOutputs';

interface CadEditorProps {
  /** Receives the outline when the user goes on to its memorial. */
  onImported: (parsedData: ParsedData) => void;
  /** The user leaves, with the outline that is meant, if there is one. */
  onBack: (ring?: RingVertex[], origin?: OutlineOrigin) => void;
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

/** Which figure of the drawing an outline is. */
export interface OutlineOrigin {
  id: string;
  /** It was there when the editor opened. */
  isOld: boolean;
  /** It is on the perimeter's own layer: a figure of another one may be a house. */
  isPerimeter: boolean;
}

/** Anapu, in Pará. */
const defaultCenter: LatLon = { lat: -3.4663, lon: -51.2 };
const defaultZoom = 16;
const zoomRange = { min: 3, max: 20 };

/** Draws and edits a drawing, on the satellite map or alone. */
export function CadEditor(props: CadEditorProps) {
  const { surface, initialDrawing, initialDraft, initialCenter, initialZoom, ...handlers } = props;
  const stored = useStoredDrawing(!initialDrawing);
  if (stored.kind === 'reading') {
    return (
      <div className={styles.loading} data-map-control>
        <Progress label="Abrindo o desenho…" />
      </div>
    );
  }
  const { kind, kept } = stored;
  const opening: Opening = {
    drawing: initialDrawing ?? kept?.drawing,
    draft: initialDraft ?? kept?.draft,
    isHandedOver: initialDrawing !== undefined,
    isUnreadable: kind === 'unreadable',
  };
  if (surface) return <DrawingEditor {...handlers} opening={opening} surface={surface} />;
  const center = initialCenter ?? kept?.center ?? defaultCenter;
  const zoom = Math.round(initialZoom ?? kept?.zoom ?? defaultZoom);
  return <StandaloneEditor {...handlers} opening={opening} firstView={{ ...center, zoom }} />;
}

/** What the editor begins with. */
interface Opening extends Partial<Pick<CadState, 'drawing' | 'draft'>> {
  /** The drawing comes from the screen that opened the editor, and not from the device. */
  isHandedOver: boolean;
  /** The device doesn't hand over now what it keeps. */
  isUnreadable: boolean;
}

interface DrawingEditorProps extends Pick<CadEditorProps, 'onImported' | 'onBack' | 'onPersist'> {
  opening: Opening;
  surface: Surface;
  isAlone?: boolean;
}

interface StandaloneEditorProps extends Omit<DrawingEditorProps, 'surface' | 'isAlone'> {
  firstView: LatLon & { zoom: number };
}

function StandaloneEditor({ firstView, ...editor }: StandaloneEditorProps) {
  const element = useRef<HTMLDivElement>(null);
  const surface = useSurfaceView({ element, zoomRange, firstView: () => firstView });
  return (
    <div ref={element} className={styles.alone}>
      <DrawingEditor {...editor} surface={surface} isAlone />
    </div>
  );
}

function DrawingEditor(props: DrawingEditorProps) {
  const { opening, surface, isAlone = false, onImported, onBack, onPersist } = props;
  const messages = useToast();
  const gps = useCadGps(surface, messages.say, recordCadUsage);
  const begin = () => beginState(opening, surface.latest(), isAlone);
  const editor = useEditor(begin, messages, gps.follow);
  const dxf = useDxfImport(surface, editor);
  const panels = useCadPanels();
  useKeptDrawing(surface, editor, onPersist);
  const outputs = useCadOutputs(surface, editor, onImported);
  useOpeningNote(editor, opening, isAlone);
  useEditorKeys(editor);

  const close = () => {
    recordCadUsage({
      toolId: 'cad_back_to_satellite',
      action: 'close',
      label: 'Concluir CAD',
      metadata: countDrawn(editor.latest()),
    });
    const outline = findOutline(editor.latest(), surface.latest());
    // The map has no place for a figure that has none.
    const isNowhere = !isAlone && outline && lacksPlace(editor.latest().drawing, outline.figure.vertices);
    if (!outline || isNowhere) return onBack();
    const { figure, isOld, isDraft } = outline;
    if (isDraft) editor.run(closeHandedOver);
    const { layerId, vertices } = figure;
    const { id } = isDraft ? editor.latest().drawing.entities.at(-1)! : figure;
    onBack(vertices.map(toPosition), { id, isOld, isPerimeter: layerId === perimeterLayerId });
  };
  useBackGesture(close);

  const isMapShown = panels.isOpen('map');
  const isBlank = isAlone && !isMapShown;
  const shared = { surface, editor, panels, gps };
  return (
    <div className={styles.editor} data-map-control>
      <EditorGround
        surface={surface}
        editor={editor}
        gpsPosition={gps.marker?.position}
        isBlank={isBlank}
        isMapShown={isMapShown}
        meant={outputs.question?.figure}
      />
      <EditorTopBar {...shared} isAlone={isAlone} onClose={close} />
      <EditorBottomBar {...shared} outputs={outputs} dxf={dxf} isBlank={isBlank} />
      <EditorSheets surface={surface} editor={editor} panels={panels} outputs={outputs} />
    </div>
  );
}

/** An empty sheet that no map lies under has no place on the earth. */
function beginState({ drawing, draft = [] }: Opening, view: SurfaceView, isAlone: boolean): EditorState {
  const isEmpty = !drawing || (drawing.entities.length === 0 && draft.length === 0);
  if (isAlone && isEmpty) return createEditorState(createUnplacedDrawing(view));
  return putFarDraftBy(createEditorState(drawing, draft), view);
}

/** Counts the opening, and tells what became of the drawing that the user left. */
function useOpeningNote({ state, say }: Editor, opening: Opening, isAlone: boolean): void {
  const note = useEffectEvent(() => {
    recordCadUsage({
      toolId: 'cad_canvas',
      action: 'open',
      label: isAlone ? 'Projeto CAD' : 'Modo CAD no satelite',
      metadata: { embedded: !isAlone, hasDrawing: opening.isHandedOver },
    });
    // A figure that was put by is all that there can be to undo yet.
    const hasEndedLine = state.past.some(({ draft }) => draft.length > 1);
    if (opening.isUnreadable) {
      say(
        'O desenho guardado não pôde ser lido agora. Ele continua no aparelho: feche e abra o Velunor de novo.',
      );
    } else if (hasEndedLine) {
      say('A linha que você deixou em aberto em outro ponto do mapa foi concluída (↶ desfaz).');
    }
  });
  useEffect(() => note(), []);
}
