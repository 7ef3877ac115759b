/*
 * Builds what the map screen works with by running its hooks in three layers, each taking the
 * result of the one before. The view, network state, notices and mode come first and are handed
 * down to the contents, and both of these to the tools. The drawing that is loaded at the start
 * feeds the first view, the starting mode and the drawn area. Projects leave through onImported,
 * mostly by way of handOver, which looks up a property's review first. As everything here is a
 * hook, the calls must keep the same order in each render.
 */
import { type RefObject, useState } from 'react';
import { useDivision } from '../cad/division/useDivision';
import type { CadState } from '../cad/drawing/cadModel';
import type { PublicFeature } from '../core/earth/publicFeature';
import type { ParsedData } from '../core/records';
import { useConnectivity } from '../platform/network/fieldMode';
import { useSurfaceView } from '../surface/useSurfaceView';
import { useImageryTimeline } from '../temporal/imagery/useImageryTimeline';
import type { KeptSurveys } from '../temporal/review/surveySession';
import type { GroundGroups } from './baseGroups';
import { useCadMode } from './cad/useCadMode';
import { selectUnlessDrawing } from './drawing/meantArea';
import { useAreaProject } from './drawing/useAreaProject';
import { useDrawnArea, useSentVertices } from './drawing/useDrawnArea';
import { useElevationProfile } from './field/useElevationProfile';
import { useFieldTools } from './field/useFieldTools';
import { useStakeout } from './field/useStakeout';
import type { ContentGroups, LotHandOver, MapGroups, ToolGroups } from './groups';
import { useFileImport } from './import/useFileImport';
import { useImageOverlay } from './import/useImageOverlay';
import { chooseFirstMode, type FirstDrawing, loadFirstDrawing, type MapOpening } from './opening';
import { carryParcelFacts } from './parcels/carryParcelFacts';
import { useContinuedMap, useKeptFeatures, useKeptLayers } from './parcels/keptContents';
import { useMapFeatures } from './parcels/useMapFeatures';
import { useParcelActions } from './parcels/useParcelActions';
import { useParcelSearch, usePointLookup } from './parcels/useParcelSearch';
import { useReferenceLayers } from './reference/useReferenceLayers';
import { useRegistryFeatures } from './registries/useRegistryFeatures';
import { findReview, type PropertyReview, useMapSurvey } from './temporal/useMapSurvey';
import { useMapMode } from './useMapMode';
import { longNoticeMs, useMapNotices } from './useMapNotices';
import { findFirstView, loadLastView, mapZoomRange, useKeptView } from './view/firstView';
import { useMapOpening } from './view/useMapOpening';

/** What the map is opened with, and what it hands back. */
export interface SatelliteMapScreenProps extends MapOpening {
  /** Begins a project from what was drawn or chosen, with the review of a chosen property. */
  onImported: (survey: ParsedData, review?: PropertyReview) => void;
  onBack: () => void;
  /** The CAD editor's drawing, and who keeps it. */
  cadState?: CadState;
  onCadState: (state: CadState) => void;
  /**
   * Handed on unchanged in the result; the division tool also takes its findProjectId.
   */
  lots: LotHandOver;
  /** The reviews of properties through the years that belong to the open project. */
  reviews: KeptSurveys;
}

/**
 * Creates the groups of `groups.ts`, a hook each. A hook is given the groups that it works with, so these come before
 * it: first the ground, then what lies on it, then the tools.
 */
export function useMapGroups(
  element: RefObject<HTMLElement | null>,
  props: SatelliteMapScreenProps,
): MapGroups {
  // The state initialiser loads the drawing once per mount, so later props can't replace what the
  // user has drawn since.
  const [first] = useState(() => loadFirstDrawing(props));
  const ground = useGround(element, props, first);
  const hasPlace = useMapOpening(ground.surface, props, first.vertices);
  const contents = useContents(ground, props, first);
  const tools = useTools({ ...ground, ...contents }, props, hasPlace);
  // In this merge a later group would replace an earlier one of the same name, so names must stay
  // distinct across the layers.
  return { ...ground, ...contents, ...tools, lots: props.lots };
}

function useGround(
  element: RefObject<HTMLElement | null>,
  props: SatelliteMapScreenProps,
  first: FirstDrawing,
): GroundGroups {
  const { initialFeatures = [], initialVertices, initialTool } = props;
  // Vertices that were sent beside features are shown, though the drawing doesn't begin with them.
  const vertices = (initialFeatures.length > 0 ? initialVertices : undefined) ?? first.vertices;
  const surface = useSurfaceView({
    element,
    zoomRange: mapZoomRange,
    // Called with the size of the view, which isn't known here. Features go before vertices, and
    // the last view counts only when there are neither.
    firstView: (width, height) =>
      findFirstView({ features: initialFeatures, vertices, width, height, last: loadLastView() }),
  });
  useKeptView(surface);
  // Kept from the first render, so that a change of props doesn't throw the user out of the
  // current mode.
  const [firstMode] = useState(() => chooseFirstMode(props, first.vertices));
  const isForStakeout = firstMode === 'navigate';
  // On an empty map the place is typed, and its button is one of the tools.
  const hasTargets = initialFeatures.length > 0 || first.vertices.length > 0;
  // A map opened to navigate has no sought tool, as the mode itself is what was asked for. Its
  // tools are hidden only if there is a target: with one feature they start hidden, with no
  // feature and no vertex they stay in sight.
  return {
    surface,
    network: useConnectivity(),
    notices: useMapNotices(),
    mode: useMapMode(firstMode, isForStakeout ? undefined : initialTool, isForStakeout && hasTargets),
  };
}

function useContents(
  ground: GroundGroups,
  { initialFeatures = [], initialLayer }: SatelliteMapScreenProps,
  first: FirstDrawing,
): ContentGroups {
  const { surface, network, notices, mode } = ground;
  const isOffline = network.effectiveOffline;
  const area = useDrawnArea(first, notices);
  useSentVertices({ surface, area }, first.waiting);
  const features = useMapFeatures(surface, initialFeatures);
  // One object for both restoring hooks below, so that useContinuedMap is asked once and both act
  // on the same answer.
  const kept = {
    isContinued: useContinuedMap(),
    onRestored: () => selectUnlessDrawing({ area, mode }),
  };
  useKeptFeatures(features, kept);
  const files = useFileImport({ surface, features, notices, area, mode });
  const reference = useReferenceLayers({ surface, notices, isOffline }, initialLayer);
  const registries = useRegistryFeatures({ surface, notices, features, isOffline }, initialLayer);
  // Has to come after the registries, whose layers it is given, as useKeptFeatures has to come
  // after the features.
  useKeptLayers(registries, kept);
  return { area, features, files, reference, registries };
}

function useTools(
  groups: GroundGroups & ContentGroups,
  { onImported, reviews, cadState, onCadState, lots }: SatelliteMapScreenProps,
  hasPlace: () => boolean,
): ToolGroups {
  const { surface, network, notices, area } = groups;
  const isOffline = network.effectiveOffline;
  const search = useParcelSearch(groups, isOffline);
  const lookup = usePointLookup(groups);
  /** Begins a project of a survey, with the review of the property that it was taken from. */
  const handOver = async (survey: ParsedData, property?: PublicFeature) =>
    onImported(survey, property && (await findReview(property, reviews)));
  // Takes handOver rather than onImported, so that a parcel's project waits for the search for its
  // review. Without a property nothing is searched and the review is undefined.
  const parcels = useParcelActions(groups, handOver);
  const plan = useImageOverlay({ surface, notices });
  const field = useFieldTools(groups, hasPlace);
  const stakeout = useStakeout();
  const profile = useElevationProfile();
  const project = useAreaProject(area, (drawn) => {
    // Read when the project begins, not from the render that created this callback, so that the
    // corners and the parcel they were taken from belong together.
    const { vertices, takenFrom } = area.latest();
    const known = takenFrom && carryParcelFacts(drawn, vertices, takenFrom);
    // Only a survey that got the parcel's facts is handed over with the parcel. If there was no
    // parcel, or no facts came of it, the plain drawing goes without a review.
    return known ? handOver(known, takenFrom) : handOver(drawn);
  });
  // Begins projects through onImported directly, so no review is looked up for a CAD drawing.
  const cad = useCadMode(groups, { state: cadState, keep: onCadState, begin: onImported });
  // A full store is told as an error. That kind has no duration of its own, so the 8 seconds given
  // here count, or 50 ms per character if that is longer: a text of 200 characters stays for 10
  // seconds.
  const division = useDivision(
    area.vertices,
    (text, isStoreFull) =>
      isStoreFull ? notices.tell('storage', text, { lastsMs: longNoticeMs }) : notices.tell('done', text),
    lots.findProjectId,
  );
  const survey = useMapSurvey(groups, reviews);
  // Comes after the survey because it follows the survey's property. The year is passed only while
  // an observation is active, otherwise the timeline gets undefined.
  const imagery = useImageryTimeline({
    surface,
    isOffline,
    focusGeometry: survey.feature?.geometry,
    reviewedYear: survey.feature && survey.activeObservation ? survey.activeYear : undefined,
    isCovered: cad.isOpen,
  });
  return {
    search,
    lookup,
    parcels,
    plan,
    field,
    stakeout,
    profile,
    project,
    cad,
    division,
    survey,
    imagery,
  };
}
