/*
 * Checks how pictures are stored, exchanged, read back and deleted, against an IndexedDB that the
 * first import provides in memory. What `putEvidence` and `putEvidencePair` write is read back
 * through `readVerifiedEvidence`, which hashes the bytes again and compares the digests. The
 * database lasts from one test to the next, so tests that look at what is stored use observation
 * ids of their own. The last tests need no stored picture: they pin which files are refused, by
 * content, by type and by size.
 */
import 'fake-indexeddb/auto';
import { openDB } from 'idb';
import { expect, onTestFinished, test, vi } from 'vitest';
import { sha256Hex, validateEvidenceFile } from './evidenceFile';
import { deleteEvidence, type EvidencePlace, putEvidence, putEvidencePair } from './evidenceStore';
import { getEvidenceDataUrl, readVerifiedEvidence } from './verifiedEvidence';

const place = (role: EvidencePlace['role'], observationId = 'obs-1'): EvidencePlace => ({
  surveyKey: 't2_a',
  observationId,
  role,
});
/** A picture of no size, but with its beginning and its end. */
const jpegStart = new Uint8Array([0xff, 0xd8, 0xff, 0xe0, 0, 2, 0xff, 0xda, 0, 2]);
const jpegEnd = new Uint8Array([0xff, 0xd9]);
/**
 * The text between the markers makes pictures differ in their bytes, and so in their digests: 10
 * bytes, the text, then 2 bytes.
 */
const picture = (text: string, name = 'foto.jpg', type = 'image/jpeg') =>
  new File([jpegStart, text, jpegEnd], name, { type });

test('keeps one picture of each side with its digest, until it is removed', async () => {
  const former = await putEvidence(place('before'), picture('alt'));
  // The blank name is trimmed to nothing, so `buildRecord` makes one from the role and the MIME
  // type: "before.png". The size is 10 + 3 + 2 = 15.
  const stored = await putEvidence(place('before'), picture('neu', ' ', 'image/png'));
  expect(stored).toMatchObject({ id: 't2_a:obs-1:before', fileName: 'before.png', size: 15 });
  expect(stored.sha256).toBe(await sha256Hex(new Blob([jpegStart, 'neu', jpegEnd])));
  expect(await readVerifiedEvidence(place('before'))).toMatchObject({ integrity: 'verified' });
  // A flat battery may bring a survey back that still names the former one.
  expect(await readVerifiedEvidence(place('before'), former.sha256)).toMatchObject({
    integrity: 'verified',
    metadata: { sha256: former.sha256, id: former.id },
  });
  // The survey may remember another picture than the one that lies here now.
  const { integrity } = (await readVerifiedEvidence(place('before'), 'f'.repeat(64)))!;
  // No replaced picture has this digest, so the current one is read. It matches the digest in its
  // own record but not the survey's, and both have to match.
  expect(integrity).toBe('hash-mismatch');
  await expect(getEvidenceDataUrl(place('before'), 'f'.repeat(64))).rejects.toThrow(/integridade SHA-256/);
  expect((await readVerifiedEvidence(place('before'), stored.sha256!.toUpperCase()))!.integrity).toBe(
    'verified',
  );
  await deleteEvidence(place('before'));
  // Deleting an id that isn't there succeeds, so removal can be repeated.
  await deleteEvidence(place('before'));
  expect(await readVerifiedEvidence(place('before'))).toBeNull();
});

test('replaced pictures are kept for an hour, however many there are', async () => {
  const at = place('before', 'obs-4');
  // Only `Date` is replaced. The database and `expect.poll` wait on real timers and would hang if
  // those stood still.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const former = await putEvidence(at, picture('alt'));
  // Neither exchange could be saved with the survey, which still names the first picture.
  await putEvidence(at, picture('neu'));
  const { sha256 } = await putEvidence(at, picture('neuer'));
  expect(await readVerifiedEvidence(at, former.sha256)).toMatchObject({
    integrity: 'verified',
    metadata: { sha256: former.sha256 },
  });
  const database = await openDB('velunor-temporal-evidence-v1');
  onTestFinished(() => database.close());
  // The colon after the id leaves out the current picture, whose key is the bare id.
  const isFormer = (id: IDBValidKey) => `${id}`.startsWith(`${former.id}:`);
  const countFormer = async () => (await database.getAllKeys('evidence')).filter(isFormer).length;

  // The hour counts from `savedAt` of the current picture, thus from the last exchange: 59 minutes
  // keep both replaced ones, 61 delete them.
  vi.setSystemTime(Date.now() + 59 * 60_000);
  // Reading with the current digest matters: a read that finds a replaced picture returns it
  // before the cleanup is considered.
  await readVerifiedEvidence(at, sha256);
  expect(await countFormer()).toBe(2);
  vi.setSystemTime(Date.now() + 2 * 60_000);
  await readVerifiedEvidence(at, sha256);
  // The read doesn't wait for the deletion that it starts, so the count is polled.
  await expect.poll(countFormer).toBe(0);
});

test('keeps bytes, and reads the records of before, which hold a blob', async () => {
  const { id, mimeType } = await putEvidence(place('before', 'obs-3'), picture('neu'));
  const database = await openDB('velunor-temporal-evidence-v1');
  const { bytes, ...metadata } = await database.get('evidence', id);
  expect(new Uint8Array(bytes).slice(0, 10)).toEqual(jpegStart);

  // Has the same id, so it overwrites the record with one that holds a `Blob` and no bytes. The
  // digest stays and must still match.
  await database.put('evidence', { ...metadata, blob: new Blob([bytes], { type: mimeType }) });
  database.close();
  expect(await readVerifiedEvidence(place('before', 'obs-3'))).toMatchObject({ integrity: 'verified' });
});

test('stores both pictures of a pair or none', async () => {
  // The empty file fails while its record is built, before the transaction starts, so the good
  // picture isn't written either.
  const files = { before: picture('a'), after: new File([], 'foto.jpg') };
  await expect(putEvidencePair(place('before', 'obs-2'), files)).rejects.toThrow(
    'A imagem anexada está vazia.',
  );
  expect(await readVerifiedEvidence(place('before', 'obs-2'))).toBeNull();
});

test('refuses what only has the name of a picture', async () => {
  const renamed = new File(['....ftypheic'], 'IMG_0001.jpg', { type: 'image/jpeg' });
  await expect(putEvidence(place('after'), renamed)).rejects.toThrow(/JPEG ou PNG/);
});

test('refuses a picture that was cut off, whatever its preview shows', async () => {
  // The segment's length of 4 counts its own two bytes and the end marker after them. That marker
  // belongs to the preview, so finding it must not pass for the end of the picture.
  const preview = new Uint8Array([0xff, 0xd8, 0xff, 0xe1, 0, 4, 0xff, 0xd9]);
  const png = [0x89, 0x50, 0x4e, 0x47, 13, 10, 26, 10];
  const chunk = (type: string) => [
    0,
    0,
    0,
    0,
    ...[...type].map((letter) => letter.charCodeAt(0)),
    0,
    0,
    0,
    0,
  ];
  const wholePng = new File([new Uint8Array([...png, ...chunk('IDAT'), ...chunk('IEND')])], 'a.png');
  // In turn: a JPEG whose only end marker lies in its preview, a PNG without its closing chunk,
  // and a JPEG segment that claims 9 bytes where the file has ended.
  const cut = [
    new File([preview, jpegStart.slice(6), 'half'], 'a.jpg'),
    new File([new Uint8Array([...png, ...chunk('IDAT')])], 'a.png'),
    new File([new Uint8Array([0xff, 0xd8, 0xff, 0xe0, 0, 9])], 'a.jpg'),
  ];
  for (const file of cut) await expect(putEvidence(place('after'), file)).rejects.toThrow(/danificada/);
  expect(await putEvidence(place('after'), wholePng)).toMatchObject({ mimeType: 'image/png' });
});

/**
 * Stands in for a large file without allocating it. The type is empty, so the name has to tell the
 * format.
 */
const sized = (size: number) => ({ name: 'x.png', type: '', size }) as File;

test('takes pictures that a report can print, up to 15 MB', () => {
  expect(validateEvidenceFile(picture('x', 'FOTO.JPEG', 'application/octet-stream'))).toBe('image/jpeg');
  expect(validateEvidenceFile(sized(15 * 1024 * 1024))).toBe('image/png');
  expect(() => validateEvidenceFile(sized(15 * 1024 * 1024 + 1))).toThrow(/ultrapassa 15 MB/);
  expect(() => validateEvidenceFile(picture('x', 'foto.webp', 'image/webp'))).toThrow(/JPEG ou PNG/);
});
