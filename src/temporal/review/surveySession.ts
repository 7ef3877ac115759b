import type { PublicFeature } from '../../core/earth/publicFeature';
import type { LatLon } from '../../core/records';
import { getUserScope } from '../../platform/store/userScope';
import type { WaybackRelease } from '../imagery/releases/releases';
import { emptyTemporalSurvey } from './record/emptySurvey';
import {
  type EditedRole,
  latestSurveyYear,
  type TemporalCampaign,
  type TemporalClass,
  type TemporalObservation,
  type TemporalScene,
  type TemporalSurvey,
} from './record/surveyModel';
import type { IssuerChoice, LendingProject } from './reportIssuer';

/** A property under review, with the observation that was active: a page that the phone discarded opens there again. */
interface ReviewedProperty extends PublicFeature {
  observationId?: string;
}

/** The surveys that are stored with the open project, by the key of their perimeter. */
export interface KeptSurveys {
  surveys: Readonly<Record<string, unknown>>;
  keep: (key: string, survey: unknown) => void;
  /** What the other projects on the device have of a perimeter: to a second device a review comes with its project. */
  findInProjects?: (key: string) => unknown[];
  /** The open project, if its place on earth is known. */
  project?: LendingProject;
  /** The property whose review was open when the phone discarded the page. */
  reviewed?: ReviewedProperty;
  noteReviewed?: (feature: ReviewedProperty | undefined) => void;
}

/** The map's drawing, with which the polygons of an open survey are drawn. */
export interface SurveyGround {
  drawn: () => readonly LatLon[];
  /** Puts the user's own drawing away and begins the given one, which is mostly empty. */
  borrow: (drawn: readonly LatLon[]) => void;
  /** Brings the user's own drawing back. */
  giveBack: () => void;
  /** Replaces the drawn points. */
  replace: (drawn: readonly LatLon[]) => void;
  undo: () => void;
  tell: (text: string, isDone?: boolean) => void;
}

export type TemporalSaveState = 'idle' | 'saving' | 'saved' | 'error';

export interface SurveyState {
  /** The property under review; undefined while no survey is open. */
  feature?: PublicFeature;
  /** The key of its perimeter, under which the survey is stored. */
  key: string;
  survey: TemporalSurvey;
  /** The user who opened the survey. */
  owner: string | null;
  /** Milliseconds since 1970. Taps right after the opening are ignored: they are the second half of a double tap. */
  openedAt: number;
  /** That of the active observation; without one, the year that the next one will have. */
  activeYear: number;
  activeClass: TemporalClass;
  activeObservationId: string;
  /** The polygon whose outline is being corrected. */
  reshapedId?: string;
  saveState: TemporalSaveState;
  /** The survey is too large to be stored with the project, so it stays on this device. */
  staysHere: boolean;
  /** The pictures of the active observation, as data URLs. */
  previews: Record<EditedRole, string | null>;
  busyRoles: Partial<Record<EditedRole, boolean>>;
  evidenceError?: string;
  /** The form lies over the map. */
  isFormOpen: boolean;
  /** A message on the form, since it covers the notices of the map. */
  told?: { text: string; isDone: boolean };
}

export const noPreviews = { anterior: null, posterior: null };

export const closedSurvey = (): SurveyState => ({
  key: '',
  owner: getUserScope(),
  openedAt: Date.now(),
  survey: emptyTemporalSurvey(),
  activeYear: latestSurveyYear(),
  activeClass: 'exploracao_seletiva',
  activeObservationId: '',
  saveState: 'idle',
  staysHere: false,
  previews: noPreviews,
  busyRoles: {},
  isFormOpen: false,
});

export const findActiveObservation = ({
  survey,
  activeObservationId,
}: Pick<SurveyState, 'survey' | 'activeObservationId'>): TemporalObservation | undefined =>
  survey.observations.find(({ id }) => id === activeObservationId);

/** The state with the year of its active observation, which another window may have changed as well. */
export function withActiveYear(state: SurveyState): SurveyState {
  const { year = state.activeYear } = findActiveObservation(state) ?? {};
  return year === state.activeYear ? state : { ...state, activeYear: year };
}

/** Opening and closing a review. */
export interface OpeningActions {
  start: (feature: ReviewedProperty) => Promise<void>;
  close: () => Promise<void>;
}

/** What is written about the review and its years. */
export interface ObservationActions {
  updateCampaign: (fields: Partial<TemporalCampaign>) => void;
  setImagery: (text: string) => void;
  addObservation: (year: number) => void;
  selectObservation: (id: string) => void;
  updateObservation: (id: string, fields: Partial<TemporalObservation>) => void;
  updateScene: (observationId: string, role: EditedRole, fields: Partial<TemporalScene>) => void;
  removeObservation: (id: string) => void;
  /** Chooses the year of the next polygons; those that are there keep theirs. */
  setYear: (year: number) => void;
}

/** The pictures of the active observation, which prove a change. */
export interface EvidenceActions {
  attachEvidence: (role: EditedRole, file: File) => Promise<void>;
  removeEvidence: (role: EditedRole) => Promise<void>;
  /** Attaches two old pictures. Throws a sentence for the user if it can't. */
  attachPair: (before: WaybackRelease | undefined, after: WaybackRelease | undefined) => Promise<void>;
}

/** Drawing, correcting, deleting and importing polygons. */
export interface PolygonActions {
  setClass: (classe: TemporalClass) => void;
  commitPolygon: () => void;
  undoVertex: () => void;
  clearPending: () => void;
  deleteVector: (id: string) => void;
  setVectorClass: (id: string, classe: TemporalClass) => void;
  /** Takes a polygon's outline into the drawing, to correct it. */
  reshapeVector: (id: string) => void;
  importFile: (file: File) => Promise<void>;
}

export interface ReviewReport {
  /** The expert who signs it. */
  issuer: IssuerChoice;
  /** It is being made. */
  isBusy: boolean;
  /** Also hands it over. */
  make: () => Promise<void>;
}

/** A review as the map and its form see it. */
export interface OpenTemporalSurvey
  extends SurveyState,
    OpeningActions,
    ObservationActions,
    EvidenceActions,
    PolygonActions {
  activeObservation?: TemporalObservation;
  report: ReviewReport;
  openForm: (isOpen: boolean) => void;
}

/** What all actions on the open survey need. */
export interface SurveySession {
  ground: SurveyGround;
  /** The state right now, which may be newer than the last render's. */
  latest: () => SurveyState;
  update: (change: (state: SurveyState) => SurveyState) => void;
  change: (next: (survey: TemporalSurvey) => TemporalSurvey) => void;
  /** Shows a message on the map or, while the form is open, on the form. */
  tell: (text: string, isDone?: boolean) => void;
  clearDrawing: () => void;
  findActive: () => TemporalObservation | undefined;
  /** Saves the survey now. Returns a sentence for the user if that failed. */
  save: () => Promise<string | undefined>;
}
