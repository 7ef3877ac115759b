import { isRecord } from '../../core/isRecord';
import { companyImageFields } from '../companyImages';
import { repairProject } from '../repairProject';
import {
  isValidProjectSnapshot,
  isValidSavedProject,
  localSyncFields,
  type ProjectSnapshot,
  type SavedProject,
} from '../savedProject';

/** Format of a row's `data` that this program writes, and the highest that it reads. */
export const projectCloudSchemaVersion = 1;

/** A project as the cloud holds it. */
export interface RemoteProject {
  remoteId: string;
  clientProjectId: string;
  name: string;
  /** Missing when the row's data can't be used, and when the cloud had no need to send them. */
  project?: SavedProject;
  /** The device has this revision, or the project was deleted: the cloud sent nothing of it. */
  isKnown?: true;
  schemaVersion: number;
  revision: number;
  /** ISO 8601, as the other times. */
  createdAt: string;
  updatedAt: string;
  deletedAt?: string;
  /** The row's schema version when a newer program wrote it. */
  unsupportedSchema?: number;
}

export interface ProjectMutationResult {
  status: 'success' | 'conflict' | 'not_found' | 'deleted';
  clientProjectId: string;
  remoteId?: string;
  revision?: number;
  updatedAt?: string;
  deletedAt?: string;
  /** The row that stands in the way of the change. */
  conflict?: RemoteProject;
}

const text = (value: unknown) => (typeof value === 'string' ? value : undefined);
const number = (value: unknown) => (typeof value === 'number' ? value : undefined);
const dateText = (value: unknown) =>
  typeof value === 'string' && !Number.isNaN(Date.parse(value)) ? value : undefined;

const unknownTime = new Date(0).toISOString();

export function parseRemoteProjectRow(
  row: unknown,
  knownRevisions: Record<string, number> = {},
): RemoteProject | undefined {
  if (!isRecord(row)) return undefined;
  const remote: RemoteProject = {
    remoteId: text(row.id) ?? '',
    clientProjectId: text(row.client_project_id) ?? '',
    name: text(row.name) ?? 'Projeto',
    schemaVersion: number(row.schema_version) ?? 0,
    revision: number(row.revision) ?? 1,
    createdAt: dateText(row.created_at) ?? unknownTime,
    updatedAt: dateText(row.updated_at) ?? unknownTime,
    deletedAt: dateText(row.deleted_at),
  };
  if (!remote.remoteId || !remote.clientProjectId || remote.revision < 1) return undefined;
  if (remote.schemaVersion > projectCloudSchemaVersion) {
    return { ...remote, unsupportedSchema: remote.schemaVersion };
  }
  const isKnown = remote.deletedAt || knownRevisions[remote.clientProjectId] === remote.revision;
  return row.data === null && isKnown
    ? { ...remote, isKnown: true }
    : { ...remote, project: readRowProject(remote, row.data) };
}

function readRowProject(remote: RemoteProject, data: unknown): SavedProject | undefined {
  if (remote.schemaVersion === 0) {
    return isValidProjectSnapshot(data) ? repairProject(fromSnapshot(remote, data)) : undefined;
  }
  const current = projectCloudSchemaVersion;
  if (!isRecord(data) || remote.schemaVersion !== current || data.schemaVersion !== current) return undefined;
  return isValidSavedProject(data.project) ? toCloudProject(repairProject(data.project)) : undefined;
}

/** The first form of a row held the bare working state. */
function fromSnapshot(remote: RemoteProject, snapshot: ProjectSnapshot): SavedProject {
  return {
    id: remote.clientProjectId,
    name: remote.name,
    autoName: false,
    origin: 'import',
    createdAt: Date.parse(remote.createdAt),
    updatedAt: Date.parse(remote.updatedAt),
    pointCount: snapshot.orderedVertices.length || snapshot.parsedData.points.length,
    snapshot,
  };
}

export function parseProjectMutationResult(
  answer: unknown,
  projectId: string,
): ProjectMutationResult | undefined {
  if (!isRecord(answer)) return undefined;
  const { status } = answer;
  if (status !== 'success' && status !== 'conflict' && status !== 'not_found' && status !== 'deleted') {
    return undefined;
  }
  return {
    status,
    clientProjectId: text(answer.client_project_id) ?? projectId,
    remoteId: text(answer.id),
    revision: number(answer.revision),
    updatedAt: text(answer.updated_at),
    deletedAt: text(answer.deleted_at),
    conflict: status === 'conflict' ? parseRemoteProjectRow(answer) : undefined,
  };
}

/** What leaves the device: no sync state and no company images. */
export function toCloudProject(project: SavedProject): SavedProject {
  const cloudProject = { ...project };
  for (const field of localSyncFields) delete cloudProject[field];
  const companyInfo = { ...project.snapshot.companyInfo };
  for (const field of companyImageFields) companyInfo[field] = '';
  return { ...cloudProject, snapshot: { ...project.snapshot, companyInfo } };
}
