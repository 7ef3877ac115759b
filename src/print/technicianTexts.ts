import { formatTextOrDash } from '../core/formatText';
import type { PropertyInfo } from '../core/records';
import { registrationLabels } from '../core/registrationLabels';
import { isNonBlank, trimOrEmpty } from '../core/texts';

/** What documents and their previews write of whoever answers for the survey. */

export interface Technician {
  /** The signer's name, or what is printed when there is none. */
  name: string;
  isInformed: boolean;
  title: string;
}

export function describeTechnician(name: string | undefined, title: string | undefined): Technician {
  return {
    name: trimOrEmpty(name) || 'Responsável técnico não informado',
    isInformed: isNonBlank(name),
    title: trimOrEmpty(title) || 'Responsável Técnico',
  };
}

/** Both registrations in one line, a missing one as a dash. */
export function writeRegistrations({ crea, art }: Pick<PropertyInfo, 'crea' | 'art'>): string {
  return `${registrationLabels.crea}: ${formatTextOrDash(crea)}    ·    ${registrationLabels.art}: ${formatTextOrDash(art)}`;
}

/** The registrations that are given. */
export function listCredentials(crea: string, art: string, separator = ': '): string[] {
  return [
    [registrationLabels.crea, trimOrEmpty(crea)],
    [registrationLabels.art, trimOrEmpty(art)],
  ].flatMap(([label, number]) => (number ? [`${label}${separator}${number}`] : []));
}
