import { newId } from '../core/newId';
import { listKeys, readText, removeKey, writeText } from '../platform/store/keyValueStore';
import { noteKept } from '../platform/store/refusedWrites';
import { protectWork } from '../platform/store/storageRoom';
import { getUserScope } from '../platform/store/userScope';
import { announceChange, keyPrefix } from './projectChanges';
import {
  headText,
  isProjectText,
  type ProjectHead,
  readProjectHead,
  readProjectText,
  replaceProjectHead,
  writeProjectText,
} from './projectText';
import { isValidSavedProject, type SavedProject } from './savedProject';
import { createImageRestorer, dropImages, imagesNamedIn, storeRecord } from './storeRecord';
import { addPendingCloudDeletion, editedStatus, hasUnsyncedChanges, keepSyncState } from './syncState';

function projectKey(id: string): string {
  return keyPrefix('project') + id;
}

interface StoredRecord {
  text: string;
  head: ProjectHead;
}

function readRecord(id: string): StoredRecord | undefined {
  const text = readText(projectKey(id));
  const head = readProjectHead(text);
  return text !== null && head ? { text, head } : undefined;
}

const readHead = (id: string) => readRecord(id)?.head;

export function isProjectStored(id: string): boolean {
  return readText(projectKey(id)) !== null;
}

/** The `updatedAt` of the stored record, without reading its survey. */
export function loadProjectVersion(id: string): number | undefined {
  return readHead(id)?.updatedAt;
}

export function loadProject(id: string): SavedProject | undefined {
  return readProjectText(readText(projectKey(id)), createImageRestorer(keyPrefix('image')));
}

type Listed = Pick<SavedProject, 'id' | 'createdAt' | 'updatedAt' | 'parcel'>;

/** A tract stands before its lots, which are saved with it in one moment. */
const lotPlace = ({ parcel }: Listed) => parcel?.index ?? -1;

const latestFirst = (a: Listed, b: Listed) =>
  b.updatedAt - a.updatedAt ||
  b.createdAt - a.createdAt ||
  lotPlace(a) - lotPlace(b) ||
  (a.id < b.id ? -1 : 1);

function loadProjects(keys: readonly string[]): SavedProject[] {
  const restore = createImageRestorer(keyPrefix('image'));
  return keys.flatMap((key) => readProjectText(readText(key), restore) ?? []);
}

/** All projects of the scope, the latest saved first. */
export function listProjects(): SavedProject[] {
  return loadProjects(listKeys(keyPrefix('project'))).sort(latestFirst);
}

/** The saved projects without their surveys, which are by far the longest to read. */
export function listProjectHeads(): ProjectHead[] {
  return listKeys(keyPrefix('project'))
    .flatMap((key) => readProjectHead(readText(key)) ?? [])
    .sort(latestFirst);
}

export function countProjects(): number {
  return listKeys(keyPrefix('project')).filter((key) => isProjectText(readText(key) ?? '')).length;
}

/**
 * The lots of a subdivided project, by their number. Another window may have saved one that is no more, or a copy of one
 * that was edited in both.
 */
export function listChildProjects(parentId: string): SavedProject[] {
  const subdivision = readHead(parentId)?.subdivision;
  const childIds = subdivision && new Set(subdivision.childIds);
  const lots = listProjectHeads()
    .filter((head) => head.parentId === parentId && (!childIds || childIds.has(head.id)))
    .sort((a, b) => (a.parcel?.index ?? 0) - (b.parcel?.index ?? 0));
  return loadProjects(lots.map(({ id }) => projectKey(id)));
}

/** False when the device's store refuses the record, or the record is none. */
export function saveProject(project: SavedProject): boolean {
  if (!isValidSavedProject(project)) return false;
  const { id, snapshot } = project;
  const record = keepSyncState(project, readHead(id));
  const isSaved = storeRecord(projectKey(id), snapshot.companyInfo, isProjectText, ({ company, images }) =>
    writeProjectText(record, company, images),
  );
  if (isSaved) {
    protectWork();
    announceChange();
  }
  return isSaved;
}

/** Stores a project of which nothing is new but the screen that it was left on: for the cloud that is no edit. */
export function saveProjectScreen(project: SavedProject): boolean {
  const stored = readHead(project.id);
  if (!stored || hasUnsyncedChanges(stored)) return saveProject(project);
  return saveProject({ ...project, syncStatus: 'synced', lastSyncedProjectUpdatedAt: project.updatedAt });
}

/** The survey's text is taken over as it is. */
function updateHead({ text, head }: StoredRecord, change: Partial<ProjectHead>): boolean {
  const isWritten = writeText(projectKey(head.id), replaceProjectHead(text, { ...head, ...change }));
  if (isWritten) announceChange();
  return isWritten;
}

export type ProjectPatch = Partial<Omit<SavedProject, 'id' | 'updatedAt' | 'snapshot'>>;

/** "refused" means that the device's store took no write. */
export type PatchAnswer = 'updated' | 'changed' | 'missing' | 'refused';

/**
 * Merges the fields into the record unless it was saved since `expectedUpdatedAt`; a field given without a value is
 * removed.
 */
export function patchProjectIfUnchanged(
  id: string,
  expectedUpdatedAt: number,
  patch: ProjectPatch,
): PatchAnswer {
  const stored = readRecord(id);
  if (!stored) return 'missing';
  if (stored.head.updatedAt !== expectedUpdatedAt) return 'changed';
  return updateHead(stored, patch) ? 'updated' : 'refused';
}

export function renameProject(id: string, name: string): void {
  const stored = readRecord(id);
  if (!stored || !name.trim()) return;
  const { head } = stored;
  const now = Date.now();
  const isRenamed = updateHead(stored, {
    name: name.trim(),
    autoName: false,
    syncStatus: editedStatus(head),
    // An upload under way must see that it carried the old name. Counting on from a time that another device's fast
    // clock set would give two devices the same time, and their names would pass for one version.
    updatedAt: now === head.updatedAt ? now + 1 : now,
  });
  noteKept('o novo nome do projeto', isRenamed);
}

/** Removes the record from this device only. */
export function removeProjectLocally(id: string): boolean {
  const key = projectKey(id);
  const text = readText(key);
  if (text === null || !isProjectText(text) || !removeKey(key)) return false;
  if (imagesNamedIn(headText(text)).length > 0) dropImages();
  announceChange();
  return true;
}

/** The user's deletion: the next sync deletes the cloud copy too. */
export function deleteProject(id: string): void {
  const head = readHead(id);
  if (!head) return;
  // Noted first, so that no interruption brings the project back; a full store has room after the removal.
  const isNoted = addPendingCloudDeletion(id, head.cloudRevision);
  removeProjectLocally(id);
  if (!isNoted) addPendingCloudDeletion(id, head.cloudRevision);
}

export const newProjectId = () => newId('prj', 10);

/** Run at the start of every sync: clears images that an interrupted save left behind. */
export function prepareUserProjectStore(userId: string): void {
  if (getUserScope() === userId) dropImages();
}
