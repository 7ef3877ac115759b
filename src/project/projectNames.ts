import { cutText } from '../core/texts';
import { localSyncFields, type ProjectOrigin, type SavedProject } from './savedProject';

const originTexts: Record<ProjectOrigin, { label: string; projectName: string }> = {
  import: { label: 'Importado', projectName: 'Levantamento importado' },
  // Drawn there, or walked with the phone.
  satellite: { label: 'Mapa', projectName: 'Área no mapa' },
  manual: { label: 'Manual', projectName: 'Projeto manual' },
  public: { label: 'Base pública', projectName: 'Parcela de base pública' },
  subdivision: { label: 'Subdivisão', projectName: 'Lote' },
};

export function projectOriginLabel(origin: ProjectOrigin): string {
  return originTexts[origin]?.label ?? 'Projeto';
}

/** "Levantamento importado — 01/01/2027, 10:32": tells apart projects whose property has no name yet. */
export function defaultProjectName(origin: ProjectOrigin, createdAt: number): string {
  const time = new Date(createdAt).toLocaleString('pt-BR', { dateStyle: 'short', timeStyle: 'short' });
  return `${originTexts[origin]?.projectName ?? 'Projeto'} — ${time}`;
}

export function projectDisplayName(
  project: Pick<SavedProject, 'name' | 'autoName' | 'origin' | 'createdAt'>,
  nomeImovel: string | undefined,
): string {
  if (!project.autoName) return project.name;
  return nomeImovel?.trim() || project.name.trim() || defaultProjectName(project.origin, project.createdAt);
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
