import { isRecord } from '../../core/checks';
import { cutText } from '../../core/texts';
import { callProcedure } from '../../platform/backend/askBackend';
import { repairProject } from '../repairProject';
import {
  companyImageFields,
  isValidProjectSnapshot,
  isValidSavedProject,
  localSyncFields,
  type ProjectSnapshot,
  type SavedProject,
} from '../savedProject';

import { syncedFields } from '../syncState';

export const maxCloudProjectNameLength = 240;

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

type RemoteAnswer<Data> = { ok: true; data: Data } | RemoteFailure;

export type MutationAnswer = RemoteAnswer<ProjectMutationResult>;

interface RemoteFailure {
  ok: false;
  /** For the user. */
  message: string;
  /** The backend's word for what went wrong. */
  code?: string;
}

const fail = (message: string, code?: string): RemoteFailure => ({ ok: false, message, code });

export const noBackend = 'Sincronização indisponível.';
export const listingFailure =
  'Não foi possível carregar os projetos da nuvem. Confira a internet; os deste aparelho continuam salvos.';

/** There is no procedure of that name with those arguments. */
const unknownProcedure = 'PGRST202';

/** A backend of an earlier version sends every project whole, whatever the device has. */
let takesKnownRevisions = true;

/**
 * All of the user's projects, but for deleted ones that the device doesn't have. `knownRevisions` names every project
 * of the device by its id; those that still stand at that revision come without data, and so do deleted ones.
 */
export async function listRemoteProjects(
  knownRevisions: Record<string, number> = {},
): Promise<RemoteAnswer<RemoteProject[]>> {
  const list = (args?: Record<string, unknown>) => ask('list_user_projects_rpc', args, listingFailure);
  let answer = await list(takesKnownRevisions ? { p_known_revisions: knownRevisions } : undefined);
  if (takesKnownRevisions && !answer.ok && answer.code === unknownProcedure) {
    takesKnownRevisions = false;
    answer = await list();
  }
  if (!answer.ok) return answer;
  if (!Array.isArray(answer.data)) return fail(listingFailure);
  return { ok: true, data: answer.data.flatMap((row) => parseRemoteProjectRow(row, knownRevisions) ?? []) };
}

/** Without an expected revision the project is taken to be new to the cloud. */
export async function upsertRemoteProject(
  project: SavedProject,
  expectedRevision?: number,
): Promise<MutationAnswer> {
  const sent = readWhole(project);
  if (!sent) return fail('A cópia deste projeto no aparelho está danificada.');
  const change = {
    p_client_project_id: project.id,
    p_name: cutText(project.name.trim() || 'Projeto', maxCloudProjectNameLength),
    p_data: { schemaVersion: projectCloudSchemaVersion, project: sent },
    p_schema_version: projectCloudSchemaVersion,
    p_expected_revision: expectedRevision ?? null,
  };
  const failure = 'Não foi possível salvar o projeto na nuvem.';
  return readMutation(await ask('upsert_user_project_rpc', change, failure), project.id);
}

/** None for a project whose survey, read only now, is damaged: the others go on to the cloud. */
function readWhole(project: SavedProject): SavedProject | undefined {
  try {
    return toCloudProject(project);
  } catch {
    return undefined;
  }
}

/** What leaves the device: no sync state and no company images. */
export function toCloudProject(project: SavedProject): SavedProject {
  const cloudProject = { ...project };
  for (const field of localSyncFields) delete cloudProject[field];
  const companyInfo = { ...project.snapshot.companyInfo };
  for (const field of companyImageFields) companyInfo[field] = '';
  return { ...cloudProject, snapshot: { ...project.snapshot, companyInfo } };
}

export async function deleteRemoteProject(
  projectId: string,
  expectedRevision?: number,
): Promise<MutationAnswer> {
  const change = { p_client_project_id: projectId, p_expected_revision: expectedRevision ?? null };
  const failure = 'Não foi possível excluir o projeto da nuvem.';
  return readMutation(await ask('delete_user_project_rpc', change, failure), projectId);
}

async function ask(
  procedure: string,
  args: Record<string, unknown> | undefined,
  failureMessage: string,
): Promise<RemoteAnswer<unknown>> {
  const answer = await callProcedure(procedure, args);
  if (!answer) return fail(noBackend);
  const { data, error } = answer;
  return error ? fail(failureMessage, error.code) : { ok: true, data };
}

function readMutation(answer: RemoteAnswer<unknown>, projectId: string): MutationAnswer {
  if (!answer.ok) return answer;
  const data = parseProjectMutationResult(answer.data, projectId);
  return data ? { ok: true, data } : fail('O servidor devolveu uma resposta inválida.');
}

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

const text = (value: unknown) => (typeof value === 'string' ? value : undefined);
const number = (value: unknown) => (typeof value === 'number' ? value : undefined);
const dateText = (value: unknown) =>
  typeof value === 'string' && !Number.isNaN(Date.parse(value)) ? value : undefined;

const unknownTime = new Date(0).toISOString();

/** The row's project as this device stores it, with the images of the version it had before. */
export function toLocalProject(row: RemoteProject, before?: SavedProject): SavedProject | undefined {
  if (!row.project) return undefined;
  const companyInfo = { ...row.project.snapshot.companyInfo };
  for (const field of companyImageFields) {
    companyInfo[field] = before?.snapshot.companyInfo[field] ?? '';
  }
  return {
    ...row.project,
    snapshot: { ...row.project.snapshot, companyInfo },
    id: row.clientProjectId,
    ...syncedFields(row.project, row.revision),
  };
}
