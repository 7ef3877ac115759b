/*
 * Checks the project's rules one after another while the module loads: the linter, imports between
 * folders, names that would clash, and files that are named but missing. A check that finds
 * something prints its whole list and ends the process with a failure, so later checks run only
 * when the earlier ones pass.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { listDeadNames } from './deadNames.ts';
import { projectFolder, runTool } from './ensure.mjs';
import { listForbiddenImports } from './rooms.ts';

runTool('@biomejs/biome', ['ci', '--error-on-warnings']);
const forbidden = listForbiddenImports();
if (forbidden.length > 0) {
  console.error(`Imports that the table in scripts/rooms.ts does not allow:\n${forbidden.join('\n')}`);
  process.exit(1);
}
const twins = listTwins();
if (twins.length > 0) {
  console.error(`Names that differ only in capitals or ending:\n${twins.join('\n')}`);
  process.exit(1);
}
const dead = listDeadNames();
if (dead.length > 0) {
  console.error(`Files that are named here and are not there:\n${dead.join('\n')}`);
  process.exit(1);
}

/** On most Macs and on Windows, where capitals don't count, an import of the one would get the other. */
function listTwins() {
  const known = new Map<string, string>();
  return ['src', 'backend', 'dev', 'bench', 'scripts', 'e2e'].flatMap((folder) =>
    readdirSync(join(projectFolder, folder), { recursive: true, encoding: 'utf8' })
      .filter((file) => /\.\w+$/.test(file))
      .flatMap((file) => {
        const path = join(folder, file);
        // `src/Map.tsx` and `src/map.ts` both become `src/map`, while `src/map.css` keeps its
        // ending and clashes with neither.
        const name = path.toLowerCase().replace(/\.[cm]?[jt]sx?$/, '');
        const twin = known.get(name);
        // The newest path replaces the one before, so three alike are reported as two pairs.
        known.set(name, path);
        return twin ? [`${twin}, ${path}`] : [];
      }),
  );
}
