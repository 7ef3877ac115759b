/*
 * Checks which words give a company's initials and which texts pass as pictures for a document.
 */
import { expect, test } from 'vitest';
import { buildCompanyMonogram, isImageDataUrl } from './companyIdentity';

// In "Terra S.A. Norte" the legal form is skipped, which gives TN; a name without a usable word
// gives V.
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
  const pictures = ['data:image/png;base64,AA', 'DATA:IMAGE/JPG;base64,AA', 'data:image/jpeg;base64,AA'];
  expect(pictures.every(isImageDataUrl)).toBe(true);
  const others = ['data:image/svg+xml,<svg/>', 'data:image/webp;base64,AA', 'https://x/y.png', '', undefined];
  expect(others.some(isImageDataUrl)).toBe(false);
});
