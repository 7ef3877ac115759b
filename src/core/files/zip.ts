export interface ZipEntry {
  /** "/" separates folders. */
  name: string;
  content: string | Uint8Array;
}

/** How the parts of an archive begin. */
export const zipSignatures = { localHeader: 0x04034b50, directoryRecord: 0x02014b50, end: 0x06054b50 };
const versionNeeded = 20;
/** Unix, specification 3.0. */
const versionMadeBy = 0x031e;
/** A plain file that its owner may read and write: without it Linux and macOS unpack files that nobody may open. */
const unixFileAttributes = 0o100644 * 0x10000;
const utf8NameFlag = 0x0800;

const crcTable = Uint32Array.from({ length: 256 }, (_, byte) => {
  let register = byte;
  for (let bit = 0; bit < 8; bit++) register = register & 1 ? 0xedb88320 ^ (register >>> 1) : register >>> 1;
  return register;
});

export function crc32(bytes: Uint8Array): number {
  let register = 0xffffffff;
  for (let i = 0; i < bytes.length; i++) {
    register = crcTable[(register ^ bytes[i]!) & 0xff]! ^ (register >>> 8);
  }
  return (register ^ 0xffffffff) >>> 0;
}

export function setUint16LE(bytes: Uint8Array, offset: number, value: number) {
  bytes[offset] = value;
  bytes[offset + 1] = value >>> 8;
}

export function setUint32LE(bytes: Uint8Array, offset: number, value: number) {
  setUint16LE(bytes, offset, value);
  setUint16LE(bytes, offset + 2, value >>> 16);
}

/**
 * A ZIP archive with stored entries: plans and photos are compressed already. The Blob takes each as it is, where a
 * library would first copy all of them into one more array. The same entries always give the same bytes.
 */
export function buildZipBlob(entries: readonly ZipEntry[]): Blob {
  const encoder = new TextEncoder();
  const contents: Uint8Array[] = [];
  const directory: Uint8Array[] = [];
  let offset = 0;
  let directorySize = 0;
  for (const entry of entries) {
    const name = encoder.encode(entry.name);
    const content = typeof entry.content === 'string' ? encoder.encode(entry.content) : entry.content;
    const fields = describeEntry(name, content);

    const localHeader = new Uint8Array(30);
    setUint32LE(localHeader, 0, zipSignatures.localHeader);
    localHeader.set(fields, 4);
    contents.push(localHeader, name, content);

    const directoryRecord = new Uint8Array(46);
    setUint32LE(directoryRecord, 0, zipSignatures.directoryRecord);
    setUint16LE(directoryRecord, 4, versionMadeBy);
    directoryRecord.set(fields, 6);
    setUint32LE(directoryRecord, 38, unixFileAttributes);
    setUint32LE(directoryRecord, 42, offset);
    directory.push(directoryRecord, name);

    offset += localHeader.length + name.length + content.length;
    directorySize += directoryRecord.length + name.length;
  }
  if (entries.length > 0xffff || offset + directorySize > 0xffffffff) {
    throw new RangeError('Arquivos demais para um único ZIP.');
  }

  const end = new Uint8Array(22);
  setUint32LE(end, 0, zipSignatures.end);
  setUint16LE(end, 8, entries.length);
  setUint16LE(end, 10, entries.length);
  setUint32LE(end, 12, directorySize);
  setUint32LE(end, 16, offset);
  return new Blob([...contents, ...directory, end] as BlobPart[], { type: 'application/zip' });
}

/** The 26 bytes that the local header and the directory record have in common. Day and time stay 0, which stands for none. */
function describeEntry(name: Uint8Array, content: Uint8Array): Uint8Array {
  const fields = new Uint8Array(26);
  setUint16LE(fields, 0, versionNeeded);
  setUint16LE(fields, 2, utf8NameFlag);
  setUint32LE(fields, 10, crc32(content));
  setUint32LE(fields, 14, content.length);
  setUint32LE(fields, 18, content.length);
  setUint16LE(fields, 22, name.length);
  return fields;
}
