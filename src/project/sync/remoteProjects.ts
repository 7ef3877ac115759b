import { cutText } from '../../core/texts';
import { getBackend } from '../../platform/backend';
import type { SavedProject } from '../savedProject';
import {
  type ProjectMutationResult,
  parseProjectMutationResult,
  parseRemoteProjectRow,
  projectCloudSchemaVersion,
  type RemoteProject,
  toCloudProject,
} from './remoteProjectRow';

export const maxCloudProjectNameLength = 240;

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
  const list = (args?: Record<string, unknown>) =>
    callProcedure('list_user_projects_rpc', args, listingFailure);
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
  return readMutation(await callProcedure('upsert_user_project_rpc', change, failure), project.id);
}

/** None for a project whose survey, read only now, is damaged: the others go on to the cloud. */
function readWhole(project: SavedProject): SavedProject | undefined {
  try {
    return toCloudProject(project);
  } catch {
    return undefined;
  }
}

export async function deleteRemoteProject(
  projectId: string,
  expectedRevision?: number,
): Promise<MutationAnswer> {
  const change = { p_client_project_id: projectId, p_expected_revision: expectedRevision ?? null };
  const failure = 'Não foi possível excluir o projeto da nuvem.';
  return readMutation(await callProcedure('delete_user_project_rpc', change, failure), projectId);
}

async function callProcedure(
  name: string,
  args: Record<string, unknown> | undefined,
  failureMessage: string,
): Promise<RemoteAnswer<unknown>> {
  try {
    const backend = await getBackend();
    if (!backend) return fail(noBackend);
    const { data, error } = await backend.rpc(name, args);
    return error ? fail(failureMessage, error.code) : { ok: true, data };
  } catch {
    return fail(failureMessage);
  }
}

function readMutation(answer: RemoteAnswer<unknown>, projectId: string): MutationAnswer {
  if (!answer.ok) return answer;
  const data = parseProjectMutationResult(answer.data, projectId);
  return data ? { ok: true, data } : fail('O servidor devolveu uma resposta inválida.');
}
