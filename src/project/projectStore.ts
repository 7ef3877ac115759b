import { isRecord } from '../core/isRecord';
import { type CompanyInfo, emptyCompanyInfo } from '../core/records';
import { listKeys, readJson, readText, removeKey, writeJson, writeText } from '../platform/keyValueStore';
import { noteKept } from '../platform/refusedWrites';
import { protectWork } from '../platform/storageRoom';
import { getUserScope } from '../platform/userScope';
import {
  type CompanyImages,
  type CompanyRecord,
  companyImageFields,
  createImageRestorer,
  dropUnusedImages,
  imagesNamedIn,
  type KeptCompany,
  keepCompanyImages,
} from './companyImages';
import {
  headText,
  isProjectText,
  type ProjectHead,
  readProjectHead,
  readProjectText,
  replaceProjectHead,
  writeProjectText,
} from './projectText';
import type {
  LocalSyncFields,
  PendingCloudDeletion,
  ProjectOrigin,
  ProjectSnapshot,
  SavedProject,
} from './savedProject';

export { getUserScope, setUserScope } from '../platform/userScope';

/** Announced on the window after every change to the scope's saved projects. */
export const projectsChangedEvent = 'velunor:projects-changed';

export const localSyncFields = [
  'cloudRevision',
  'syncStatus',
  'syncError',
  'lastSyncedAt',
  'lastSyncedProjectUpdatedAt',
] as const satisfies readonly (keyof LocalSyncFields)[];

type ScopedArea = 'project' | 'draft' | 'image' | 'company' | 'deletion' | 'sent' | 'photos' | 'unread';

/** How the keys of an area begin for the current user. One user's keys can't begin like another's. */
function keyPrefix(area: ScopedArea): string {
  const scope = getUserScope();
  const owner = scope === null ? 'local' : `user=${scope.replace(/[%:]/g, encodeURIComponent)}`;
  return `velunor:${area}:v1:${owner}:`;
}

// --- Records with company images ---

/**
 * Writes a record whose company images are stored apart. What stood there and can't be read, as a newer
 * version of the program may leave it, is put aside first. False leaves the store as it was.
 */
function storeRecord(
  key: string,
  company: CompanyRecord,
  isReadable: (text: string) => boolean,
  write: (kept: KeptCompany) => string,
): boolean {
  const before = readText(key);
  const aside = `${keyPrefix('unread')}${Date.now().toString(36)}:${key}`;
  const putAside = before !== null && !isReadable(before);
  if (putAside && !writeText(aside, before)) return false;
  const kept = keepCompanyImages(keyPrefix('image'), company);
  if (!kept || !writeText(key, write(kept))) {
    kept?.undo();
    if (putAside) removeKey(aside);
    return false;
  }
  const used = new Set(Object.values(kept.images));
  if (before !== null && imagesNamedIn(headText(before)).some((name) => !used.has(name))) dropImages();
  return true;
}

function dropImages(): void {
  const keys = [...listKeys(keyPrefix('project')), keyPrefix('company'), ...listKeys(keyPrefix('unread'))];
  dropUnusedImages(
    keyPrefix('image'),
    keys.map((key) => headText(readText(key) ?? '')),
  );
}

// --- Saved projects ---

function projectKey(id: string): string {
  return keyPrefix('project') + id;
}

function announceChange(): void {
  if (typeof window !== 'undefined') window.dispatchEvent(new Event(projectsChangedEvent));
}

/** Calls back after every change to the scope's saved projects, telling whether another window made it. */
export function onProjectsChanged(callback: (isElsewhere: boolean) => void): () => void {
  const followWindow = () => callback(false);
  const followOthers = ({ key }: StorageEvent) => {
    if (key === null || key.startsWith(keyPrefix('project'))) callback(true);
  };
  window.addEventListener(projectsChangedEvent, followWindow);
  window.addEventListener('storage', followOthers);
  return () => {
    window.removeEventListener(projectsChangedEvent, followWindow);
    window.removeEventListener('storage', followOthers);
  };
}

/** Whoever deletes old projects makes room for what was refused. Answers the function that ends the wait. */
export function waitForRoom(keep: () => boolean): () => void {
  const stop = onProjectsChanged(() => {
    if (keep()) stop();
  });
  return stop;
}

export function isProjectStored(id: string): boolean {
  return readText(projectKey(id)) !== null;
}

/** The `updatedAt` of the stored record, without reading its survey. */
export function loadProjectVersion(id: string): number | undefined {
  return readProjectHead(readText(projectKey(id)))?.updatedAt;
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

/** All projects of the scope, the latest saved first. */
export function listProjects(): SavedProject[] {
  const restore = createImageRestorer(keyPrefix('image'));
  return listKeys(keyPrefix('project'))
    .flatMap((key) => readProjectText(readText(key), restore) ?? [])
    .sort(latestFirst);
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
  const subdivision = readProjectHead(readText(projectKey(parentId)))?.subdivision;
  const childIds = subdivision && new Set(subdivision.childIds);
  return listProjects()
    .filter((project) => project.parentId === parentId && (!childIds || childIds.has(project.id)))
    .sort((a, b) => (a.parcel?.index ?? 0) - (b.parcel?.index ?? 0));
}

/**
 * Stores the record as given. Sync fields that it doesn't carry keep their stored value, but a record saved
 * without them is an edit, and so waits for its upload whatever the clocks say.
 */
export function saveProject(project: SavedProject): boolean {
  if (!isValidSavedProject(project)) return false;
  const key = projectKey(project.id);
  const stored = readProjectHead(readText(key));
  const record: SavedProject = { ...pickSyncFields(stored), ...project };
  if (stored && !('syncStatus' in project)) record.syncStatus = editedStatus(stored);
  const isSaved = storeRecord(key, project.snapshot.companyInfo, isProjectText, ({ company, images }) =>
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
  const stored = readProjectHead(readText(projectKey(project.id)));
  if (!stored || hasUnsyncedChanges(stored)) return saveProject(project);
  return saveProject({ ...project, syncStatus: 'synced', lastSyncedProjectUpdatedAt: project.updatedAt });
}

/** Whether the cloud still lacks this version. An upload that stands as under way was interrupted. */
export function hasUnsyncedChanges(project: Pick<SavedProject, 'updatedAt'> & LocalSyncFields): boolean {
  const { syncStatus, cloudRevision, lastSyncedProjectUpdatedAt, updatedAt } = project;
  if (syncStatus && syncStatus !== 'synced') return true;
  if (lastSyncedProjectUpdatedAt === undefined) return cloudRevision === undefined;
  return updatedAt > lastSyncedProjectUpdatedAt;
}

function pickSyncFields(stored: LocalSyncFields | undefined): LocalSyncFields {
  return Object.fromEntries(localSyncFields.map((field) => [field, stored?.[field]]));
}

/** The sync status after an edit: one that claims to be in step, or on its way there, no longer holds. */
function editedStatus({ syncStatus, cloudRevision }: LocalSyncFields): LocalSyncFields['syncStatus'] {
  const claimsToBeInStep =
    syncStatus === 'synced' || syncStatus === 'syncing' || (!syncStatus && cloudRevision !== undefined);
  return claimsToBeInStep ? 'pending' : syncStatus;
}

function updateHead(key: string, text: string, head: ProjectHead): boolean {
  const isWritten = writeText(key, replaceProjectHead(text, head));
  if (isWritten) announceChange();
  return isWritten;
}

/**
 * Merges the fields into the record unless it was saved since `expectedUpdatedAt`; a field given without a
 * value is removed. A refused write answers "changed" too.
 */
export function patchProjectIfUnchanged(
  id: string,
  expectedUpdatedAt: number,
  patch: Partial<Omit<SavedProject, 'id' | 'updatedAt' | 'snapshot'>>,
): 'updated' | 'changed' | 'missing' {
  const key = projectKey(id);
  const text = readText(key);
  const head = readProjectHead(text);
  if (text === null || !head) return 'missing';
  if (head.updatedAt !== expectedUpdatedAt) return 'changed';
  return updateHead(key, text, { ...head, ...patch }) ? 'updated' : 'changed';
}

export function renameProject(id: string, name: string): void {
  const key = projectKey(id);
  const text = readText(key);
  const head = readProjectHead(text);
  if (text === null || !head || !name.trim()) return;
  const now = Date.now();
  const isRenamed = updateHead(key, text, {
    ...head,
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
  forgetNewPhotos(id);
  announceChange();
  return true;
}

/** The user's deletion: the next sync deletes the cloud copy too. */
export function deleteProject(id: string): void {
  const head = readProjectHead(readText(projectKey(id)));
  if (!head) return;
  // Noted first, so that no interruption brings the project back; a full store has room after the removal.
  const isNoted = addPendingCloudDeletion(id, head.cloudRevision);
  removeProjectLocally(id);
  if (!isNoted) addPendingCloudDeletion(id, head.cloudRevision);
}

export function newProjectId(): string {
  return `prj_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 12)}`;
}

// --- Names shown to the user ---

const originTexts: Record<ProjectOrigin, { label: string; projectName: string }> = {
  import: { label: 'Importado', projectName: 'Levantamento importado' },
  satellite: { label: 'Satélite', projectName: 'Área no satélite' },
  manual: { label: 'Manual', projectName: 'Projeto manual' },
  public: { label: 'Base pública', projectName: 'Parcela de base pública' },
  subdivision: { label: 'Subdivisão', projectName: 'Lote' },
};

export function projectOriginLabel(origin: ProjectOrigin): string {
  return originTexts[origin]?.label ?? 'Projeto';
}

/** "Levantamento importado — 01/01/2027, 10:32": tells apart projects whose property has no name yet. */
export function defaultProjectName(origin: ProjectOrigin, createdAt: number): string {
  const time = new Date(createdAt).toLocaleString('pt-BR', { dateStyle: 'short', timeStyle: 'short' });
  return `${originTexts[origin]?.projectName ?? 'Projeto'} — ${time}`;
}

export function projectDisplayName(
  project: Pick<SavedProject, 'name' | 'autoName' | 'origin' | 'createdAt'>,
  nomeImovel: string | undefined,
): string {
  if (!project.autoName) return project.name;
  return nomeImovel?.trim() || project.name.trim() || defaultProjectName(project.origin, project.createdAt);
}

// --- Deletions that the cloud has not heard of ---

export function listPendingCloudDeletions(): PendingCloudDeletion[] {
  const prefix = keyPrefix('deletion');
  return listKeys(prefix).map((key) => {
    const id = key.slice(prefix.length);
    const expectedRevision = readJson(key);
    return typeof expectedRevision === 'number' ? { id, expectedRevision } : { id };
  });
}

export function addPendingCloudDeletion(id: string, expectedRevision?: number): boolean {
  return writeJson(keyPrefix('deletion') + id, expectedRevision ?? null);
}

export function clearPendingCloudDeletion(id: string): boolean {
  const key = keyPrefix('deletion') + id;
  return readText(key) !== null && removeKey(key);
}

// --- Uploads whose arrival is not noted on the record yet ---

/** The `updatedAt` of the version that was sent last: the connection was cut, or the user went on editing. */
export function loadSentVersion(id: string): number | undefined {
  const updatedAt = readJson(keyPrefix('sent') + id);
  return typeof updatedAt === 'number' ? updatedAt : undefined;
}

export function noteSentVersion(id: string, updatedAt: number): void {
  writeJson(keyPrefix('sent') + id, updatedAt);
}

export function forgetSentVersion(id: string): void {
  removeKey(keyPrefix('sent') + id);
}

// --- Photos that came since the project was last seen in the cloud, which has none ---

export function hasNewPhotos(id: string): boolean {
  return readText(keyPrefix('photos') + id) !== null;
}

export function noteNewPhotos(id: string): void {
  if (!hasNewPhotos(id)) writeJson(keyPrefix('photos') + id, true);
}

export function forgetNewPhotos(id: string): void {
  if (hasNewPhotos(id)) removeKey(keyPrefix('photos') + id);
}

/** Run at the start of every sync: clears images that an interrupted save left behind. */
export function prepareUserProjectStore(userId: string): void {
  if (getUserScope() === userId) dropImages();
}

// --- What is typed before there is a project ---

export function loadDraft(): unknown {
  return readJson(keyPrefix('draft'));
}

export function saveDraft(draft: unknown): boolean {
  return writeJson(keyPrefix('draft'), draft);
}

/** Calls back when another window has stored the scope's draft. */
export function onDraftChangedElsewhere(callback: () => void): () => void {
  const follow = ({ key }: StorageEvent) => {
    if (key === keyPrefix('draft')) callback();
  };
  window.addEventListener('storage', follow);
  return () => window.removeEventListener('storage', follow);
}

// --- Company profile ---

interface StoredProfile {
  company: CompanyRecord;
  images: CompanyImages;
}

function readProfile(): StoredProfile | undefined {
  const stored = readJson(keyPrefix('company'));
  return isRecord(stored) && isRecord(stored.company) && isRecord(stored.images)
    ? (stored as unknown as StoredProfile)
    : undefined;
}

export function loadCompanyProfile(): CompanyInfo | undefined {
  const stored = readProfile();
  if (!stored) return undefined;
  const restore = createImageRestorer(keyPrefix('image'));
  return { ...emptyCompanyInfo, ...restore(stored.company, stored.images) };
}

export function saveCompanyProfile(info: CompanyInfo): boolean {
  return storeRecord(
    keyPrefix('company'),
    info,
    () => readProfile() !== undefined,
    ({ company, images }) => JSON.stringify({ company, images } satisfies StoredProfile),
  );
}

/**
 * A project's company record with every field. Images that it lacks, as every project from the cloud does,
 * come from the scope's profile: the profile follows the open project and would lose them otherwise.
 */
export function normalizeCompanyInfo(record: CompanyRecord): CompanyInfo {
  const given = Object.fromEntries(
    Object.entries(record).filter(([, value]) => value !== undefined && value !== null),
  );
  const company: CompanyInfo = { ...emptyCompanyInfo, ...given };
  const profile = companyImageFields.every((field) => company[field]) ? undefined : loadCompanyProfile();
  for (const field of companyImageFields) company[field] ||= profile?.[field] || '';
  return company;
}

// --- Record checks ---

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
