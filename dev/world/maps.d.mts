/**
 * Gives TypeScript the type of queryArcgis, whose body is JSON text.
 */
export function queryArcgis(records: readonly object[], query: URLSearchParams): { body: string };
