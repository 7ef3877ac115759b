/** What the build and the service worker both know of the program's files. */

/** Parts that few days need follow once the road from import to documents is there: the first words of their names. */
const laterParts =
  /^assets\/(libredwg|dwg|pdf[.-]|satellite-draw|cad-editor|Cad|Entity|parcels|registry|prodes|temporal|Farm|academy|admin)/;

export const isLaterPart = (url: string) => laterParts.test(url);

/** Many small files in one, by their names. */
export type FilePack = Record<string, string>;
/** How to make a file from an old one with the same body: that body's hash, the file's name and those in its gaps. */
export type RenamedFile = [bodyHash: string, name: string, ...names: string[]];

/** A built file's name, which tells its content. */
const builtName = /[\w-]+-[\w-]{8}\.(?:js|css|ttf|wasm|jpg|png)\b/g;
const gap = '\0';

interface SplitText {
  body: string;
  /** What stood in the gaps. */
  names: string[];
}

/**
 * The text of a built file apart from the names of other files in it: a changed word renames its own file, and
 * thereby changes all that call it, and all that call those.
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

export async function digestText(text: string): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text));
  return Array.from(new Uint8Array(digest).slice(0, 8), (byte) => byte.toString(16).padStart(2, '0')).join(
    '',
  );
}
