import { formatTodayLong, isNonBlank } from './format';
import type { PropertyInfo } from './records';

export const emptyPropertyInfo: PropertyInfo = {
  nomeImovel: '',
  proprietario: '',
  cpfCnpj: '',
  matricula: '',
  municipio: '',
  uf: '',
  comarca: '',
  areaDeclared: '',
  tipoServico: '',
  tecnico: '',
  crea: '',
  art: '',
  /** The day on which it is copied for a project: a phone keeps the program open for days. */
  get dataLaudo() {
    return formatTodayLong();
  },
  localLaudo: '',
};

/** What no document goes without. */
export function hasRequiredInfo({ nomeImovel, proprietario, municipio }: PropertyInfo): boolean {
  return [nomeImovel, proprietario, municipio].every(isNonBlank);
}
