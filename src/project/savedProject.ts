import { isRecord } from '../core/checks';
import type {
  CompanyInfo,
  ConfrontanteList,
  ParsedData,
  PropertyInfo,
  SigefData,
  SurveyPoint,
} from '../core/records';

export type ProjectOrigin = 'import' | 'satellite' | 'manual' | 'public' | 'subdivision';

export type ProjectSyncStatus = 'local' | 'pending' | 'syncing' | 'synced' | 'error' | 'conflict';

/** A corner as a division made it; what the project says in its place was typed by the user. */
export type DividedCorner = Pick<SurveyPoint, 'id' | 'name' | 'e' | 'n'>;

export interface ParcelInfo {
  index: number;
  label: string;
  areaM2: number;
  /** Its colour on the map. */
  color?: string;
  /** Its outline, by which the lot is known again. */
  corners?: DividedCorner[];
  /** The same corners as text, by which earlier versions know it. */
  ground?: string;
}

export interface SubdivisionInfo {
  childIds: string[];
  appliedAt: number;
  /** The tract's outline, by which it is known again. */
  corners?: DividedCorner[];
  /** The same corners as text, by which an edited perimeter is known. */
  ground?: string;
  /** Edited projects of the division before, whose lots are no more. */
  apartIds?: string[];
}

/** What a project is, whatever its survey. */
export interface ProjectMeta {
  id: string;
  origin: ProjectOrigin;
  /** Milliseconds since the epoch. */
  createdAt: number;
  /** The saved name follows the property name until the user renames the project. */
  autoName: boolean;
  name: string;
  parentId?: string;
  parcel?: ParcelInfo;
  subdivision?: SubdivisionInfo;
}

/** Temporal reviews are kept with the project without being looked into here. */
export type TemporalSurveyMap = Record<string, unknown>;

export interface ProjectSnapshot {
  parsedData: ParsedData;
  propertyInfo: PropertyInfo;
  companyInfo: CompanyInfo;
  confrontantes: ConfrontanteList;
  selectedIds: string[];
  orderedVertices: SurveyPoint[];
  /** The screen it was left on. */
  step: string;
  sigefProvided?: SigefData;
  temporalSurveys?: TemporalSurveyMap;
}

/** Sync state of a record; it never leaves the device. */
export interface LocalSyncFields {
  cloudRevision?: number;
  syncStatus?: ProjectSyncStatus;
  syncError?: string;
  lastSyncedAt?: number;
  lastSyncedProjectUpdatedAt?: number;
}

/** A record, so that the compiler asks for each field: one that isn't named here would be sent to the cloud. */
const syncFieldNames: Record<keyof LocalSyncFields, true> = {
  cloudRevision: true,
  syncStatus: true,
  syncError: true,
  lastSyncedAt: true,
  lastSyncedProjectUpdatedAt: true,
};
export const localSyncFields = Object.keys(syncFieldNames) as (keyof LocalSyncFields)[];

export interface SavedProject extends ProjectMeta, LocalSyncFields {
  /** Milliseconds since the epoch. */
  updatedAt: number;
  pointCount: number;
  snapshot: ProjectSnapshot;
}

export interface PendingCloudDeletion {
  id: string;
  expectedRevision?: number;
}

export function isValidProjectSnapshot(value: unknown): value is ProjectSnapshot {
  return (
    isRecord(value) &&
    isRecord(value.parsedData) &&
    Array.isArray(value.parsedData.points) &&
    isRecord(value.parsedData.info) &&
    isRecord(value.propertyInfo) &&
    isRecord(value.companyInfo) &&
    Array.isArray(value.confrontantes) &&
    Array.isArray(value.selectedIds) &&
    Array.isArray(value.orderedVertices) &&
    typeof value.step === 'string'
  );
}

export function isValidSavedProject(value: unknown): value is SavedProject {
  return (
    isRecord(value) &&
    [value.id, value.name, value.origin].every((text) => typeof text === 'string') &&
    typeof value.autoName === 'boolean' &&
    [value.createdAt, value.updatedAt, value.pointCount].every((number) => typeof number === 'number') &&
    isValidProjectSnapshot(value.snapshot)
  );
}

/** Company data as they stand in a record: any field may be missing. */
export type CompanyRecord = Partial<CompanyInfo>;

/** The pictures among the company data, as data URLs. They stay on the device. */
export const companyImageFields = [
  'logoDataUrl',
  'assinaturaDataUrl',
  'carimboDataUrl',
  'timbreA4DataUrl',
] as const;

export type CompanyImageField = (typeof companyImageFields)[number];

/** The names under which a record's images are stored. */
export type CompanyImages = Partial<Record<CompanyImageField, string>>;
