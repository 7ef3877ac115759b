/** Long enough for the notes of the camera, which stand before the picture. */
const headerCharacters = 120_000;

/**
 * Whether a JPEG lies on its side and only says so in its camera's notes, as photos cropped on a phone do. A
 * browser shows it upright, a PDF would not.
 */
export function isTurnedJpeg(dataUrl: string): boolean {
  if (!/^data:image\/jpe?g;base64,/i.test(dataUrl)) return false;
  const start = dataUrl.indexOf(',') + 1;
  try {
    const text = atob(dataUrl.slice(start, start + headerCharacters));
    const bytes = Uint8Array.from(text, (character) => character.charCodeAt(0));
    return readOrientation(new DataView(bytes.buffer)) > 1;
  } catch {
    return false;
  }
}

/** What a segment is, in the second byte of its mark. */
const [notesSegment, pictureSegment] = [0xe1, 0xda];
/** "Exif" */
const exifMark = 0x45786966;
/** "II": the least byte of a number comes first. */
const littleEndianMark = 0x4949;
const orientationTag = 0x0112;
const entryBytes = 12;

/** The orientation from 1 (upright) to 8 in a JPEG's Exif segment; 1 when it has none. */
function readOrientation(jpeg: DataView): number {
  let segment = 2;
  while (jpeg.getUint8(segment) === 0xff && jpeg.getUint8(segment + 1) !== pictureSegment) {
    if (jpeg.getUint8(segment + 1) === notesSegment && jpeg.getUint32(segment + 4) === exifMark) {
      const notes = segment + 10;
      const isLittleEndian = jpeg.getUint16(notes) === littleEndianMark;
      const directory = notes + jpeg.getUint32(notes + 4, isLittleEndian);
      const entries = jpeg.getUint16(directory, isLittleEndian);
      for (let entry = directory + 2; entry < directory + 2 + entries * entryBytes; entry += entryBytes) {
        if (jpeg.getUint16(entry, isLittleEndian) === orientationTag) {
          return jpeg.getUint16(entry + 8, isLittleEndian);
        }
      }
      return 1;
    }
    segment += 2 + jpeg.getUint16(segment + 2);
  }
  return 1;
}
