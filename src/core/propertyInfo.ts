import { formatTodayLong, isNonBlank, trimOrEmpty } from './format';
import type { PropertyInfo, SigefData } from './records';
import { trimTexts } from './trimTexts';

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

/** As documents print it. Whoever types its INCRA code does so for the SIGEF sheet. */
export function describeProperty(info: PropertyInfo, sigef?: Pick<SigefData, 'sncr'>): PropertyInfo {
  const codigoIncra = trimOrEmpty(sigef?.sncr);
  return trimTexts(codigoIncra ? { ...info, codigoIncra } : info);
}
