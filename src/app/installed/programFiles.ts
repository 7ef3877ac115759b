import { isLaterPart, packName, renamedFilesName } from './builtFiles';

/** The files of this version of the program, as the service worker knows them. */

interface BuiltFile {
  url: string;
  /** Null if the file's name has a hash of its content. */
  revision: string | null;
}

/** Written by the build. */
const builtFiles = (self as unknown as { __WB_MANIFEST: BuiltFile[] }).__WB_MANIFEST;

const isNamed = (name: string, url: string) => url.startsWith(`assets/${name}-`);
const listNamed = (name: string) =>
  builtFiles.filter(({ url }) => isNamed(name, url)).map(({ url }) => `/${url}`);

export const packs = listNamed(packName);
export const renamedFileLists = listNamed(renamedFilesName);

/** Where each file is kept, by its path: one whose name doesn't tell its content has a revision there. */
export const addressOf: ReadonlyMap<string, string> = new Map(
  builtFiles
    .filter(({ url }) => !isNamed(packName, url) && !isNamed(renamedFilesName, url))
    .map(({ url, revision }) => [`/${url}`, revision ? `/${url}?revision=${revision}` : `/${url}`]),
);

export const isLater = (path: string) => isLaterPart(path.slice(1));

const listAddresses = (isWanted: (path: string) => boolean) =>
  [...addressOf].filter(([path]) => isWanted(path)).map(([, address]) => address);

export const laterFiles = listAddresses(isLater);
export const firstFiles = listAddresses((path) => !isLater(path));
