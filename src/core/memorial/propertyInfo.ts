import { formatTodayLong } from '../dates';
import type { PropertyInfo, SigefData } from '../records';
import { isNonBlank, trimOrEmpty, trimTexts } from '../texts';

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
  /** Read anew for each project, so that it has the present day: a phone keeps the program open for days. */
  get dataLaudo() {
    return formatTodayLong();
  },
  localLaudo: '',
};

/** Whether the texts are there that every document needs. */
export function hasRequiredInfo({ nomeImovel, proprietario, municipio }: PropertyInfo): boolean {
  return [nomeImovel, proprietario, municipio].every(isNonBlank);
}

/** The property as documents print it. Its INCRA code is the one that was typed for the SIGEF sheet, if any. */
export function describeProperty(info: PropertyInfo, sigef?: Pick<SigefData, 'sncr'>): PropertyInfo {
  const codigoIncra = trimOrEmpty(sigef?.sncr);
  return trimTexts(codigoIncra ? { ...info, codigoIncra } : info);
}

/** The answers for SIGEF; the property's INCRA code stands among them, too, wherever it comes from. */
export const completeSigefData = (sigef: SigefData, { codigoIncra }: PropertyInfo): SigefData =>
  codigoIncra && !isNonBlank(sigef.sncr) ? { ...sigef, sncr: codigoIncra } : sigef;

/** The property's name, or what it is called while it has none. */
export const nameProperty = ({ nomeImovel }: Pick<PropertyInfo, 'nomeImovel'>, unnamed = 'Imóvel') =>
  nomeImovel.trim() || unnamed;
