interface ModuleGraph {
  getModuleInfo: (id: string) => { importedIds: string[]; importers: string[] } | null;
}

/**
 * Parts the modules that the first screen loads in two: what other screens use too, and what only the start uses. A
 * file is named by its content and by the names of those that it imports: a changed word on the first screen thus
 * renames one file, not all that share something with it.
 */
export function chunkOfStart(entry: string) {
  let shared: Set<string> | undefined;
  return (id: string, graph: ModuleGraph) => {
    shared ??= findShared(entry, graph);
    return shared.has(id) ? 'shared' : null;
  };
}

function findShared(entry: string, graph: ModuleGraph): Set<string> {
  const start = collect([entry], graph);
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
