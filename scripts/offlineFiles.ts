import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin, Rolldown } from 'vite';
import {
  digestText,
  type FilePack,
  isLaterPart,
  joinFileNames,
  laterParts,
  packName,
  type RenamedFile,
  renamedFilesName,
  splitFileNames,
} from '../src/app/installed/builtFiles.ts';

/** Longer ones are worth a request of their own. */
const longestSmallFile = 16_000;
/** A line that breaks off loses so much at most. */
const packLength = 120_000;

type BuiltText = readonly [name: string, text: string];

function packSmallFiles(texts: readonly BuiltText[]): FilePack[] {
  const small = texts.filter(
    ([name, text]) => text.length <= longestSmallFile && !isLaterPart(`assets/${name}`),
  );
  let pack: FilePack = {};
  const packs = [pack];
  let length = 0;
  for (const [name, text] of small) {
    if (length >= packLength) {
      pack = {};
      packs.push(pack);
      length = 0;
    }
    pack[name] = text;
    length += text.length;
  }
  return packs;
}

async function listRenamedFiles(texts: readonly BuiltText[]): Promise<RenamedFile[]> {
  const renamed: RenamedFile[] = [];
  for (const [name, text] of texts) {
    const split = splitFileNames(text);
    if (joinFileNames(split) === text) renamed.push([await digestText(split.body), name, ...split.names]);
  }
  return renamed;
}

/** Later parts that can't wait: a part that opens without them otherwise imports them at once. */
function findNeededLaterParts(bundle: Rolldown.OutputBundle): string[] {
  const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
  const needed = new Set(chunks.filter(({ isEntry }) => isEntry).map(({ fileName }) => fileName));
  for (const name of needed) {
    const chunk = chunks.find(({ fileName }) => fileName === name);
    if (!chunk || isLaterPart(name)) continue;
    for (const next of chunk.imports) needed.add(next);
    // What is loaded on demand may be stored later.
    for (const next of chunk.dynamicImports) if (!isLaterPart(next)) needed.add(next);
  }
  return [...needed].filter(isLaterPart);
}

/**
 * Writes beside the built files what lets a device keep them with little to fetch: the small ones in a few packs, and
 * a list by which most files of a new version are made from those of the one before.
 */
export function offlineFiles(): Plugin {
  return {
    name: 'velunor:offline-files',
    async writeBundle({ dir }, bundle) {
      const folder = join(dir!, 'assets');
      const names = readdirSync(folder).sort();
      const gone = laterParts.filter((start) => !names.some((name) => name.startsWith(start)));
      if (gone.length > 0) this.error(`laterParts names files that are gone: ${gone.join(', ')}`);
      const needed = findNeededLaterParts(bundle);
      if (needed.length > 0) this.error(`laterParts puts off what other files need: ${needed.join(', ')}`);
      const texts = names
        .filter((name) => /\.(js|css)$/.test(name))
        .map((name): BuiltText => [name, readFileSync(join(folder, name), 'utf8')]);
      const write = (kind: string, content: object) => {
        const text = JSON.stringify(content);
        const hash = createHash('sha256').update(text).digest('hex').slice(0, 8);
        writeFileSync(join(folder, `${kind}-${hash}.json`), text);
      };
      for (const pack of packSmallFiles(texts)) write(packName, pack);
      write(renamedFilesName, await listRenamedFiles(texts));
    },
  };
}
