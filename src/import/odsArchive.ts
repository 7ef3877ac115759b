/*
 * Takes the text of `content.xml` out of a zipped spreadsheet held in memory, and bounds the work
 * on the way. The directory at the end of the archive is walked first, and its declared sizes can
 * refuse the file before anything is inflated. Only then are the two wanted entries unpacked, with
 * their real length and checksum compared to the declared ones. Plain errors thrown on the way,
 * also by reads outside the buffer, end as `CORRUPT_FILE`, while an `ImportParseError` keeps its
 * own code.
 */
import { Inflate } from 'fflate';
import { odsMediaType } from '../core/sigefSheet';
import { crc32 } from '../core/zip';
import { ImportParseError } from './results';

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
  /**
   * Where the entry's local header starts, counted from the first byte of the archive.
   */
  headerOffset: number;
}

/** The entries of the archive's directory, in its order, without touching their contents. */
function* readZipDirectory(bytes: Uint8Array): Generator<ZipEntryInfo> {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  // The end record has 22 bytes plus an optional comment, so the search starts at the last place
  // where it fits and goes backwards. Without a signature `end` drops below zero, where
  // `getUint32` throws a RangeError and so stops the loop.
  let end = bytes.length - 22;
  while (view.getUint32(end, true) !== 0x06054b50) end--;
  const count = view.getUint16(end + 10, true);
  let offset = view.getUint32(end + 16, true);
  for (let i = 0; i < count; i++) {
    if (view.getUint32(offset, true) !== 0x02014b50) throw new Error('broken directory');
    const nameLength = view.getUint16(offset + 28, true);
    yield {
      name: new TextDecoder().decode(bytes.subarray(offset + 46, offset + 46 + nameLength)),
      method: view.getUint16(offset + 10, true),
      crc: view.getUint32(offset + 16, true),
      packedSize: view.getUint32(offset + 20, true),
      size: view.getUint32(offset + 24, true),
      headerOffset: view.getUint32(offset + 42, true),
    };
    // A directory record has 46 fixed bytes, then name, extra field and comment, each of its own
    // length. Leaving one out would put the next signature check in the wrong place.
    offset += 46 + nameLength + view.getUint16(offset + 30, true) + view.getUint16(offset + 32, true);
  }
}

/** Checks the contents against their checksum: a flipped bit must not become a wrong coordinate. */
function unpackEntry(bytes: Uint8Array, entry: ZipEntryInfo): Uint8Array {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (view.getUint32(entry.headerOffset, true) !== 0x04034b50) throw new Error('broken entry');
  // The local header repeats the lengths of name and extra field, and its extra field may differ
  // from the directory's, so both are read here. With a name of 11 bytes and no extra field the
  // data starts 41 bytes after the header.
  const start =
    entry.headerOffset +
    30 +
    view.getUint16(entry.headerOffset + 26, true) +
    view.getUint16(entry.headerOffset + 28, true);
  // `subarray` cuts off at the end of the file without an error; a stored entry that is cut short
  // then fails the length check below.
  const packed = bytes.subarray(start, start + entry.packedSize);
  const content = entry.method === 0 ? packed : inflateContent(packed);
  if (content.length !== entry.size || crc32(content) !== entry.crc) throw new Error('damaged entry');
  return content;
}

/** Inflates in small steps, because the declared size may be a lie. */
function inflateContent(packed: Uint8Array): Uint8Array {
  const step = 2 ** 14;
  const chunks: Uint8Array[] = [];
  let length = 0;
  const inflate = new Inflate((chunk) => {
    length += chunk.length;
    // Counted before the chunk is kept, so the chunks held never add up to more than the limit,
    // whatever size was declared.
    if (length > maxContentBytes) throw new ImportParseError('ODS_LIMIT_EXCEEDED', contentTooLarge);
    chunks.push(chunk);
  });
  for (let i = 0; i < packed.length; i += step) {
    // The second argument marks the last piece, which tells the inflater that the stream must end
    // there.
    inflate.push(packed.subarray(i, i + step), i + step >= packed.length);
  }
  const content = new Uint8Array(length);
  let offset = 0;
  for (const chunk of chunks) {
    content.set(chunk, offset);
    offset += chunk.length;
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
    // Entries that are never read count too, and the check inside the loop stops the generator at
    // the first entry over a limit.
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

/** The text of a spreadsheet's `content.xml`. */
export function extractOdsContent(bytes: Uint8Array): string {
  if (bytes.length === 0) throw new ImportParseError('EMPTY_FILE', 'O arquivo ODS está vazio.');
  if (bytes.length > maxFileBytes) {
    throw new ImportParseError('ODS_LIMIT_EXCEEDED', 'O arquivo ODS ultrapassa o limite seguro de 32 MB.');
  }
  const unpacked = new Map<string, string>();
  try {
    for (const [name, entry] of findSafeEntries(bytes)) {
      unpacked.set(name, new TextDecoder().decode(unpackEntry(bytes, entry)));
    }
  } catch (error) {
    // Limit errors must pass unchanged, or the user would be told that a large file is a broken
    // one.
    if (error instanceof ImportParseError) throw error;
    throw new ImportParseError('CORRUPT_FILE', 'O arquivo não é um contêiner ODS válido.');
  }
  if (unpacked.get('mimetype')?.trim() !== odsMediaType) {
    throw new ImportParseError('CORRUPT_FILE', 'O arquivo não possui o mimetype de uma planilha ODS.');
  }
  const content = unpacked.get('content.xml');
  if (content === undefined) {
    throw new ImportParseError('CORRUPT_FILE', 'ODS inválido: content.xml ausente.');
  }
  return content;
}
