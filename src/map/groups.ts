import type { NamedLot } from '../cad/division/lots';
import type { FrontLine } from '../cad/division/roadLots';
import type { Division } from '../cad/division/useDivision';
import type { PropertyInfo } from '../core/records';
import type { RingVertex } from '../core/surveyFromRing';
import type { Connectivity } from '../platform/fieldMode';
import type { Surface } from '../surface/surface';
import type { ImageryTimeline } from '../temporal/imagery/useImageryTimeline';
import type { OpenTemporalSurvey } from '../temporal/review/surveySession';
import type { AreaProject } from './useAreaProject';
import type { CadMode } from './useCadMode';
import type { DrawnArea } from './useDrawnArea';
import type { ElevationProfile } from './useElevationProfile';
import type { FieldTools } from './useFieldTools';
import type { FileImport } from './useFileImport';
import type { ImageOverlayState } from './useImageOverlay';
import type { MapFeatures } from './useMapFeatures';
import type { MapModeState } from './useMapMode';
import type { MapNotices } from './useMapNotices';
import type { ParcelActions } from './useParcelActions';
import type { ReferenceLayers } from './useReferenceLayers';
import type { RegistryFeatures } from './useRegistryFeatures';
import type { Stakeout } from './useStakeout';

/** Where the lots of a division go on. */
export interface LotHandOver {
  /** Makes a project of each lot. Answers why it could not. */
  openAll?: (
    ring: readonly RingVertex[],
    lots: readonly NamedLot[],
    road: FrontLine | undefined,
  ) => string | undefined;
  /** Begins a project of one of the lots of a tract. */
  send?: (
    ring: readonly RingVertex[],
    lots: readonly NamedLot[],
    index: number,
    road: FrontLine | undefined,
  ) => void;
  /** What a project says of the tract, if there is one of its land. */
  findInfo?: (ring: readonly RingVertex[]) => PropertyInfo | undefined;
}

/**
 * Everything that the map's parts and tables read: one group of state for each hook that `SatelliteMapScreen`
 * creates. A group owns its state; others call its functions.
 */
export interface MapGroups {
  surface: Surface;
  network: Connectivity;
  notices: MapNotices;
  mode: MapModeState;
  area: DrawnArea;
  features: MapFeatures;
  files: FileImport;
  reference: ReferenceLayers;
  registries: RegistryFeatures;
  parcels: ParcelActions;
  /** The review of a property through the years. */
  survey: OpenTemporalSurvey;
  /** The ground as it was. */
  imagery: ImageryTimeline;
  plan: ImageOverlayState;
  field: FieldTools;
  stakeout: Stakeout;
  profile: ElevationProfile;
  project: AreaProject;
  cad: CadMode;
  division: Division;
  lots: LotHandOver;
}
