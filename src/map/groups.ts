import type { DividedTract } from '../cad/division/lots';
import type { Division } from '../cad/division/useDivision';
import type { PropertyInfo } from '../core/records';
import type { RingVertex } from '../core/survey/ringVertex';
import type { Stage } from '../surface/surface';
import type { ImageryTimeline } from '../temporal/imagery/useImageryTimeline';
import type { OpenTemporalSurvey } from '../temporal/review/surveySession';
import type { BaseGroups } from './baseGroups';
import type { CadMode } from './cad/useCadMode';
import type { AreaProject } from './drawing/useAreaProject';
import type { ElevationProfile } from './field/useElevationProfile';
import type { FieldTools } from './field/useFieldTools';
import type { Stakeout } from './field/useStakeout';
import type { FileImport } from './import/useFileImport';
import type { ImageOverlayState } from './import/useImageOverlay';
import type { ParcelActions } from './parcels/useParcelActions';
import type { ParcelSearch, PointLookup } from './parcels/useParcelSearch';
import type { ReferenceLayers } from './reference/useReferenceLayers';
import type { RegistryFeatures } from './registries/useRegistryFeatures';

/** What the program around the map does with the lots of a division. */
export interface LotHandOver {
  /** Makes a project of each lot. Returns a sentence that says why, if it can't. */
  openAll: (tract: DividedTract) => string | undefined;
  /** Begins a project of one of the lots. */
  send: (tract: DividedTract, index: number) => void;
  /** The property's data from the tract's project, if there is one. */
  findInfo: (ring: readonly RingVertex[]) => PropertyInfo | undefined;
  findProjectId: (ring: readonly RingVertex[]) => string | undefined;
}

/**
 * Everything that the map's parts and tables read: one group of state for each hook that `useMapGroups`
 * calls. A group owns its state; others call its functions.
 *
 * A group is a new record at each render; the lists and records in it are new only when they change. So a `memo`
 * component takes what it draws of a group, never the group itself. Only `surface` is one and the same all the time.
 */
export interface MapGroups extends BaseGroups, ContentGroups, ToolGroups {
  lots: LotHandOver;
}

/** What a layer is given to draw itself. */
export interface LayerProps {
  map: MapGroups;
  /** Where to draw: places go through `placeOnBoard(stage.board, place)`; outside `stage.area` nothing is seen. */
  stage: Stage;
}

/** What a sheet over the map is given. */
export interface SheetProps<Subject = true> {
  map: MapGroups;
  /** What the sheet is about. */
  subject: Subject;
}

/** What lies on the ground: the drawn area, areas from files and searches, public layers. */
export interface ContentGroups extends Pick<BaseGroups, 'area' | 'features'> {
  files: FileImport;
  reference: ReferenceLayers;
  registries: RegistryFeatures;
}

export interface ToolGroups {
  search: ParcelSearch;
  lookup: PointLookup;
  parcels: ParcelActions;
  /** The review of a property through the years. */
  survey: OpenTemporalSurvey;
  /** Satellite pictures of earlier years. */
  imagery: ImageryTimeline;
  /** A scanned plan laid over the ground. */
  plan: ImageOverlayState;
  field: FieldTools;
  stakeout: Stakeout;
  profile: ElevationProfile;
  project: AreaProject;
  cad: CadMode;
  division: Division;
}
