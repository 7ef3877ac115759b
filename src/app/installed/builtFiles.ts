/** What the build and the service worker both know of the program's files. */

/**
 * Seldom needed parts, by how their names begin: the device stores them after all that leads from import to documents.
 * The build fails when a beginning fits no file any more, or one that can't wait.
 */
export const laterParts = [
  'libredwg',
  'dwg',
  'pdf.',
  'pdf-',
  'satellite-draw',
  'cad-editor',
  'Cad',
  'issueDeforestationReport',
  'parcels',
  'registry',
  'prodes',
  'temporal',
  'Farm',
  'academy',
  'admin',
];

export const isLaterPart = (url: string) => laterParts.some((start) => url.startsWith(`assets/${start}`));

/** Many small files in one: their texts by their names. */
export const packName = 'small-files';
export type FilePack = Record<string, string>;
/** The list of files that may be an old one with other names in it. */
export const renamedFilesName = 'file-names';
/** The hash of the file's body, its own name, and the names that fill the body's gaps. */
export type RenamedFile = [bodyHash: string, name: string, ...names: string[]];

/** The name of a built file, which ends with a hash of its content. */
const builtName = /[\w-]+-[\w-]{8}\.(?:js|css|ttf|wasm|jpg|png)\b/g;
/** Stands for a name. The build leaves texts alone that hold it already. */
const gap = '\0';

interface SplitText {
  body: string;
  /** The file names that stood in the gaps, in their order. */
  names: string[];
}

/**
 * Separates the text of a built file from the names of other files in it. A changed file gets another name, which
 * changes every file that imports it, and those that import these: their bodies stay the same and needn't be fetched
 * again.
 */
export function splitFileNames(text: string): SplitText {
  const names: string[] = [];
  const body = text.replace(builtName, (name) => {
    names.push(name);
    return gap;
  });
  return { body, names };
}

export function joinFileNames({ body, names }: SplitText): string {
  const parts = body.split(gap);
  return parts.map((part, index) => part + (names[index] ?? '')).join('');
}

const hashBytes = 8;

export async function digestText(text: string): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text));
  const bytes = new Uint8Array(digest, 0, hashBytes);
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
