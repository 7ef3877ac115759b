import type { PublicFeature } from '../../core/publicFeature';
import type { LatLon } from '../../core/records';
import { getUserScope } from '../../platform/userScope';
import type { WaybackRelease } from '../imagery/releases';
import type { IssuerChoice, LendingProject } from './reportIssuer';
import {
  type EditedRole,
  emptyTemporalSurvey,
  maxSurveyYear,
  type TemporalCampaign,
  type TemporalClass,
  type TemporalObservation,
  type TemporalScene,
  type TemporalSurvey,
} from './surveyModel';
import { type EvidenceState, noPreviews } from './useEvidencePreviews';

/** A page that the phone threw away goes on at the year where it was. */
interface ReviewedProperty extends PublicFeature {
  observationId?: string;
}

/** Surveys of the open project, by the key of their perimeter, and who keeps them there. */
export interface KeptSurveys {
  surveys: Readonly<Record<string, unknown>>;
  keep: (key: string, survey: unknown) => void;
  /** The open project itself, if it has a place on earth. */
  project?: LendingProject;
  /** The property whose review was open when the phone threw the page away. */
  reviewed?: ReviewedProperty;
  noteReviewed?: (feature: ReviewedProperty | undefined) => void;
}

/** The map's drawing, which is lent to the survey while one is open. */
export interface SurveyGround {
  drawn: () => readonly LatLon[];
  /** Puts the user's drawing aside and begins with another, as a rule an empty one. */
  borrow: (drawn: readonly LatLon[]) => void;
  giveBack: () => void;
  /** Other points in place of the drawn ones. */
  replace: (drawn: readonly LatLon[]) => void;
  undo: () => void;
  tell: (text: string, isDone?: boolean) => void;
}

export type TemporalSaveState = 'idle' | 'saving' | 'saved' | 'error';

export interface SurveyState extends EvidenceState {
  /** The property under review; none while no survey is open. */
  feature?: PublicFeature;
  /** Who opened it. */
  owner: string | null;
  /** Milliseconds since 1970: the second of two quick taps on its button falls on the map. */
  openedAt: number;
  activeYear: number;
  activeClass: TemporalClass;
  /** The polygon whose outline is drawn anew. */
  reshapedId?: string;
  saveState: TemporalSaveState;
  /** Too large to go with the project to other devices. */
  staysHere: boolean;
  /** The report is being made. */
  isReporting: boolean;
  /** The page with all fields lies over the map. */
  isFormOpen: boolean;
  /** What that page has to say: the map's own notices lie beneath it. */
  told?: { text: string; isDone: boolean };
}

export const closedSurvey = (): SurveyState => ({
  key: '',
  owner: getUserScope(),
  openedAt: Date.now(),
  survey: emptyTemporalSurvey(),
  activeYear: maxSurveyYear,
  activeClass: 'exploracao_seletiva',
  activeObservationId: '',
  saveState: 'idle',
  staysHere: false,
  previews: noPreviews,
  busyRoles: {},
  isReporting: false,
  isFormOpen: false,
});

export interface OpenTemporalSurvey extends SurveyState {
  activeObservation?: TemporalObservation;
  /** Who signs its report. */
  issuer: IssuerChoice;
  start: (feature: ReviewedProperty) => Promise<void>;
  close: () => Promise<void>;
  updateCampaign: (fields: Partial<TemporalCampaign>) => void;
  addObservation: (year: number) => void;
  selectObservation: (id: string) => void;
  updateObservation: (id: string, fields: Partial<TemporalObservation>) => void;
  updateScene: (observationId: string, role: EditedRole, fields: Partial<TemporalScene>) => void;
  attachEvidence: (role: EditedRole, file: File) => Promise<void>;
  removeEvidence: (role: EditedRole) => Promise<void>;
  /** For what is drawn next; nothing that is there gets another date. */
  setYear: (year: number) => void;
  removeObservation: (id: string) => void;
  openForm: (isOpen: boolean) => void;
  setClass: (classe: TemporalClass) => void;
  setImagery: (text: string) => void;
  commitPolygon: () => void;
  undoVertex: () => void;
  clearPending: () => void;
  deleteVector: (id: string) => void;
  setVectorClass: (id: string, classe: TemporalClass) => void;
  /** Takes its outline back under the finger. */
  reshapeVector: (id: string) => void;
  importFile: (file: File) => Promise<void>;
  issueReport: () => Promise<void>;
  /** Two old pictures as the evidence of the active observation. Throws why not. */
  attachPair: (before: WaybackRelease | undefined, after: WaybackRelease | undefined) => Promise<void>;
}

/** What the actions on the open survey share. */
export interface SurveySession {
  ground: SurveyGround;
  /** At this very moment. */
  latest: () => SurveyState;
  update: (change: (state: SurveyState) => SurveyState) => void;
  change: (next: (survey: TemporalSurvey) => TemporalSurvey) => void;
  /** Where the user looks: on the map, or on the page that lies over it. */
  tell: (text: string, isDone?: boolean) => void;
  clearDrawing: () => void;
  findActive: () => TemporalObservation | undefined;
  /** Answers what went wrong. */
  save: () => Promise<string | undefined>;
}
