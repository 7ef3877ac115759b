/*
 * Checks both attribute filters from two sides: names that point to a person must vanish, and
 * names that tell of the land must pass the first filter.
 */
import { expect, test } from 'vitest';
import { dropPersonalData, pickPublicAttributes } from './personalData';

test('nothing that names a person is kept', () => {
  const names = [
    ...['cpf', 'CPF_CNPJ', 'num_rg', 'nome_prop', 'Proprietario', 'posseiro', 'razao_social'],
    ...['nome_embargado', 'autuado', 'nom_infrator', 'requerente', 'beneficiario'],
  ];
  const attributes = Object.fromEntries(names.map((name) => [name, 'Ana']));
  expect(dropPersonalData(attributes)).toEqual({});
  expect(pickPublicAttributes(attributes)).toEqual({});
});

test('what tells of the land stays', () => {
  // `dat_embargo` and `qtd_area_embargada` contain "rg" and survive only because the harmless
  // words are cut out first.
  const land = {
    dat_embargo: '2021-03-05',
    qtd_area_embargada: 3,
    num_auto_infracao: '9051234',
    des_tipo_bioma: 'Cerrado',
    COD_IMOVEL: 'GO-1',
  };
  expect(dropPersonalData(land)).toEqual(land);
  expect(pickPublicAttributes(land), 'only what registries have').toEqual({ COD_IMOVEL: 'GO-1' });
});
