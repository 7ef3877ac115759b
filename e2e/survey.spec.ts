/*
 * Takes a collector's report of 60 points through the program without a network and checks the ZIP
 * of documents that comes out. The same points feed the uploaded report, the area reckoned here
 * and the coordinates looked for in the memorial, so the documents are held against figures worked
 * out apart from the program. The account is made before the network goes, because signing up is
 * done online.
 */
import { readFile } from 'node:fs/promises';
import { expect, test } from '@playwright/test';
import { strFromU8, unzipSync } from 'fflate';
import { collectorReport, farmRing } from './collectorReport';
import { cutNetwork, openProgram, signUp, tap } from './road';

/**
 * The count returns in the label "Ordenar 60 Vértices", so the two must change together.
 */
const points = farmRing(60);

/** Area by the trapezoid rule, apart from the program's own reckoning. */
function areaM2(): number {
  // From the southernmost point, so that no digits are lost to the distance from the equator.
  const south = Math.min(...points.map(({ n }) => n));
  const sum = points.reduce((total, { e, n }, index) => {
    const next = points[(index + 1) % points.length]!;
    // The modulo joins the last point to the first. A square with corners (0,0), (10,0), (10,10),
    // (0,10) gives 0 + 0 + 200 + 0, and half of that is 100. The sign depends on the direction of
    // the ring, hence the absolute value.
    return total + (e - next.e) * (n - south + next.n - south);
  }, 0);
  return Math.abs(sum) / 2;
}

/**
 * Fixes the number of decimals as the documents print them: 12345.6 with two digits becomes
 * 12.345,60.
 */
const ptBr = (value: number, digits: number) =>
  value.toLocaleString('pt-BR', { minimumFractionDigits: digits, maximumFractionDigits: digits });

test('without a network, a collector file becomes the complete set of documents', { tag: '@oldest' }, async ({
  page,
}) => {
  await openProgram(page);
  await signUp(page);
  await cutNetwork(page);
  // Starts the program again with the network gone, so the page has to come from what the service
  // worker stored.
  await page.reload();

  await tap(page, 'Importar Arquivo');
  await page.locator('input[type=file]').setInputFiles({
    name: 'levantamento.html',
    mimeType: 'text/html',
    buffer: Buffer.from(collectorReport(points)),
  });
  await tap(page, 'Usar estes pontos');
  await expect(page.getByText('Pontos Encontrados')).toBeVisible();
  await tap(page, 'Selecionar Pontos do Perímetro');
  await tap(page, 'Todos', true);
  await tap(page, 'Ordenar 60 Vértices');
  await page.locator('footer').getByRole('button').last().click();

  // With the blanks that a phone's keyboard leaves after a word.
  await page.getByLabel('Nome do Imóvel').fill('Fazenda Água Boa ');
  await page.getByLabel('Matrícula').fill('12.345');
  // The label matches every field with "Nome" in it, so the second one is picked by position. The
  // markup in the value is there for the KML check at the end.
  await page.getByLabel('Nome', { exact: false }).nth(1).fill('Maria <b>Aparecida</b> & Filhos');
  await page.getByLabel('CPF / CNPJ').fill('123.456.789-09');
  await page.getByLabel('Município').fill('Água Boa ');
  await page.getByLabel('UF').fill('MT');
  await page.getByLabel('Comarca').fill('Água Boa');
  await page.getByLabel('Nome do Técnico').fill('João Prado');
  await page.getByLabel('CREA / CFT').fill('MT-1234');
  await page.getByLabel('ART / TRT').fill('998877');
  await page.locator('footer').getByRole('button').last().click();

  await page.getByRole('combobox').first().fill('Estrada municipal AB-10');
  await page.locator('footer').getByRole('button').last().click();

  await expect(page.getByText(`${ptBr(areaM2() / 10_000, 4)} ha`).first()).toBeVisible();
  await tap(page, 'Exportar Documentos');
  await tap(page, /Continuar para exportação/);

  // The wait begins before the tap, or a quick download could pass unnoticed.
  const download = page.waitForEvent('download');
  await tap(page, /Baixar Pacote Completo ZIP/);
  const archive = await download;
  expect(archive.suggestedFilename()).toBe('FAZENDA_ÁGUA_BOA_COMPLETO.zip');
  const files = unzipSync(new Uint8Array(await readFile(await archive.path())));
  const findFile = (ending: string) => {
    const [, content] = Object.entries(files).find(([name]) => name.endsWith(ending)) ?? [];
    if (!content) throw new Error(`The package has no file ${ending}`);
    return content;
  };
  for (const ending of [
    '_PLANTA.pdf',
    '_MEMORIAL.pdf',
    '_MEMORIAL.txt',
    '_PERIMETRO.csv',
    '_PONTOS.csv',
    '.kml',
  ]) {
    expect(findFile(ending).length, ending).toBeGreaterThan(500);
  }

  const memorial = strFromU8(findFile('_MEMORIAL.txt'));
  for (const { e, n } of points) expect(memorial).toContain(`E ${ptBr(e, 3)} m e N ${ptBr(n, 3)} m`);
  // The blank typed after the town's name must be gone here, or "Água Boa /MT" would stand in the
  // text.
  expect(memorial).toContain('MUNICÍPIO/UF: Água Boa/MT');
  expect(memorial).toContain('denominado "Fazenda Água Boa".');
  expect(memorial).toContain('confrontando com Estrada municipal AB-10');
  expect(memorial).toContain(`${ptBr(areaM2() / 10_000, 4)} ha (${ptBr(areaM2(), 2)} m²)`);
  const kml = strFromU8(findFile('.kml'));
  // A raw tag from the owner's name would break the XML.
  expect(kml).not.toContain('<b>Aparecida');
});
