import type { DBSchema, IDBPObjectStore } from 'idb';
import { hourMs } from '../../../core/dates';
import { databaseOpener } from '../../../platform/store/database';
import { isFullStore } from '../../../platform/store/smallStore';
import { protectWork } from '../../../platform/store/storageRoom';
import type { SceneRole } from '../record/surveyModel';
import { checkEvidenceFile, sha256Hex } from './evidenceFile';

/**
 * The store of the pictures that are attached to surveys. They are large and stay on the device. The digest of each
 * picture's bytes is stored with it, to tell later whether it is still the one that was attached.
 */

type EvidenceRole = 'before' | 'after';

export interface EvidenceMetadata {
  /** "<survey key>:<observation id>:<role>": each observation has one picture for each role. */
  id: string;
  surveyKey: string;
  observationId: string;
  role: EvidenceRole;
  fileName: string;
  mimeType: string;
  size: number;
  /** Milliseconds since 1970; 0 when the file said nothing. */
  lastModified: number;
  savedAt: string;
  sha256?: string;
}

export interface EvidenceRecord extends EvidenceMetadata {
  blob: Blob;
}

/** The place of a picture: its survey, its observation and its role there. */
export interface EvidencePlace {
  surveyKey: string;
  observationId: string;
  role: EvidenceRole;
}

/**
 * Pictures are stored as bytes, since private windows of Safari store no `Blob`. Records of older versions hold one.
 */
type KeptEvidence = EvidenceMetadata &
  ({ bytes: ArrayBuffer; blob?: undefined } | { blob: Blob; bytes?: undefined });

interface EvidenceDatabase extends DBSchema {
  evidence: { key: string; value: KeptEvidence; indexes: { surveyKey: string } };
}

export function evidenceStoreRole(role: SceneRole): EvidenceRole {
  return role === 'anterior' ? 'before' : 'after';
}

export const evidenceRecordId = ({ surveyKey, observationId, role }: EvidencePlace) =>
  `${surveyKey}:${observationId}:${role}`;

export const metadataOf = ({ blob, ...metadata }: EvidenceRecord): EvidenceMetadata => metadata;

/**
 * Replaced pictures are kept for an hour under ids of their own. If the survey can't be saved with the new picture, or the
 * battery runs out before, it still names one of these by its digest.
 */
const formerId = (id: string, sha256: string) => `${id}:former:${sha256.toLowerCase()}`;
const allFormer = (id: string) => IDBKeyRange.bound(`${id}:former`, `${id}:former:\uffff`);
const formerLastsMs = hourMs;

export async function putEvidence(place: EvidencePlace, file: File): Promise<EvidenceMetadata> {
  const record = await buildRecord(place, file);
  await storeRecords([record]);
  return metadataOf(record);
}

async function buildRecord(place: EvidencePlace, file: File): Promise<EvidenceRecord> {
  const { surveyKey, observationId, role } = place;
  if (!surveyKey.trim() || !observationId.trim()) {
    throw new Error('Não foi possível vincular a imagem à observação temporal.');
  }
  const mimeType = await checkEvidenceFile(file);
  const sha256 = await sha256Hex(file);
  return {
    id: evidenceRecordId(place),
    surveyKey,
    observationId,
    role,
    fileName: file.name.trim() || `${role}.${mimeType === 'image/png' ? 'png' : 'jpg'}`,
    mimeType,
    size: file.size,
    lastModified: Number.isFinite(file.lastModified) ? file.lastModified : 0,
    savedAt: new Date().toISOString(),
    ...(sha256 && { sha256 }),
    blob: file,
  };
}

/** Stores all pictures or none, each in place of the former one. */
async function storeRecords(records: readonly EvidenceRecord[]): Promise<void> {
  const kept = await Promise.all(
    records.map(async (record) => ({ ...metadataOf(record), bytes: await record.blob.arrayBuffer() })),
  );
  protectWork();
  try {
    await withEvidenceStore('readwrite', (store) =>
      Promise.all(
        kept.map(async (record) => {
          const former = await store.get(record.id);
          if (former?.sha256) await store.put({ ...former, id: formerId(record.id, former.sha256) });
          await store.put(record);
        }),
      ),
    );
  } catch (error) {
    if (!isFullStore(error)) throw error;
    throw new Error('O armazenamento deste aparelho está cheio. Libere espaço antes de anexar a imagem.');
  }
}

const openEvidenceDb = databaseOpener<EvidenceDatabase>('velunor-temporal-evidence-v1', {
  version: 1,
  upgrade(database) {
    if (database.objectStoreNames.contains('evidence')) return;
    database.createObjectStore('evidence', { keyPath: 'id' }).createIndex('surveyKey', 'surveyKey');
  },
});

type EvidenceStore<Mode extends IDBTransactionMode> = IDBPObjectStore<
  EvidenceDatabase,
  ['evidence'],
  'evidence',
  Mode
>;

/** Runs in one transaction, so that everything is stored or nothing. */
async function withEvidenceStore<Result, Mode extends 'readonly' | 'readwrite'>(
  mode: Mode,
  run: (store: EvidenceStore<Mode>) => Promise<Result>,
): Promise<Result> {
  if (typeof indexedDB === 'undefined') {
    throw new Error('O armazenamento de evidências não está disponível neste aparelho.');
  }
  const database = await openEvidenceDb();
  // `strict` waits for the disk: the survey must not name a picture that is lost when the battery runs out.
  const transaction = database.transaction(['evidence'], mode, { durability: 'strict' });
  const [result] = await Promise.all([run(transaction.objectStore('evidence')), transaction.done]);
  return result;
}

/** Stores both pictures of an observation, or none. */
export async function putEvidencePair(
  place: Omit<EvidencePlace, 'role'>,
  files: Record<EvidenceRole, File>,
): Promise<Record<EvidenceRole, EvidenceMetadata>> {
  const [before, after] = await Promise.all([
    buildRecord({ ...place, role: 'before' }, files.before),
    buildRecord({ ...place, role: 'after' }, files.after),
  ]);
  await storeRecords([before, after]);
  return { before: metadataOf(before), after: metadataOf(after) };
}

/**
 * The stored picture, or a replaced one if the survey still names that by its digest. Once their hour is over, replaced
 * pictures that it doesn't name are deleted.
 */
export async function readEvidenceRecord(
  place: EvidencePlace,
  recorded?: string,
): Promise<EvidenceRecord | null> {
  const id = evidenceRecordId(place);
  const [kept, former, formerCount] = await withEvidenceStore('readonly', (store) =>
    Promise.all([
      store.get(id),
      recorded ? store.get(formerId(id, recorded)) : undefined,
      store.count(allFormer(id)),
    ]),
  );
  const isCurrent = kept?.sha256?.toLowerCase() === recorded?.toLowerCase();
  if (former && !isCurrent) return toRecord({ ...former, id });
  if (kept && formerCount > 0 && Date.now() - Date.parse(kept.savedAt) > formerLastsMs) {
    void withEvidenceStore('readwrite', (store) => store.delete(allFormer(id))).catch(() => {});
  }
  return toRecord(kept);
}

function toRecord(kept: KeptEvidence | undefined): EvidenceRecord | null {
  if (!kept) return null;
  const { bytes, blob, ...metadata } = kept;
  const content = bytes ?? (blob instanceof Blob && blob);
  return content ? { ...metadata, blob: new Blob([content], { type: metadata.mimeType }) } : null;
}

export function deleteEvidence(place: EvidencePlace): Promise<void> {
  const id = evidenceRecordId(place);
  return withEvidenceStore('readwrite', async (store) => {
    await Promise.all([store.delete(id), store.delete(allFormer(id))]);
  });
}
