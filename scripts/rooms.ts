import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative, sep } from 'node:path';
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

const importPattern =
  /(?:\bfrom\s*|\bimport\s*\(?\s*|\bnew URL\(\s*|\bvi\.(?:mock|doMock)\(\s*|\bimportActual[^(]*\(\s*)(['"])(\.[^'"]+)\1/g;

/** Tests and what only they use: they borrow each other's samples. */
const testFile = /\.(test|testkit)\b/;

/**
 * Every import that the table does not allow, as "file: room → room", and every one by which the program would ship
 * what belongs to its tests. `app/` may import all rooms.
 */
export function listForbiddenImports() {
  const source = join(projectFolder, 'src');
  const forbidden: string[] = [];
  for (const entry of readdirSync(source, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile() || !/\.(tsx?|css)$/.test(entry.name) || testFile.test(entry.name)) continue;
    const file = join(entry.parentPath ?? entry.path, entry.name);
    const room = roomOf(relative(source, file));
    if (!room) continue;
    for (const [, , address = ''] of readFileSync(file, 'utf8').matchAll(importPattern)) {
      const target = relative(source, join(dirname(file), address));
      if (testFile.test(address)) forbidden.push(`${relative(projectFolder, file)}: ${address} is for tests`);
      if (target.startsWith('..')) continue;
      const targetRoom = roomOf(target);
      if (!targetRoom) continue;
      const isAllowed =
        targetRoom === room
          ? !climbs(relative(source, file), target)
          : room === 'app' || arrows[room]?.includes(targetRoom);
      if (!isAllowed) forbidden.push(`${relative(projectFolder, file)}: ${room} → ${target}`);
    }
  }
  return forbidden;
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

/** None for a file that stands beside the rooms. */
function roomOf(path: string) {
  const parts = path.split(sep);
  return parts.length > 1 ? parts[0] : undefined;
}
