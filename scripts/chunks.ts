interface ModuleGraph {
  getModuleInfo: (id: string) => { importedIds: string[]; importers: string[] } | null;
}

/**
 * Parts the modules that the first screen loads in three: libraries, what other screens use too, and what only the
 * start uses. A file is named by its content: a changed word on the first screen thus renames a small one. What the
 * other screens are built from comes as one file: each file that a screen asks for takes a moment of its first frame.
 */
export function nameChunks(entry: string) {
  let start: Set<string> | undefined;
  let shared: Set<string> | undefined;
  return (id: string, graph: ModuleGraph) => {
    if (/\.(test|testkit)\.tsx?$/.test(id)) throw new Error(`${id} is for tests, and would be shipped.`);
    start ??= collect([entry], graph);
    if (!start.has(id)) return /\/src\/ui\/|\/lucide-react\//.test(id) ? 'ui' : null;
    if (id.includes('/node_modules/')) return 'libraries';
    shared ??= findShared(entry, start, graph);
    return shared.has(id) ? 'shared' : null;
  };
}

function findShared(entry: string, start: Set<string>, graph: ModuleGraph): Set<string> {
  const isOfOthers = (id: string) => graph.getModuleInfo(id)?.importers.some((from) => !start.has(from));
  return collect(
    [...start].filter((id) => id !== entry && isOfOthers(id)),
    graph,
  );
}

/** The modules and all that they import at once. */
function collect(ids: string[], graph: ModuleGraph): Set<string> {
  const found = new Set(ids);
  for (const id of found) for (const next of graph.getModuleInfo(id)?.importedIds ?? []) found.add(next);
  return found;
}
