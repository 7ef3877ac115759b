import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';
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
} from '../src/app/installed/builtFiles';

/** Longer ones are worth a request of their own. */
const longestSmallFile = 16_000;
/** A line that breaks off loses so much at most. */
const packLength = 120_000;

/**
 * Writes beside the built files what lets a device keep them with little to fetch: the small ones in a few packs, and
 * a list by which most files of a new version are made from those of the one before.
 */
export function offlineFiles(): Plugin {
  return {
    name: 'velunor:offline-files',
    async writeBundle({ dir }) {
      const folder = join(dir!, 'assets');
      const names = readdirSync(folder);
      const gone = laterParts.filter((start) => !names.some((name) => name.startsWith(start)));
      if (gone.length > 0) this.error(`laterParts names files that are gone: ${gone.join(', ')}`);
      const texts = names
        .filter((name) => /\.(js|css)$/.test(name))
        .sort()
        .map((name) => [name, readFileSync(join(folder, name), 'utf8')] as const);
      const write = (kind: typeof packName | typeof renamedFilesName, content: unknown) => {
        const text = JSON.stringify(content);
        const hash = createHash('sha256').update(text).digest('hex').slice(0, 8);
        writeFileSync(join(folder, `${kind}-${hash}.json`), text);
      };

      let pack: FilePack = {};
      let length = 0;
      for (const [name, text] of texts) {
        if (text.length > longestSmallFile || isLaterPart(`assets/${name}`)) continue;
        pack[name] = text;
        length += text.length;
        if (length < packLength) continue;
        write(packName, pack);
        pack = {};
        length = 0;
      }
      write(packName, pack);

      const renamed: RenamedFile[] = [];
      for (const [name, text] of texts) {
        const split = splitFileNames(text);
        if (joinFileNames(split) === text) renamed.push([await digestText(split.body), name, ...split.names]);
      }
      write(renamedFilesName, renamed);
    },
  };
}
