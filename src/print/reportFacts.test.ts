import { expect, test } from 'vitest';
import { emptyCompanyInfo } from '../core/records';
import { listCompanyNumbers } from './reportFacts';

test('a company number left blank is not announced', () => {
  const numbersOf = (creaEmpresa?: string, cnpj?: string) =>
    listCompanyNumbers({ ...emptyCompanyInfo, creaEmpresa, cnpj });
  expect(numbersOf(' 9876/GO ', '12.345.678/0001-95')).toEqual(['CREA 9876/GO', 'CNPJ 12.345.678/0001-95']);
  expect(numbersOf(' ', ' ')).toEqual([]);
});
