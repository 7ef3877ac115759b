/**
 * Joins the prefix, the time in milliseconds and up to five random base-36 characters.
 */
export function newFeatureId(prefix: string): string {
  return `${prefix}_${Date.now()}_${Math.random().toString(36).slice(2, 7)}`;
}
