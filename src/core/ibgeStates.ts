/*
 * Turns what is typed for a state into two capital letters, with a table keyed by IBGE code. The
 * text is first compared with the whole names, both sides brought to one spelling. Only when no
 * name matches do its own first two letters count, so a half-typed name or an abbreviation gives a
 * result too.
 */
import { removeAccents } from './texts';

/** The states and the Federal District, by IBGE code. */
export const ibgeStates: Readonly<Record<string, { sigla: string; nome: string }>> = {
  11: { sigla: 'RO', nome: 'Rondônia' },
  12: { sigla: 'AC', nome: 'Acre' },
  13: { sigla: 'AM', nome: 'Amazonas' },
  14: { sigla: 'RR', nome: 'Roraima' },
  15: { sigla: 'PA', nome: 'Pará' },
  16: { sigla: 'AP', nome: 'Amapá' },
  17: { sigla: 'TO', nome: 'Tocantins' },
  21: { sigla: 'MA', nome: 'Maranhão' },
  22: { sigla: 'PI', nome: 'Piauí' },
  23: { sigla: 'CE', nome: 'Ceará' },
  24: { sigla: 'RN', nome: 'Rio Grande do Norte' },
  25: { sigla: 'PB', nome: 'Paraíba' },
  26: { sigla: 'PE', nome: 'Pernambuco' },
  27: { sigla: 'AL', nome: 'Alagoas' },
  28: { sigla: 'SE', nome: 'Sergipe' },
  29: { sigla: 'BA', nome: 'Bahia' },
  31: { sigla: 'MG', nome: 'Minas Gerais' },
  32: { sigla: 'ES', nome: 'Espírito Santo' },
  33: { sigla: 'RJ', nome: 'Rio de Janeiro' },
  35: { sigla: 'SP', nome: 'São Paulo' },
  41: { sigla: 'PR', nome: 'Paraná' },
  42: { sigla: 'SC', nome: 'Santa Catarina' },
  43: { sigla: 'RS', nome: 'Rio Grande do Sul' },
  50: { sigla: 'MS', nome: 'Mato Grosso do Sul' },
  51: { sigla: 'MT', nome: 'Mato Grosso' },
  52: { sigla: 'GO', nome: 'Goiás' },
  53: { sigla: 'DF', nome: 'Distrito Federal' },
};

/**
 * Names from the table and typed text must both pass through here, or "PARANA " would not equal
 * "Paraná".
 */
const toCapitals = (text: string) => removeAccents(text).trim().replace(/\s+/g, ' ').toUpperCase();

/** What is typed into a state field, as its two capital letters: "Paraná" is PR, not PA. */
export function toStateAbbreviation(text: string): string {
  const name = toCapitals(text);
  const state = Object.values(ibgeStates).find(({ nome }) => toCapitals(nome) === name);
  // " goi" equals no name and gives GO. These letters are not looked up in the table: "xy" gives
  // XY, and an empty text stays empty.
  return state?.sigla ?? text.trimStart().toUpperCase().slice(0, 2);
}
