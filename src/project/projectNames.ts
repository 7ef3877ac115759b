/*
 * Gives projects their Portuguese labels and names by origin. An origin that the table doesn't
 * know, as a stored record may have, falls back to "Projeto" instead of failing.
 */
import type { ProjectOrigin, SavedProject } from './savedProject';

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
  // A name that the user chose wins, even over the property's name.
  if (!project.autoName) return project.name;
  // Blank texts count as missing: a property name of spaces is trimmed to nothing and gives way to
  // the stored name, then to the dated default.
  return nomeImovel?.trim() || project.name.trim() || defaultProjectName(project.origin, project.createdAt);
}
