import type { LonLatRing } from '../../../core/publicFeature';
import type { LonLatBox } from '../../../core/webMercator';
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
