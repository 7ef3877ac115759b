import { isRecord } from '../core/isRecord';
import { companyImageFields } from './companyImages';
import { localSyncFields, type SavedProject } from './savedProject';

const fieldsBesideContent = new Set<string>([...localSyncFields, 'updatedAt']);
const imageFields = new Set<string>(companyImageFields);

/** True when two versions differ at most in sync state, time of saving and company images. */
export function sameProjectContent(one: SavedProject, other: SavedProject): boolean {
  const { snapshot: oneSnapshot, ...oneHead } = one;
  const { snapshot: otherSnapshot, ...otherHead } = other;
  return (
    sameJson(oneHead, otherHead, fieldsBesideContent) &&
    sameJson(oneSnapshot.companyInfo, otherSnapshot.companyInfo, imageFields) &&
    sameJson(oneSnapshot, otherSnapshot, new Set(['companyInfo']))
  );
}

/** Compares as JSON would stand: fields in any order, and one without a value is no field. */
function sameJson(one: unknown, other: unknown, ignored?: ReadonlySet<string>): boolean {
  if (one === other) return true;
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((value, index) => sameJson(value, other[index]));
  }
  if (!isRecord(one) || !isRecord(other)) return false;
  for (const name in one) {
    if (!ignored?.has(name) && !sameJson(one[name], other[name])) return false;
  }
  for (const name in other) {
    if (!ignored?.has(name) && other[name] !== undefined && one[name] === undefined) return false;
  }
  return true;
}
