/*
 * Pins down how company details are cleaned before a document shows them: initials, accepted
 * picture formats and registration numbers.
 */
import { expect, test } from 'vitest';
import { emptyCompanyInfo } from '../core/records';
import { buildCompanyMonogram, isImageDataUrl, listCompanyNumbers } from './reportFacts';

// "ME" is dropped as a company form, "&" because it starts with neither letter nor digit; an empty
// name falls back to "V".
test.each([
  ['Agrimensura Boa Vista Ltda', 'AB'],
  ['  Alfa Topografia EIRELI ', 'AT'],
  ['Topo ME', 'T'],
  ['Terra S.A. Norte', 'TN'],
  ['Terra Ltda.', 'TL'],
  ['Cavalcanti & Prado', 'CP'],
  ['', 'V'],
])('the monogram of "%s" is %s', (name, monogram) => {
  expect(buildCompanyMonogram(name)).toBe(monogram);
});

test('only PNG and JPEG data URLs are pictures', () => {
  // The check ignores case and takes both spellings, jpg and jpeg.
  const pictures = ['data:image/png;base64,AA', 'DATA:IMAGE/JPG;base64,AA', 'data:image/jpeg;base64,AA'];
  expect(pictures.every(isImageDataUrl)).toBe(true);
  const others = ['data:image/svg+xml,<svg/>', 'data:image/webp;base64,AA', 'https://x/y.png', '', undefined];
  expect(others.some(isImageDataUrl)).toBe(false);
});

test('a company number left blank is not announced', () => {
  // Starts from empty company details, so only these two numbers can appear.
  const numbersOf = (creaEmpresa?: string, cnpj?: string) =>
    listCompanyNumbers({ ...emptyCompanyInfo, creaEmpresa, cnpj });
  expect(numbersOf(' 9876/GO ', '12.345.678/0001-95')).toEqual(['CREA 9876/GO', 'CNPJ 12.345.678/0001-95']);
  expect(numbersOf(' ', ' ')).toEqual([]);
});
