import { formatTodayLong } from './format';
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
  dataLaudo: formatTodayLong(),
  localLaudo: '',
};
