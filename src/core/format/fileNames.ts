import { numberRepeats } from '../lists';
import { removeAccents } from '../texts';

/** File systems refuse names over 255 bytes; the rest is room for what stands before and after the property's name. */
const longestBaseBytes = 200;

function shortenToFit(base: string): string {
  const { read } = new TextEncoder().encodeInto(base, new Uint8Array(longestBaseBytes));
  return base.slice(0, read);
}

/** Whether a file's name ends in one of the extensions, which are in lower case and have their dot. */
export function hasExtension(fileName: string, extensions: readonly string[]): boolean {
  return extensions.some((extension) => fileName.toLowerCase().endsWith(extension));
}

/** The start of every project document's file name, made from the property's name. */
export function sanitizeFileBase(name: string): string {
  const kept = name.replace(/[^A-Za-z0-9\u00C0-\u00FF ]/g, '');
  return kept.trim() ? shortenToFit(kept.replace(/ +/g, '_').toUpperCase()) : 'IMOVEL';
}

/** The file base of a whole package, which calls an unnamed property a project. */
export function packageFileBase(name: string): string {
  return name.trim() ? sanitizeFileBase(name) : 'PROJETO';
}

/** Name of a ZIP with a preset's documents, such as "SITIO_RURAL_SIGEF.zip"; the complete ZIP is the preset "completo". */
export function packageFileName(name: string, presetId: string): string {
  return `${packageFileBase(name)}_${presetId.toUpperCase().replace('-', '_')}.zip`;
}

/** Lower-case ASCII with hyphens, such as "fazenda-tres-irmas". */
export function buildFileSlug(text: string | null | undefined): string {
  const slug = removeAccents(text ?? '')
    .replace(/[^A-Za-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .toLowerCase();
  return shortenToFit(slug) || 'imovel';
}

const twoDigits = (part: number) => String(part).padStart(2, '0');

/** A day as files are named after it, such as "2026-06-21": the user's own, which in Brazil isn't yet UTC's at night. */
export function formatFileDay(date = new Date()): string {
  return [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-');
}

/** A moment as files are named after it, such as "2026-06-21-14-05-09", by the user's own clock. */
export function formatFileTime(date: Date): string {
  const clock = [date.getHours(), date.getMinutes(), date.getSeconds()].map(twoDigits);
  return [formatFileDay(date), ...clock].join('-');
}

/**
 * Blanks, and what Windows refuses in a name: "Q1/L5" would be a folder in another, "Lote 2: Ana" not be unpacked. Dots at
 * its ends, too: ".." is the folder above, and Windows takes "Lote 1." for "Lote 1".
 */
const unfitForFolders = /[\s/\\:*?"<>|]+|^\.+|\.+$/g;

/**
 * A folder for each name; several of the same name are numbered, or unpacking would lay one over the other. Windows and
 * phones take "LOTE-1" and "Lote-1" for one.
 */
export function nameFolders(names: readonly string[]): string[] {
  const folders = names.map((name) => name.replace(unfitForFolders, '-'));
  const keys = folders.map((folder) => folder.toLowerCase());
  const numbered = numberRepeats(keys, (key, occurrence) => `${key}-${occurrence}`);
  return folders.map((folder, i) => folder + numbered[i]!.slice(keys[i]!.length));
}
