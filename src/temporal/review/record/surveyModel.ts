import type { LonLatRing } from '../../../core/earth/publicFeature';
import type { LonLatBox } from '../../../core/records';
import { compareTexts } from '../../isoDays';

/**
 * The review of a property through the years: for each year an observation with a picture from before and one from
 * after, and the polygons of what changed, drawn by an interpreter.
 */

export type TemporalClass = 'exploracao_seletiva' | 'degradacao' | 'corte_raso' | 'outra';
export type CampaignStatus = 'rascunho' | 'em_revisao' | 'revisado';
export type ObservationStatus = 'rascunho' | 'revisado_com_ocorrencia' | 'revisado_sem_ocorrencia';
export type InterpretationConfidence = 'baixa' | 'media' | 'alta';
export type SceneRole = 'anterior' | 'posterior' | 'referencia';
/** The roles of the two pictures that are compared. */
export type EditedRole = Exclude<SceneRole, 'referencia'>;

export const editedRoles: readonly EditedRole[] = ['anterior', 'posterior'];

export interface TemporalCampaign {
  id: string;
  name: string;
  method: string;
  status: CampaignStatus;
  reviewer?: string;
  createdAt?: string;
}

export interface TemporalScene {
  id: string;
  role: SceneRole;
  /** YYYY-MM-DD */
  acquisitionDate?: string;
  provider?: string;
  sensor?: string;
  product?: string;
  reference?: string;
  sourceUrl?: string;
  spatialResolutionM?: number;
  cloudCoverPct?: number;
  notes?: string;
  /** The id of the picture, which itself stays on the device that attached it. */
  attachmentId?: string;
  previewAttachmentId?: string;
  attachmentFileName?: string;
  attachmentMimeType?: string;
  attachmentSize?: number;
  attachmentLastModified?: number;
  attachmentSha256?: string;
  /** When the picture was attached or, without one, when it was removed. */
  attachmentSavedAt?: string;
  /** Known only of pictures that the program took itself. */
  attachmentBox?: LonLatBox;
}

/** Tells whether one of two copies of a record has all changes of the other. */
export interface ChangeCount {
  updatedAt: string;
  /** How often each window has changed the record. */
  changes?: Record<string, number>;
  /** The `updatedAt` of the last counted change. It differs from `updatedAt` after a change by an older version. */
  countedAt?: string;
}

export interface TemporalObservation extends ChangeCount {
  id: string;
  year: number;
  status: ObservationStatus;
  scenes: TemporalScene[];
  createdAt: string;
  confidence?: InterpretationConfidence;
  notes?: string;
  reviewer?: string;
}

export interface TemporalVector {
  id: string;
  year: number;
  classe: TemporalClass;
  /** Closed rings, the outer one first. */
  rings: LonLatRing[];
  source: 'desenho' | 'importado';
  createdAt: string;
  label?: string;
  observationId?: string;
  confidence?: InterpretationConfidence;
  notes?: string;
  areaHa?: number;
  /** When its class or its outline was last corrected. */
  updatedAt?: string;
}

export interface TemporalSurvey extends ChangeCount {
  schemaVersion: 2;
  campaign: TemporalCampaign;
  observations: TemporalObservation[];
  vectors: TemporalVector[];
  /** In ascending order, each year once. */
  reviewedYears: number[];
  imagerySource: string;
  /** Ids of deleted observations and polygons, so that another copy doesn't bring them back. */
  removed?: string[];
}

export function isReviewedObservation({ status }: Pick<TemporalObservation, 'status'>): boolean {
  return status !== 'rascunho';
}

export function scenesWithRole({ scenes }: TemporalObservation, role: SceneRole): TemporalScene[] {
  return scenes.filter((scene) => scene.role === role);
}

export function sceneOfRole(
  observation: TemporalObservation | undefined,
  role: SceneRole,
): TemporalScene | undefined {
  return observation?.scenes.find((scene) => scene.role === role);
}

/** The observations, the latest year first; those of one year in the order in which they were added. */
export function listObservationsByYear(observations: readonly TemporalObservation[]): TemporalObservation[] {
  return observations.toSorted((a, b) => b.year - a.year || compareTexts(a.createdAt, b.createdAt));
}

let idCount = 0;

/** A new id, also on platforms without `randomUUID`. */
export function newPrefixedId(prefix: 'camp' | 'obs' | 'scene'): string {
  idCount += 1;
  const own = globalThis.crypto?.randomUUID?.() ?? `${Date.now().toString(36)}-${idCount.toString(36)}`;
  return `${prefix}-${own}`;
}

export function newObservation(
  year: number,
  fields: Partial<Pick<TemporalObservation, 'notes' | 'reviewer'>> = {},
): TemporalObservation {
  const at = new Date().toISOString();
  return {
    id: newPrefixedId('obs'),
    year,
    status: 'rascunho',
    scenes: [],
    ...fields,
    createdAt: at,
    updatedAt: at,
  };
}

/** What users read for the codes of a review. */
export const temporalClassLabels: Record<TemporalClass, string> = {
  exploracao_seletiva: 'Exploração seletiva',
  degradacao: 'Degradação florestal',
  corte_raso: 'Corte raso',
  outra: 'Outra intervenção',
};
export const temporalClassOrder = Object.keys(temporalClassLabels) as TemporalClass[];

export const temporalClassColors: Record<TemporalClass, string> = {
  exploracao_seletiva: '#D97706',
  degradacao: '#B45309',
  corte_raso: '#DC2626',
  outra: '#64748B',
};

export const observationStatusLabels: Record<ObservationStatus, string> = {
  rascunho: 'Rascunho',
  revisado_com_ocorrencia: 'Revisado — com ocorrência',
  revisado_sem_ocorrencia: 'Revisado — sem ocorrência',
};

export const campaignStatusLabels: Record<CampaignStatus, string> = {
  rascunho: 'Rascunho',
  em_revisao: 'Em revisão',
  revisado: 'Revisado',
};

export const confidenceLabels: Record<InterpretationConfidence, string> = {
  baixa: 'Baixa',
  media: 'Média',
  alta: 'Alta',
};

/** The choices of a field, in the order of their labels. */
export const optionsOf = <Value extends string>(labels: Record<Value, string>) =>
  (Object.keys(labels) as Value[]).map((value) => ({ value, label: labels[value] }));

/** The first year that a review can have. */
export const minSurveyYear = 1985;

export const latestSurveyYear = () => new Date().getFullYear();

/**
 * The latest year that may take the place of this one. If the phone's clock was set back, a survey has years that now
 * lie in the future: they stay possible.
 */
export const latestYearBeside = (year: number) => Math.max(latestSurveyYear(), year);

/** A stored year may lie in the future, since the phone's clock may have been set back: that is no damaged record. */
export const isStorableYear = (year: unknown): year is number =>
  typeof year === 'number' && Number.isInteger(year) && year >= minSurveyYear;

export const isValidSurveyYear = (year: unknown): year is number =>
  isStorableYear(year) && year <= latestSurveyYear();

/** Those that a review can have, in ascending order, each once. */
export const listSurveyYears = (years: readonly number[]) =>
  [...new Set(years.filter(isValidSurveyYear))].sort((a, b) => a - b);

export function reviewedYearsOf(observations: readonly TemporalObservation[]): number[] {
  return listSurveyYears(observations.filter(isReviewedObservation).map(({ year }) => year));
}
