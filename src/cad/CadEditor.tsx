import { Check, ChevronLeft, Crosshair, Layers, Minus, Plus } from 'lucide-react';
import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { CadEditorDrawing } from '../core/drawing';
import type { LatLon, ParsedData } from '../core/records';
import type { RingVertex } from '../core/surveyFromRing';
import { useConnectivity } from '../platform/fieldMode';
import { isMapboxSatelliteActive } from '../platform/satelliteCapture';
import { satelliteCredit } from '../platform/satelliteCredit';
import { getUserScope } from '../platform/userScope';
import { onceProjectStored } from '../project/projectStore';
import type { Travel } from '../surface/gestures';
import { PinchedStack } from '../surface/MovedGroup';
import type { Surface } from '../surface/surface';
import { TileLayer } from '../surface/TileLayer';
import { useGestures } from '../surface/useGestures';
import { useSurfaceView } from '../surface/useSurfaceView';
import { extentOf } from '../surface/view';
import { useBackGesture } from '../ui/hooks/useBackGesture';
import { Progress } from '../ui/Notice';
import { CadActionBar } from './CadActionBar';
import styles from './CadEditor.module.css';
import { CogoEntrySheet, OffsetSheet, TextPromptSheet } from './CadEntrySheets';
import { CadLayersPanel } from './CadLayersPanel';
import { CoordinateTable, MeasureChip, StakeoutReadout } from './CadPanels';
import { type CadState, findPerimeterPolygon, toPosition } from './cadModel';
import { countDrawn } from './cadOutputs';
import { cadTools } from './cadTools';
import { EditorMarks, SelectionWindow } from './EditorMarks';
import { EntityCanvas } from './EntityCanvas';
import { applyOffset } from './editCommands';
import {
  type Command,
  chooseTool,
  createEditorState,
  type EditorState,
  type OffsetRequest,
} from './editorState';
import {
  isLargeDrawingKept,
  type KeptDrawing,
  keepDrawing,
  loadKeptDrawing,
  loadLargeDrawing,
} from './keptDrawing';
import { addTypedVertex, putFarDraftBy } from './tools/outlineTool';
import { useCadGps } from './useCadGps';
import { useCadOutputs } from './useCadOutputs';
import { useCadPanels } from './useCadPanels';
import { useDxfImport } from './useDxfImport';
import { recordCadUsage, useEditor } from './useEditor';
import { useKeptDrawing } from './useKeptDrawing';
import { useSelectDrag } from './useSelectDrag';

interface CadEditorProps {
  /** Receives the outline when the user goes on to its memorial. */
  onImported: (parsedData: ParsedData) => void;
  /** The user leaves; with the outline of the property when there is one, which may be as old as the drawing. */
  onBack: (ring?: RingVertex[], isOld?: boolean) => void;
  initialCenter?: LatLon;
  initialZoom?: number;
  initialDrawing?: CadEditorDrawing;
  /** The figure that was being drawn in it. */
  initialDraft?: CadState['draft'];
  /** Receives the drawing and the view when the screen goes away, unless the outline went to its memorial. */
  onPersist?: (state: CadState) => void;
  /** The ground of the map that the editor lies over; without it the editor has its own. */
  surface?: Surface;
}

const defaultCenter: LatLon = { lat: -3.4663, lon: -51.2 };
const defaultZoom = 16;
const zoomRange = { min: 3, max: 20 };

/** Draws and edits a drawing, on the satellite map or alone. */
export function CadEditor(props: CadEditorProps) {
  const [kept, setKept] = useState(() => (props.initialDrawing ? undefined : loadKeptDrawing()));
  const [isLoading, setLoading] = useState(() => !props.initialDrawing && isLargeDrawingKept());
  useEffect(() => {
    if (!isLoading) return;
    void loadLargeDrawing().then((drawing) => {
      setKept(drawing);
      setLoading(false);
    });
  }, [isLoading]);
  if (isLoading) {
    return (
      <div className={styles.loading} data-map-control>
        <Progress label="Abrindo o desenho…" />
      </div>
    );
  }
  if (!props.surface) return <StandaloneEditor {...props} kept={kept} />;
  return <Editor {...props} kept={kept} surface={props.surface} />;
}

interface KeptProps {
  /** What was being drawn when the program ended without being asked. */
  kept?: KeptDrawing;
}

function StandaloneEditor(props: CadEditorProps & KeptProps) {
  const { kept } = props;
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

/** Small movements of a finger that lifts are a tap; longer ones drag. */
const tapPathPx = 8;
const isTap = ({ path }: Travel) => path < tapPathPx;
const isDrag = ({ path }: Travel) => path > tapPathPx;

function findOutlineVertices(drawing: CadEditorDrawing, lookedAt: LatLon) {
  const outline =
    findPerimeterPolygon(drawing, lookedAt) ?? drawing.entities.find(({ type }) => type === 'polygon');
  return outline && outline.vertices.length >= 3 ? outline.vertices : undefined;
}

/** A typed side may lead out of the view. */
function showVertex(surface: Surface, position: LatLon): void {
  const [west, south, east, north] = extentOf(surface.latest());
  const { lat, lon } = position;
  if (lat < south || lat > north || lon < west || lon > east) surface.show(position);
}

function GroundButtons({ surface, gps }: { surface: Surface; gps: ReturnType<typeof useCadGps> }) {
  const zoomBy = (steps: number) => surface.zoomTo(surface.latest().zoom + steps);
  return (
    <div className={styles.round}>
      <button
        type="button"
        aria-label="Minha localização (GPS)"
        aria-pressed={gps.position !== undefined}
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
  const tool = cadTools.find(({ id }) => id === chosen)!;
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

const cancelOffset: Command = (state) => ({ state: { ...state, offset: undefined } });

const changeOffset =
  (change: Partial<OffsetRequest>): Command =>
  (state) => ({ state: state.offset ? { ...state, offset: { ...state.offset, ...change } } : undefined });

interface EditorSheetsProps {
  surface: Surface;
  editor: ReturnType<typeof useEditor>;
  panels: ReturnType<typeof useCadPanels>;
}

/** What is typed for the drawing. */
function EditorSheets({ surface, editor, panels }: EditorSheetsProps) {
  const { state, run, request } = editor;
  const { offset, draft } = state;
  return (
    <>
      {offset && (
        <OffsetSheet
          offset={offset}
          onDistanceChange={(distanceText) => run(changeOffset({ distanceText }))}
          onFlip={() => {
            recordCadUsage({ toolId: 'cad_offset_flip', action: 'change', label: 'Inverter offset CAD' });
            run(changeOffset({ side: offset.side === 1 ? -1 : 1 }));
          }}
          onConfirm={() => run(applyOffset)}
          onCancel={() => run(cancelOffset)}
        />
      )}
      {panels.isOpen('cogo') && (
        <CogoEntrySheet
          last={draft.at(-1)}
          onClose={() => panels.close('cogo')}
          onAdd={(position) => {
            run(addTypedVertex(position));
            panels.close('cogo');
            showVertex(surface, position);
          }}
        />
      )}
      {request && (
        <TextPromptSheet
          key={request.title}
          {...request}
          onClose={editor.closeRequest}
          onAnswer={(text) => run(request.answer(text))}
        />
      )}
    </>
  );
}

interface EditorProps extends CadEditorProps, KeptProps {
  surface: Surface;
  isAlone?: boolean;
}

function Editor(props: EditorProps) {
  const {
    surface,
    isAlone = false,
    initialDrawing,
    initialDraft,
    kept,
    onImported,
    onBack,
    onPersist,
  } = props;
  const ground = useRef<HTMLDivElement>(null);
  const followGps = useRef(() => {});
  const editor = useEditor(
    () =>
      putFarDraftBy(
        createEditorState(initialDrawing ?? kept?.drawing, initialDraft ?? kept?.draft),
        surface.latest(),
      ),
    () => followGps.current(),
  );
  const { state, latest, run, say } = editor;
  const [firstDrawing] = useState(state.drawing);
  const gps = useCadGps(surface, say, recordCadUsage);
  const dxf = useDxfImport(surface, editor);
  const selectDrag = useSelectDrag(surface, editor);
  const { effectiveOffline } = useConnectivity();
  const panels = useCadPanels();
  const isMapShown = panels.isOpen('map');
  const areLayersOpen = panels.isOpen('layers');
  const isHandedOver = useRef(false);
  const outputs = useCadOutputs(surface, editor, (survey) => {
    isHandedOver.current = true;
    onImported(survey);
  });
  const readState = (): KeptDrawing => {
    const { lat, lon, zoom } = surface.latest();
    const { drawing, draft } = latest();
    return { drawing, draft, center: { lat, lon }, zoom };
  };
  useKeptDrawing(state, readState);
  const { drawing, selection, offset } = state;
  const activeLayer = drawing.layers.find(({ id }) => id === state.activeLayerId);
  const selected = useMemo(() => {
    const ids = new Set(selection);
    return ids.size > 0 ? drawing.entities.filter(({ id }) => ids.has(id)) : [];
  }, [drawing.entities, selection]);

  useLayoutEffect(() => {
    followGps.current = gps.follow;
  });
  useGestures(ground, surface, {
    controls: 'button',
    isTap,
    isDrag,
    onPress: state.tool === 'select' ? selectDrag.press : undefined,
    onTap: ({ x, y }) => {
      const { tap } = cadTools.find(({ id }) => id === latest().tool)!;
      if (tap) run((current) => tap(current, { view: surface.latest(), x, y }));
    },
  });
  const noteOpening = useEffectEvent(() => {
    recordCadUsage({
      toolId: 'cad_canvas',
      action: 'open',
      label: isAlone ? 'Projeto CAD' : 'Modo CAD no satelite',
      metadata: { embedded: !isAlone, hasDrawing: initialDrawing !== undefined },
    });
    if (state.past.length > 0)
      say('A linha que você deixou em aberto em outro ponto do mapa foi concluída (↶ desfaz).');
  });
  const [owner] = useState(getUserScope);
  const handOver = useEffectEvent(() => {
    // Signing out closes the editor: the next user must not find this drawing.
    if (getUserScope() !== owner) return;
    void keepDrawing(readState());
    if (!isHandedOver.current) onPersist?.(readState());
    // The project has the boundary once it is stored.
    else onceProjectStored(() => getUserScope() === owner && void keepDrawing(undefined));
  });
  useEffect(() => {
    noteOpening();
    return () => handOver();
  }, []);

  const close = () => {
    recordCadUsage({
      toolId: 'cad_back_to_satellite',
      action: 'close',
      label: 'Concluir CAD',
      metadata: countDrawn(latest()),
    });
    const lookedAt = surface.latest();
    const outline = findOutlineVertices(latest().drawing, lookedAt);
    if (outline) onBack(outline.map(toPosition), outline === findOutlineVertices(firstDrawing, lookedAt));
    else onBack();
  };
  const toggleLayers = () => panels.toggle('layers');
  useBackGesture(() => {
    if (offset) run(cancelOffset);
    else if (areLayersOpen) toggleLayers();
    else close();
  });
  return (
    <div className={styles.editor} data-map-control>
      <div ref={ground} className={styles.ground}>
        {isAlone && !isMapShown && <div className={styles.grid} />}
        <PinchedStack surface={surface}>
          {isMapShown && <TileLayer surface={surface} offline={effectiveOffline} />}
          <EntityCanvas
            surface={surface}
            entities={selectDrag.resting ?? drawing.entities}
            layers={drawing.layers}
            snapOnly={state.snapOnly}
            isSelected={false}
          />
          <EntityCanvas
            surface={surface}
            entities={selected}
            layers={drawing.layers}
            snapOnly={state.snapOnly}
            isSelected
            isOutline={!selectDrag.resting}
            selectedVertex={state.selectedVertex}
          />
          <EditorMarks surface={surface} state={state} gpsPosition={gps.position} />
        </PinchedStack>
        {selectDrag.window && <SelectionWindow {...selectDrag.window} />}
      </div>

      <div className={styles.top}>
        <header className={styles.header} data-cad-bar>
          <button type="button" onClick={close}>
            {isAlone ? <ChevronLeft size={18} aria-hidden /> : <Check size={18} aria-hidden />}
            {isAlone ? 'Voltar' : 'Concluir CAD'}
          </button>
          {isAlone && (
            <h1>
              Projeto CAD <span>Velunor</span>
            </h1>
          )}
          <button
            type="button"
            className={styles.layerButton}
            style={{ borderColor: activeLayer?.color }}
            aria-expanded={areLayersOpen}
            onClick={toggleLayers}
          >
            <Layers size={18} aria-hidden />
            <span>{activeLayer?.name}</span>
          </button>
        </header>
        <MeasureChip state={state} />
        {state.tool === 'stakeout' && state.stakeoutTarget && (
          <StakeoutReadout target={state.stakeoutTarget} position={gps.position} />
        )}
        {panels.isOpen('table') && <CoordinateTable state={state} lookedAt={surface.latest()} />}
        {areLayersOpen && (
          <CadLayersPanel state={state} run={run} onUse={recordCadUsage} onClose={toggleLayers} />
        )}
      </div>

      <div className={styles.bottom}>
        <GroundButtons surface={surface} gps={gps} />
        {isMapShown && (
          <small className={styles.attribution}>
            {isMapboxSatelliteActive() ? satelliteCredit : '© Esri, Maxar'}
          </small>
        )}
        {(dxf.progress !== undefined || outputs.work) && (
          <div className={styles.progress}>
            <Progress
              label={outputs.work ?? 'Abrindo o DXF…'}
              value={outputs.work ? undefined : dxf.progress}
            />
          </div>
        )}
        {editor.toast && (
          <p className={offset ? styles.toastOverSheet : styles.toast} role="status">
            {editor.toast}
          </p>
        )}
        <div className={styles.bars} data-cad-bar>
          <ToolBar chosen={state.tool} run={run} />
          <CadActionBar
            state={state}
            run={run}
            surface={surface}
            panels={panels}
            outputs={outputs}
            onImportDxf={dxf.start}
          />
        </div>
      </div>
      <EditorSheets surface={surface} editor={editor} panels={panels} />
    </div>
  );
}
