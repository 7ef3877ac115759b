/*
 * Hands survey files of several formats to the file picker and checks what reaches the points
 * list. The table of files drives one test, which runs a step for each with the network cut.
 * Names, coordinates and counts are compared as the screen writes them. The second test checks
 * that a look at the map and the way back lose neither the points nor the chosen zone.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from '@playwright/test';
import { cutNetwork, openProgram, signUp, tap } from './road';

interface SurveyFile {
  fixture: string;
  /**
   * The name under which the picker hands the file over, where the fixture's own name would not
   * do. Without it the fixture's name is used.
   */
  pickedAs?: string;
  points: number;
  /** The file names no UTM zone, so the user does. */
  asksForZone?: boolean;
  /**
   * Coordinates as text in Brazilian notation, with points for thousands and a comma before the
   * millimetres.
   */
  first: { name: string; e: string; n: string };
}

/**
 * Four formats share this corner and must agree to the millimetre, even the KML file, whose
 * coordinates are in degrees.
 */
const corner = { e: '421.537,123', n: '8.449.873,568' };
const drawnCorner = { name: 'M-01', e: '612.300,123', n: '7.512.400,456' };
const files: SurveyFile[] = [
  {
    fixture: 'landstar7-fichas.html.fixture',
    pickedAs: 'coletora.html',
    points: 3,
    first: { name: 'M-01', ...corner },
  },
  { fixture: 'planilha-brasil.csv', points: 4, first: { name: 'ABCD-M-0001', ...corner } },
  { fixture: 'marcos-gdal.kml', points: 4, first: { name: 'M-01', ...corner } },
  { fixture: 'sigef-libreoffice.ods', points: 4, first: { name: 'ABCD-M-0001', ...corner } },
  { fixture: 'perimeter-gdal.dxf', points: 4, asksForZone: true, first: drawnCorner },
  { fixture: 'perimeter-r2000.dwg', points: 5, asksForZone: true, first: drawnCorner },
  {
    fixture: 'memorial-chromium.pdf',
    points: 40,
    first: { name: 'A4F-P-1201', e: '507.419,371', n: '8.033.754,463' },
  },
];

test('each kind of survey file arrives on the points list, without a network', { tag: '@oldest' }, async ({
  page,
}) => {
  // Triples the time limit, since a single test goes through all the files.
  test.slow();
  await openProgram(page);
  await signUp(page);
  // Cut only after signing up. From here on each reload has to work with what the device keeps.
  await cutNetwork(page);
  // Each round starts with a reload, so what the page held of the last file is gone.
  for (const { fixture, pickedAs = fixture, points, asksForZone, first } of files) {
    await test.step(fixture, async () => {
      await page.reload();
      await tap(page, 'Importar Arquivo');
      await page.locator('input[type=file]').setInputFiles({
        name: pickedAs,
        mimeType: '',
        buffer: readFileSync(new URL(`../src/import/fixtures/${fixture}`, import.meta.url)),
      });
      await expect(page.getByText('Arquivo processado com sucesso')).toBeVisible();
      // Drawings carry bare coordinates, so datum, zone and hemisphere are chosen before the
      // points can be used. The hemisphere is picked by its position in the list, so a new order
      // of the options would change the choice.
      if (asksForZone) {
        await page.getByLabel('Datum').selectOption('SIRGAS 2000');
        await page.getByLabel('Fuso UTM').selectOption('22');
        await page.getByLabel('Hemisfério').selectOption({ index: 1 });
      }
      await tap(page, 'Usar estes pontos');
      await expect(page.getByText('Pontos Encontrados')).toBeVisible();
      await expect(page.getByRole('button', { name: `Renomear ${first.name}`, exact: true })).toBeVisible();
      await expect(page.getByText(first.e).first()).toBeVisible();
      await expect(page.getByText(first.n).first()).toBeVisible();
      // The hint on renaming states the number of points, which makes it a check that none was
      // lost or added.
      await expect(page.getByText(`Renomeia os ${points} pontos em sequência`)).toBeVisible();
    });
  }
});

test('whoever looks at the points on the map comes back to them, with the zone that was chosen', async ({
  page,
}) => {
  await openProgram(page);
  await signUp(page);
  await tap(page, 'Importar Arquivo');
  const fixture = new URL('../src/import/fixtures/planilha-brasil.csv', import.meta.url);
  const file = { name: 'pontos.csv', mimeType: 'text/csv', buffer: readFileSync(fixture) };
  await page.locator('input[type=file]').setInputFiles(file);
  await page.getByLabel('Fuso UTM').selectOption('23');
  await tap(page, 'Conferir no satélite');
  await expect(page.getByText('1 imóvel importado')).toBeVisible();
  await page.goBack();
  // The page was left for the map, so the choice must have been kept and not just the file read
  // again.
  await expect(page.getByLabel('Fuso UTM')).toHaveValue('23');
  await expect(page.getByRole('cell', { name: 'ABCD-M-0001' })).toBeVisible();

  // Whoever begins anew finds the picker.
  await tap(page, 'Voltar');
  await tap(page, 'Importar arquivo da coletora');
  await expect(page.getByText('Toque para selecionar arquivo')).toBeVisible();
});
