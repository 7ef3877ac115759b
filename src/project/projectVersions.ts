import { isRecord } from '../core/checks';
import { cutText } from '../core/texts';
import { companyImageFields, localSyncFields, type SavedProject } from './savedProject';

/** Two versions of one project: whether they are the same, and what the second one is called beside the first. */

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
export function sameJson(one: unknown, other: unknown, ignored?: ReadonlySet<string>): boolean {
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

/** The same project under another id, for the version that lost its place to another one. */
export function conflictCopy(project: SavedProject, id: string, name: string, time: number): SavedProject {
  const copy: SavedProject = { ...project, id, name: conflictCopyName(name, time), autoName: false };
  for (const field of localSyncFields) delete copy[field];
  return { ...copy, syncStatus: 'pending' };
}

/** With what is added the copy's name still has room in the cloud. */
const longestName = 190;

function conflictCopyName(name: string, time: number): string {
  const date = new Date(time);
  const [day, month, hours, minutes] = [
    date.getDate(),
    date.getMonth() + 1,
    date.getHours(),
    date.getMinutes(),
  ].map((part) => String(part).padStart(2, '0'));
  return `${cutText(name, longestName)} — conflito ${day}/${month}, ${hours}:${minutes}`;
}
