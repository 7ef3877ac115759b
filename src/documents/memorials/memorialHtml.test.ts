/*
 * Checks the printable memorial page by looking for exact fragments in its HTML. One shared model
 * is altered once at load, so that an empty neighbour and a known height are there for the
 * assertions to find. `render` makes the plain memorial text first and hands it on, because the
 * page takes its boundary sentences from that text.
 */
import { expect, test } from 'vitest';
import { renderMemorialText } from '../../core/memorial/memorialText';
import { buildTestModel, fullCompanyInfo, testCoordinateSystem, testPropertyInfo } from '../surveys.testkit';
import { keepCodesWhole, renderMemorialHtml } from './memorialHtml';

const model = buildTestModel(4);
// An empty neighbour shows in two ways: as [CONFRONTANTE] in the sentences and as a dash in the
// table of sides.
model.segments[1]!.confrontante = '';
model.vertices[0]!.h = 812.4;

function render(info = testPropertyInfo, company?: typeof fullCompanyInfo) {
  const text = renderMemorialText(model, info, testCoordinateSystem);
  return renderMemorialHtml(model, info, testCoordinateSystem, text, company);
}

test('the boundary is told once, with the origin of its coordinates above the signature', () => {
  const page = render();
  // With the g flag `match` lists every hit, so a length of 1 rules out a second telling; without
  // a hit it gives null, which fails too.
  expect(page.match(/Inicia-se a descrição deste perímetro/g)).toHaveLength(1);
  expect(page.match(/<h2>/g)).toHaveLength(4);
  expect(page).toContain('confrontando com [CONFRONTANTE],');
  expect(page.indexOf('obtidas por levantamento georreferenciado')).toBeGreaterThan(
    page.lastIndexOf('</table>'),
  );
});

test('the tables hold every vertex and side', () => {
  const page = render();
  expect(page).toContain('<td>812,400</td>');
  const side = model.segments[1]!;
  // The quotes of the angle are replaced by hand, once each, as the page must escape the minute
  // and second marks.
  expect(page).toContain(
    `<tr><td>P2→P3</td><td>${side.distance.toFixed(2).replace('.', ',')} m</td><td>${side.azimuthDMS.replace("'", '&#39;').replace('"', '&quot;')}</td><td>—</td></tr>`,
  );
});

test.each([
  ['12,5', '<p><strong>Área Declarada:</strong> 12,5 ha</p>'],
  ['125000 m²', '<p><strong>Área Declarada:</strong> 125.000 m²</p>'],
  ['', undefined],
])('a declared area of "%s" prints with its unit once', (areaDeclared, line) => {
  const page = render({ ...testPropertyInfo, areaDeclared });
  if (line) expect(page).toContain(line);
  else expect(page).not.toContain('Área Declarada:');
});

test('texts are escaped, and a company without a name leaves no footer', () => {
  const page = render({ ...testPropertyInfo, nomeImovel: '<script>&' }, fullCompanyInfo);
  expect(page).not.toContain('<script>');
  expect(page).toContain('<title>Memorial Descritivo - &lt;script&gt;&amp;</title>');
  expect(page).toContain('<footer>Geo &amp; Terra');
  expect(render()).not.toContain('<footer>');
});

test('a blank at the signature is left to be filled in like nothing', () => {
  const page = render({ ...testPropertyInfo, tecnico: ' ', localLaudo: ' ' });
  expect(page).toContain('<strong>[RESPONSÁVEL TÉCNICO]</strong>');
  expect(page).toContain('[LOCAL], 05 de março de 2027');
});

test('codes with hyphens stay in one line', () => {
  expect(keepCodesWhole('até o vértice DMW7-M-0102, de')).toBe(
    'até o vértice <span style="white-space:nowrap">DMW7-M-0102</span>, de',
  );
  // A long hyphenated run, a lone hyphen and an escaped apostrophe must come back untouched, as
  // none of them is a vertex code.
  const endless = 'abc-1-'.repeat(8);
  expect(keepCodesWhole(`— ${endless} - &#39;`)).toBe(`— ${endless} - &#39;`);
});
