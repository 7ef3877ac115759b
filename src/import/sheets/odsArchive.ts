/*
 * Takes `content.xml` out of an ODS file, which is a ZIP archive, reading the archive's structure
 * directly from the bytes. The directory at the end is walked first and its declared sizes are
 * checked; only then are `mimetype` and `content.xml` unpacked, and compared with their declared
 * size and checksum. Limits and broken structure both end in an `ImportParseError`, under
 * different codes.
 */
import { Inflate } from 'fflate';
import { odsMediaType } from '../../core/files/odsElements';
import { joinBytes } from '../../core/files/packBytes';
import { crc32, zipSignatures } from '../../core/files/zip';
import { ImportParseError } from '../results';

const megabyte = 2 ** 20;
const maxFileBytes = 32 * megabyte;
const maxContentBytes = 16 * megabyte;
const maxUnpackedBytes = 128 * megabyte;
const maxMimetypeBytes = 256;
const maxEntries = 2048;

const contentTooLarge = 'O content.xml ultrapassa o limite seguro de 16 MB.';

interface ZipEntryInfo {
  name: string;
  method: number;
  crc: number;
  packedSize: number;
  /** As the archive declares it. */
  size: number;
  headerOffset: number;
}

// Where the fields stand in each part of an archive, in bytes; what has no fixed length follows behind.
const endFields = { entryCount: 10, directoryOffset: 16, length: 22 };
/**
 * Offsets count from the start of a record, and `length` is its fixed part, behind which name,
 * extra field and comment follow in this order.
 */
const directoryFields = {
  method: 10,
  crc: 16,
  packedSize: 20,
  size: 24,
  nameLength: 28,
  extraLength: 30,
  commentLength: 32,
  headerOffset: 42,
  length: 46,
};
const localHeaderFields = { nameLength: 26, extraLength: 28, length: 30 };

/**
 * The offset matters where `bytes` is a section of a larger buffer: without it the view would
 * begin at the buffer's start.
 */
const viewBytes = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

/** Contents that are not compressed. */
const storedMethod = 0;

/** The text of a spreadsheet's `content.xml`. */
export function extractOdsContent(bytes: Uint8Array): string {
  if (bytes.length === 0) throw new ImportParseError('EMPTY_FILE', 'O arquivo ODS está vazio.');
  if (bytes.length > maxFileBytes) {
    throw new ImportParseError('ODS_LIMIT_EXCEEDED', 'O arquivo ODS ultrapassa o limite seguro de 32 MB.');
  }
  const unpacked = new Map<string, string>();
  try {
    // The whole directory has been checked before the first entry is unpacked, since
    // `findSafeEntries` returns a finished map.
    for (const [name, entry] of findSafeEntries(bytes)) {
      unpacked.set(name, new TextDecoder().decode(unpackEntry(bytes, entry)));
    }
  } catch (error) {
    // Errors with a message for the user pass unchanged. The plain ones thrown below, and the
    // RangeError of a read outside the bytes, become CORRUPT_FILE.
    if (error instanceof ImportParseError) throw error;
    throw new ImportParseError('CORRUPT_FILE', 'O arquivo não é um contêiner ODS válido.');
  }
  // A missing `mimetype` entry is refused here, too.
  if (unpacked.get('mimetype')?.trim() !== odsMediaType) {
    throw new ImportParseError('CORRUPT_FILE', 'O arquivo não possui o mimetype de uma planilha ODS.');
  }
  const content = unpacked.get('content.xml');
  if (content === undefined) {
    throw new ImportParseError('CORRUPT_FILE', 'ODS inválido: content.xml ausente.');
  }
  return content;
}

/** Finds the two entries that are read, refusing the archive by its declared sizes before anything is inflated. */
function findSafeEntries(bytes: Uint8Array): Map<string, ZipEntryInfo> {
  const entries = new Map<string, ZipEntryInfo>();
  let count = 0;
  let unpackedBytes = 0;
  for (const entry of readZipDirectory(bytes)) {
    count++;
    // Counts every entry, also those that are never unpacked, such as pictures.
    unpackedBytes += entry.size;
    if (count > maxEntries || unpackedBytes > maxUnpackedBytes) {
      throw new ImportParseError(
        'ODS_LIMIT_EXCEEDED',
        'O conteúdo descompactado da planilha ultrapassa o limite seguro.',
      );
    }
    if (entry.name === 'content.xml') {
      if (entry.size > maxContentBytes) throw new ImportParseError('ODS_LIMIT_EXCEEDED', contentTooLarge);
      entries.set(entry.name, entry);
    } else if (entry.name === 'mimetype') {
      if (entry.size > maxMimetypeBytes) {
        throw new ImportParseError('CORRUPT_FILE', 'O mimetype da planilha ODS é inválido.');
      }
      entries.set(entry.name, entry);
    }
  }
  return entries;
}

/** The entries of the archive's directory, in its order, without touching their contents. */
function* readZipDirectory(bytes: Uint8Array): Generator<ZipEntryInfo> {
  const view = viewBytes(bytes);
  // A comment of any length may follow the last part.
  let end = bytes.length - endFields.length;
  // Searches backwards from the last place where the end part could fit. If there is none, `end`
  // falls below zero and the read throws, which ends the loop.
  while (view.getUint32(end, true) !== zipSignatures.end) end--;
  const count = view.getUint16(end + endFields.entryCount, true);
  let record = view.getUint32(end + endFields.directoryOffset, true);
  for (let i = 0; i < count; i++) {
    if (view.getUint32(record, true) !== zipSignatures.directoryRecord) throw new Error('broken directory');
    const readShort = (field: 'method' | 'nameLength' | 'extraLength' | 'commentLength') =>
      view.getUint16(record + directoryFields[field], true);
    const readInt = (field: 'crc' | 'packedSize' | 'size' | 'headerOffset') =>
      view.getUint32(record + directoryFields[field], true);
    const nameStart = record + directoryFields.length;
    const nameEnd = nameStart + readShort('nameLength');
    yield {
      name: new TextDecoder().decode(bytes.subarray(nameStart, nameEnd)),
      method: readShort('method'),
      crc: readInt('crc'),
      packedSize: readInt('packedSize'),
      size: readInt('size'),
      headerOffset: readInt('headerOffset'),
    };
    // The next record begins behind this one's variable parts: with a name of 11 bytes and no
    // extra field or comment, 46 + 11 = 57 bytes further on.
    record = nameEnd + readShort('extraLength') + readShort('commentLength');
  }
}

/** Checks the contents against their checksum: a flipped bit must not become a wrong coordinate. */
function unpackEntry(bytes: Uint8Array, { headerOffset, ...entry }: ZipEntryInfo): Uint8Array {
  const view = viewBytes(bytes);
  if (view.getUint32(headerOffset, true) !== zipSignatures.localHeader) throw new Error('broken entry');
  // The lengths are read from the local header, as its extra field may differ from the
  // directory's. For `mimetype` at offset 0 without an extra field, the contents start at 30 + 8 =
  // 38.
  const start =
    headerOffset +
    localHeaderFields.length +
    view.getUint16(headerOffset + localHeaderFields.nameLength, true) +
    view.getUint16(headerOffset + localHeaderFields.extraLength, true);
  const packed = bytes.subarray(start, start + entry.packedSize);
  // Any method but 0 is taken for deflate; data of another kind fails in the inflating or in the
  // check below.
  const content = entry.method === storedMethod ? packed : inflateContent(packed);
  if (content.length !== entry.size || crc32(content) !== entry.crc) throw new Error('damaged entry');
  return content;
}

/** Inflates in small steps, because the declared size may be a lie. */
function inflateContent(packed: Uint8Array): Uint8Array {
  const step = 2 ** 14;
  const chunks: Uint8Array[] = [];
  let length = 0;
  // Called with each piece of output during `push`, so throwing here stops the work before further
  // input is unpacked.
  const inflate = new Inflate((chunk) => {
    length += chunk.length;
    if (length > maxContentBytes) throw new ImportParseError('ODS_LIMIT_EXCEEDED', contentTooLarge);
    chunks.push(chunk);
  });
  // The last step must be flagged as final: 40,000 packed bytes go in as 16,384, 16,384 and 7,232,
  // and only the third reaches the end.
  for (let i = 0; i < packed.length; i += step) {
    inflate.push(packed.subarray(i, i + step), i + step >= packed.length);
  }
  return joinBytes(chunks);
}
