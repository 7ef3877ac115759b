import { type RefObject, useDeferredValue, useRef, useState } from 'react';
import type { CadState } from '../cad/cadModel';
import { hasAppliedLots, useDivision } from '../cad/division/useDivision';
import type { PublicFeature } from '../core/publicFeature';
import type { ParsedData } from '../core/records';
import { useConnectivity } from '../platform/fieldMode';
import { MovedGroup, PinchedStack } from '../surface/MovedGroup';
import type { Surface } from '../surface/surface';
import { useGestures } from '../surface/useGestures';
import { useStage, useSurfaceView } from '../surface/useSurfaceView';
import { useImageryTimeline } from '../temporal/imagery/useImageryTimeline';
import type { KeptSurveys } from '../temporal/review/surveySession';
import { useCadMode } from './cad/useCadMode';
import { chooseFirstDrawing, loadDrawingDraft, loadTakenFrom } from './drawing/drawingDraft';
import type { AreaVertex } from './drawing/drawnArea';
import { useAreaProject } from './drawing/useAreaProject';
import { useDrawnArea } from './drawing/useDrawnArea';
import { useSentVertices } from './drawing/useSentVertices';
import { useElevationProfile } from './field/useElevationProfile';
import { useFieldTools } from './field/useFieldTools';
import { useStakeout } from './field/useStakeout';
import type { LotHandOver, MapGroups } from './groups';
import { useFileImport } from './import/useFileImport';
import { useImageOverlay } from './import/useImageOverlay';
import { layers, type MapLayer } from './layers';
import layerStyles from './layers/drawings.module.css';
import { MapControls } from './MapControls';
import { MapSheets } from './MapSheets';
import styles from './map.module.css';
import { pressMap, tapMap } from './modes/modes';
import { isListOpen } from './openLists';
import { carryParcelFacts } from './registries/carryParcelFacts';
import { useKeptFeatures, useKeptLayers } from './registries/useKeptFeatures';
import { useMapFeatures } from './registries/useMapFeatures';
import { useParcelActions } from './registries/useParcelActions';
import { useReferenceLayers } from './registries/useReferenceLayers';
import { opensWithParcels, useRegistryFeatures } from './registries/useRegistryFeatures';
import type { SoughtTool } from './soughtTool';
import { findReview, type PropertyReview, useMapSurvey } from './temporal/useMapSurvey';
import { type MapMode, useMapMode } from './useMapMode';
import { useMapNotices } from './useMapNotices';
import { findFirstView, mapZoomRange } from './view/firstView';
import { loadLastView, useKeptView } from './view/lastView';
import { useMapOpening } from './view/useMapOpening';

export interface SatelliteMapScreenProps {
  /** Public layers to switch on: `car`, `sigef`, `ibge` or `ambiental`. */
  initialLayer?: string;
  /** The tool whose button is highlighted. */
  initialTool?: SoughtTool;
  /** The drawing begins with these, unless there are features. */
  initialVertices?: readonly AreaVertex[];
  initialFeatures?: readonly PublicFeature[];
  /** Begins a project from what was drawn or chosen, with the review of a chosen property. */
  onImported: (survey: ParsedData, review?: PropertyReview) => void;
  onBack: () => void;
  /** The CAD editor's drawing, and who keeps it. */
  cadState?: CadState;
  onCadState: (state: CadState) => void;
  lots: LotHandOver;
  /** The reviews of properties through the years that belong to the open project. */
  reviews: KeptSurveys;
}

/**
 * The satellite map. It only composes: each group of state in `groups.ts` is one hook, called here. What the groups
 * show are rows of `layers.tsx`, `tools.tsx`, `modes/modes.ts`, `sheets.tsx` and, for messages, `useMapNotices.ts`.
 *
 * A hook is given the groups that it works with, several as one record, so these stand above it. That makes the order:
 * the ground and what every other group needs, then what lies on the ground, then the tools.
 */
export function SatelliteMapScreen(props: SatelliteMapScreenProps) {
  const { initialFeatures = [] } = props;
  const [first] = useState(() => loadFirstDrawing(props));
  const [firstMode] = useState(() => chooseFirstMode(props, first.vertices));

  // The ground, the network, the notices, and what a tap does.
  const ground = useRef<HTMLDivElement>(null);
  const surface = useSurfaceView({
    element: ground,
    zoomRange: mapZoomRange,
    firstView: (width, height) => {
      const vertices = (initialFeatures.length > 0 && props.initialVertices) || first.vertices;
      return findFirstView({ features: initialFeatures, vertices, width, height, last: loadLastView() });
    },
  });
  const hasPlace = useMapOpening(surface, props, first.vertices);
  useKeptView(surface);
  const network = useConnectivity();
  const isOffline = network.effectiveOffline;
  const notices = useMapNotices();
  const mode = useMapMode(firstMode, firstMode === 'navigate' ? undefined : props.initialTool);

  // What lies on the ground: the drawn area, areas from files and searches, public layers.
  const area = useDrawnArea(first, notices);
  useSentVertices({ surface, area }, first.waiting);
  const features = useMapFeatures(surface, initialFeatures);
  const pickAreas = () => {
    if (area.latest().vertices.length === 0) mode.pickInsteadOfDrawing();
  };
  useKeptFeatures(features, pickAreas);
  const files = useFileImport({ features, notices, area, mode });
  const reference = useReferenceLayers({ surface, notices, isOffline }, props.initialLayer);
  const registries = useRegistryFeatures({ surface, notices, features, isOffline }, props.initialLayer);
  useKeptLayers(registries, pickAreas);

  // The tools.
  const parcels = useParcelActions(
    { surface, notices, mode, area, features, registries, isOffline },
    async (survey, feature) => props.onImported(survey, await findReview(feature, props.reviews)),
  );
  const plan = useImageOverlay({ surface, notices });
  const field = useFieldTools({ surface, area, mode }, hasPlace);
  const stakeout = useStakeout();
  const profile = useElevationProfile();
  const project = useAreaProject(area, async (drawn) => {
    const { vertices, takenFrom } = area.latest();
    const known = takenFrom && carryParcelFacts(drawn, vertices, takenFrom);
    if (known) props.onImported(known, await findReview(takenFrom, props.reviews));
    else props.onImported(drawn);
  });
  const cad = useCadMode(
    { surface, area },
    { state: props.cadState, keep: props.onCadState, begin: props.onImported },
  );
  const division = useDivision(area.vertices, (text, isStoreFull) =>
    isStoreFull ? notices.tell('storage', text, { lastsMs: 8000 }) : notices.tell('done', text),
  );
  const survey = useMapSurvey({ notices, mode, area, features }, props.reviews);
  const imagery = useImageryTimeline({
    surface,
    isOffline,
    focusGeometry: survey.feature?.geometry,
    reviewedYear: survey.feature && survey.activeObservation ? survey.activeYear : undefined,
    isCovered: cad.isOpen,
  });
  const map: MapGroups = {
    surface,
    network,
    notices,
    mode,
    area,
    features,
    plan,
    field,
    stakeout,
    profile,
    files,
    reference,
    registries,
    parcels,
    project,
    cad,
    division,
    lots: props.lots,
    survey,
    imagery,
  };

  useMapTouches(ground, map);

  return (
    <div className={styles.screen}>
      <div ref={ground} className={styles.ground}>
        <Layers map={map} surface={surface} />
      </div>
      {!cad.isOpen && <MapControls map={map} onBack={props.onBack} />}
      <MapSheets map={map} />
    </div>
  );
}

/** Hands each touch of the ground to what lies there, or to the present mode. */
function useMapTouches(ground: RefObject<HTMLElement | null>, map: MapGroups): void {
  // A tap beside an open list only closes it, and must not draw a corner.
  const isFolding = useRef(false);
  useGestures(ground, map.surface, {
    onPress(at, target) {
      isFolding.current = isListOpen();
      return isFolding.current ? undefined : pressMap(map, at, target);
    },
    onTap(at, isDouble) {
      if (!isFolding.current) tapMap(map, at, isDouble);
    },
  });
}

/** The user's unfinished drawing, or the vertices that another screen sent. Beside sent features only the former. */
function loadFirstDrawing({ initialFeatures = [], initialVertices }: SatelliteMapScreenProps) {
  const draft = loadDrawingDraft();
  const chosen = chooseFirstDrawing(draft, initialFeatures.length > 0 ? [] : initialVertices);
  return { ...chosen, takenFrom: chosen.vertices === draft ? loadTakenFrom() : undefined };
}

/** What the first tap does: it must not draw a corner where the user means to tap on a parcel or a lot. */
function chooseFirstMode(
  { initialTool, initialLayer, initialFeatures = [] }: SatelliteMapScreenProps,
  drawn: readonly AreaVertex[],
): MapMode {
  if (initialTool === 'navigate') return 'navigate';
  const isForAreas =
    initialFeatures.length > (drawn.length > 0 ? 1 : 0) ||
    opensWithParcels(initialLayer) ||
    initialLayer === 'ibge';
  if (isForAreas) return 'select-public';
  return hasAppliedLots(drawn) ? 'pan' : 'draw';
}

/** Everything that lies on the ground: pictures, then drawings, then markers. */
function Layers({ map, surface }: { map: MapGroups; surface: Surface }) {
  // Many drawings take a while after a zoom: until they are there the former ones stay, enlarged.
  const stage = useDeferredValue(useStage(surface));
  const list = (kind: MapLayer['kind']) =>
    layers.map(
      ({ id, kind: own, minZoom = 0, isOn, Layer }) =>
        own === kind &&
        stage.board.zoom >= minZoom &&
        (isOn?.(map) ?? true) && <Layer key={id} map={map} stage={stage} />,
    );
  return (
    <>
      <PinchedStack surface={surface}>{list('picture')}</PinchedStack>
      <MovedGroup surface={surface} board={stage.board} isOutsidePinch>
        <svg className={layerStyles.drawings} width="1" height="1" aria-hidden="true">
          {list('drawing')}
        </svg>
        {list('marker')}
      </MovedGroup>
    </>
  );
}
