import { cutText } from '../core/texts';
import { localSyncFields, type SavedProject } from './savedProject';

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
