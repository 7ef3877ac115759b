/*
 * Checks for each form of the memorial that the identifying facts are listed, none of them twice,
 * and how a blank INCRA code is shown.
 */
import { expect, test } from 'vitest';
import { testCoordinateSystem, testPropertyInfo } from '../surveys.testkit';
import { listMemorialFacts } from './memorialContent';

const forms = ['themed', 'preview', 'page', 'plain'] as const;

test.each(forms)('the %s form leaves out nothing that identifies the property', (form) => {
  const info = { ...testPropertyInfo, codigoIncra: '950.041.123.456-7' };
  // Labels differ between the forms, so the values alone are compared.
  const values = listMemorialFacts(info, testCoordinateSystem, form).map(([, value]) => value);
  const { nomeImovel, proprietario, cpfCnpj, matricula, municipio, uf, comarca, codigoIncra, tipoServico } =
    info;
  const expected = [nomeImovel, proprietario, cpfCnpj, matricula, `${municipio}/${uf}`, comarca, codigoIncra];
  expect(values).toEqual(expect.arrayContaining([...expected, tipoServico]));
  // Several rows carry the same fact under different names; this fails if one form picks two of
  // them.
  expect(new Set(values).size).toBe(values.length);
});

test('a missing INCRA code is a dash in the forms with a field for it, and no line in the others', () => {
  const codes = forms.map((form) =>
    Object.fromEntries(listMemorialFacts({ ...testPropertyInfo, codigoIncra: ' ' }, '', form)),
  );
  // In the order of `forms`: themed, preview, page, plain.
  expect(codes.map((facts) => facts['Código INCRA'])).toEqual(['—', '—', undefined, undefined]);
});
