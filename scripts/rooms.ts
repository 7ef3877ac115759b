import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, sep } from 'node:path';
import { projectFolder } from './ensure.mjs';

/**
 * The rooms of `src/` and what each may import: the one table of allowed arrows. It has no cycles. A new arrow is
 * a decision: write it here, or move what is shared to a room that both may use.
 */
const base = ['core', 'platform', 'ui'];
const arrows: Record<string, string[]> = {
  core: [],
  platform: ['core'],
  ui: ['core', 'platform'],
  project: base,
  delivery: base,
  print: base,
  surface: base,
  import: base,
  registries: [...base, 'delivery', 'surface'],
  documents: [...base, 'project', 'print'],
  quality: base,
  photos: [...base, 'project', 'delivery', 'print'],
  workflow: [...base, 'project', 'delivery', 'quality'],
  reports: [...base, 'project', 'delivery', 'print', 'documents', 'quality', 'photos', 'registries'],
  cad: [...base, 'project', 'delivery', 'print', 'surface', 'documents'],
  field: [...base, 'delivery', 'surface'],
  temporal: [...base, 'project', 'delivery', 'print', 'surface', 'registries'],
  farm: [...base, 'delivery', 'print', 'registries', 'temporal'],
  map: [
    ...base,
    'project',
    'delivery',
    'surface',
    'import',
    'registries',
    'cad',
    'field',
    'temporal',
    'farm',
  ],
  manual: [...base, 'project'],
  account: base,
  academy: base,
};

/** In these rooms a folder imports only what stands before it in the list. What lies beside the folders joins them. */
const floors: Record<string, string[]> = {
  temporal: ['reportParts', 'deforestation', 'imagery', 'review', 'report'],
};

/** Also of styles, pictures and workers. */
const importPattern = /(?:\bfrom|\bimport\s*\(?|\bnew URL\()\s*(['"])(\.[^'"]+)\1/g;

/** Tests and what only they use: they borrow each other's samples. */
const testFile = /\.(test|testkit)\b/;

/**
 * Every import that the table does not allow, as "file: room → file", and every one by which the program would ship
 * what belongs to its tests.
 */
export function listForbiddenImports() {
  const source = join(projectFolder, 'src');
  return readdirSync(source, { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.(tsx?|css)$/.test(file) && !testFile.test(file))
    .flatMap((file) => {
      const imports = readFileSync(join(source, file), 'utf8').matchAll(importPattern);
      return [...imports].flatMap(([, , address = '']) => {
        const fault = findFault(file, join(dirname(file), address));
        return fault ? [`src/${file}: ${fault}`] : [];
      });
    });
}

/** What is wrong with a file that imports the other, if anything; both are named from `src/`. */
function findFault(file: string, target: string): string | undefined {
  if (testFile.test(target)) return `${target} is for tests`;
  const [room, targetRoom] = [roomOf(file), roomOf(target)];
  // `app/` may import all rooms.
  if (!room || !targetRoom || room === 'app') return undefined;
  const isAllowed = room === targetRoom ? !climbs(file, target) : arrows[room]?.includes(targetRoom);
  return isAllowed ? undefined : `${room} → ${target}`;
}

/** Whether a file imports one from a folder above its own in the same room. */
function climbs(file: string, target: string) {
  const floorOf = (path: string) => {
    const [room = '', folder = ''] = path.split(sep);
    return floors[room]?.indexOf(folder) ?? -1;
  };
  const own = floorOf(file);
  return own !== -1 && floorOf(target) > own;
}

/** None for a file that stands beside the rooms or outside of `src/`. */
function roomOf(path: string) {
  const [room, ...rest] = path.split(sep);
  return rest.length > 0 && room !== '..' ? room : undefined;
}
