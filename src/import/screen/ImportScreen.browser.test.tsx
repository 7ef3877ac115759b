import '../../ui/tokens.css';
import { describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ParsedData } from '../../core/records';
import { pickFixture } from '../fixtures.testkit';
import type { ImportIssue, ImportResult } from '../results';
import { buildColumnOptions } from './ColumnMappingForm';
import { buildParsedData } from './ImportPreview';
import { ImportScreen } from './ImportScreen';
import { foldWarnings } from './WarningList';

const useThesePoints = page.getByRole('button', { name: 'Usar estes pontos →' });

async function openScreen() {
  const callbacks = {
    onImported: vi.fn<(parsedData: ParsedData) => void>(),
    onBack: vi.fn(),
    onSatelliteDraw: vi.fn(),
    onSendToSatellite: vi.fn(),
    onSendCadParcelsToSatellite: vi.fn(),
  };
  await render(<ImportScreen {...callbacks} />);
  return callbacks;
}

async function pick(file: File) {
  await userEvent.upload(document.querySelector('input[type=file]')!, file);
}

const textFile = (text: string, name = 'pontos.csv') => new File([text], name);

async function chooseSystem(datum: string, zone: string, hemisphere: string) {
  await page.getByLabelText('Datum').selectOptions(datum);
  await page.getByLabelText('Fuso UTM').selectOptions(zone);
  await page.getByLabelText('Hemisfério').selectOptions(hemisphere);
}

describe('a picked file arrives as a survey', () => {
  test.each([
    ['landstar7-fichas.html', 'LS7', 'SIRGAS 2000 / UTM 22S', 'Fazenda São João da Boa Esperança'],
    ['landstar7-tabela.html', 'LS7', 'SIRGAS 2000 / UTM zone 22S', 'Gleba 2 – Água Boa'],
    ['landstar8.html', 'LS7', 'SIRGAS 2000 / UTM zone 22S', 'Gleba 2 – Água Boa'],
    ['marcos-gdal.kml', 'LS7', 'WGS 84 / UTM zone 22S', ''],
    ['sigef-libreoffice.ods', 'ODS', 'SIRGAS 2000 / UTM zone 22S', 'sigef-libreoffice'],
  ])('%s', async (name, format, coordinateSystem, surveyName) => {
    const { onImported } = await openScreen();
    await pick(await pickFixture(name.endsWith('.html') ? `${name}.fixture` : name, name));
    await useThesePoints.click();
    const [survey] = onImported.mock.calls[0]!;
    expect(survey).toMatchObject({ format, info: { coordinateSystem, name: surveyName, distanceUnit: 'm' } });
    const [first, second] = survey.points;
    expect(first?.e).toBeCloseTo(421537.1234, 3);
    expect(first?.n).toBeCloseTo(8449873.5678, 3);
    expect(first?.h).toBe(412.345);
    expect(second?.name).toMatch(/M-(00)?02$/);
  });

  test('degrees in a file that is named for a shifted datum are doubted, and never called by it', async () => {
    const { onImported } = await openScreen();
    const rows = ['Nome;Latitude;Longitude', 'P1;-14,01;-51,72', 'P2;-14,01;-51,71', 'P3;-14,02;-51,71'];
    await pick(textFile(rows.join('\n'), 'Pontos_SAD69.csv'));
    await expect.element(page.getByRole('heading', { name: 'Graus em SAD 69?' })).toBeVisible();
    await useThesePoints.click();
    expect(onImported.mock.calls[0]![0].info.coordinateSystem).toBe('SIRGAS 2000 / UTM zone 22S');
  });

  test('a spreadsheet brings its owner and neighbours', async () => {
    const { onImported } = await openScreen();
    await pick(await pickFixture('sigef-libreoffice.ods'));
    await expect.element(page.getByRole('cell', { name: 'João Batista de Araújo' })).toBeInTheDocument();
    await useThesePoints.click();
    const [survey] = onImported.mock.calls[0]!;
    expect(survey.prefilledInfo?.proprietario).toBe('Maria Aparecida do Nascimento & Filhos');
    expect(survey.boundaries?.map((side) => side.confrontante)).toEqual([
      'João Batista de Araújo',
      'Fazenda Água Limpa',
      'Ribeirão das Antas',
      'Estrada municipal AB-120',
    ]);
    expect(survey.preserveVertexNames).toBe(true);
  });

  test('a SIGEF memorial, with the way back open while it is read', async () => {
    const { onImported, onBack } = await openScreen();
    await pick(await pickFixture('memorial-chromium.pdf'));
    await page.getByRole('button', { name: 'Voltar' }).click();
    expect(onBack).toHaveBeenCalledOnce();
    await useThesePoints.click();
    const [survey] = onImported.mock.calls[0]!;
    expect(survey).toMatchObject({ format: 'SIGEF_PDF', preserveVertexNames: true });
    expect(survey.points).toHaveLength(40);
    expect(survey.prefilledInfo?.proprietario).toBe('João Antônio da Conceição');
  });

  test('a flat table waits for datum, zone and hemisphere', async () => {
    const { onImported, onSendToSatellite } = await openScreen();
    await pick(await pickFixture('pontos-libreoffice.ods'));
    await expect.element(useThesePoints).toBeDisabled();
    await chooseSystem('SAD 69', '23', '');
    await expect.element(useThesePoints).toBeDisabled();
    await page.getByLabelText('Hemisfério').selectOptions('Sul');
    await page.getByRole('button', { name: 'Conferir no satélite' }).click();
    await useThesePoints.click();
    const [survey] = onImported.mock.calls[0]!;
    expect(survey.info.coordinateSystem).toBe('SAD 69 / UTM zone 23S');
    const choice = { datum: 'SAD 69', zone: '23', hemisphere: 'S' };
    expect(onSendToSatellite).toHaveBeenCalledWith(survey, { result: expect.anything(), choice });
  });

  test('a zone that nobody named is a guess until it is confirmed, and is offered for the next list', async () => {
    localStorage.clear();
    const { onImported } = await openScreen();
    const infoOf = (call: number) => onImported.mock.calls[call]![0].info;
    await pick(await pickFixture('planilha-brasil.csv'));
    await expect.element(page.getByLabelText('Fuso UTM')).toHaveValue('22');
    await useThesePoints.click();
    expect(infoOf(0)).toMatchObject({
      coordinateSystem: 'SIRGAS 2000 / UTM zone 22S',
      isZoneGuessed: true,
    });
    await page.getByRole('button', { name: 'Confirmar fuso 22S' }).click();
    await useThesePoints.click();
    expect(infoOf(1).isZoneGuessed).toBeUndefined();
    await page.getByLabelText('Fuso UTM').selectOptions('23');
    await useThesePoints.click();
    expect(infoOf(2)).not.toHaveProperty('isZoneGuessed');
    expect(infoOf(2).coordinateSystem).toBe('SIRGAS 2000 / UTM zone 23S');

    await page.getByRole('button', { name: 'Escolher outro arquivo' }).click();
    await pick(await pickFixture('planilha-brasil.csv'));
    await page.getByRole('button', { name: 'Confirmar fuso 23S' }).click();
  });

  test('degrees of a list are in SIRGAS 2000 or WGS 84, as the user says', async () => {
    const { onImported } = await openScreen();
    await pick(textFile('Ponto;Latitude;Longitude\nA;-14,0531;-52,0999\nB;-14,0520;-52,0956\n'));
    await useThesePoints.click();
    await page.getByLabelText('Datum').selectOptions('WGS 84');
    await useThesePoints.click();
    expect(onImported.mock.calls.map(([{ info }]) => info.coordinateSystem)).toEqual([
      'SIRGAS 2000 / UTM zone 22S',
      'WGS 84 / UTM zone 22S',
    ]);
  });
});

test("a total station's own grid gets no system, and the axes that the user recognises", async () => {
  const { onImported } = await openScreen();
  await pick(textFile('E1;1000,5;5000,25;100,5\nP1;1010,123;5020,456;100,5\nP2;1140,1;5010,2;101,5\n'));
  await expect.element(page.getByText('Coordenadas locais')).toBeVisible();
  await expect.element(page.getByLabelText('Fuso UTM')).not.toBeInTheDocument();
  await expect.element(useThesePoints).toBeDisabled();
  await page.getByRole('button', { name: 'N, depois E' }).click();
  await useThesePoints.click();
  await page.getByRole('button', { name: 'E, depois N' }).click();
  await useThesePoints.click();
  const surveys = onImported.mock.calls.map(([survey]) => survey);
  expect(surveys.map(({ info, points }) => [info.coordinateSystem, points[1]?.e, points[1]?.n])).toEqual([
    ['', 5020.456, 1010.123],
    ['', 1010.123, 5020.456],
  ]);
});

test('the zone is suggested for the axes that the user recognises', async () => {
  localStorage.clear();
  const { onImported } = await openScreen();
  await pick(textFile('P1;20000,12;512000,3;12,5\nP2;20100,12;512050,3;12,5\nP3;20050,5;512300,3;12,5\n'));
  await page.getByRole('button', { name: 'N, depois E' }).click();
  await expect.element(page.getByText('Coordenadas locais')).not.toBeInTheDocument();
  await useThesePoints.click();
  expect(onImported.mock.calls[0]![0].info.coordinateSystem).toBe('SIRGAS 2000 / UTM zone 22N');
});

test('a last point that is the first one again is left out if the user agrees', async () => {
  const { onImported } = await openScreen();
  const corners = ['A;500000;7456120', 'B;500100;7456120', 'C;500100;7456220', 'Fecho;500000,012;7456120'];
  await pick(textFile(`Ponto;E;N\n${corners.join('\n')}\n`));
  await useThesePoints.click();
  await page.getByRole('button', { name: 'Deixar Fecho de fora' }).click();
  await useThesePoints.click();
  await page.getByRole('button', { name: 'Manter Fecho' }).click();
  await useThesePoints.click();
  expect(onImported.mock.calls.map(([{ points }]) => points.length)).toEqual([4, 3, 4]);
});

test('the preview has the precision of each axis', async () => {
  await openScreen();
  const header = 'Nome;Norte;Este;Altura;Descricao;SigmaN;SigmaE;SigmaH';
  const row = (name: string, n: number, e: number) => `${name};${n};${e};412,5;marco;0,011;0,012;0,023`;
  await pick(textFile([header, row('P1', 8449873, 421537), row('P2', 8449973, 421637)].join('\n')));
  for (const precision of ['0,0110', '0,0120', '0,0230']) {
    await expect.element(page.getByRole('cell', { name: precision }).first()).toBeVisible();
  }
});

test('columns that have no known name are asked for', async () => {
  const { onImported } = await openScreen();
  await pick(textFile('P1;12;500;745;estaca\nP2;12;501;746;estaca\n'));
  const apply = page.getByRole('button', { name: 'Importar com este mapeamento →' });
  await expect.element(apply).toBeDisabled();
  await page.getByLabelText('Nome do ponto').selectOptions('Coluna 1');
  await page.getByLabelText('N / Norte').selectOptions('Coluna 3');
  await page.getByLabelText('E / Este').selectOptions('Coluna 3');
  await expect.element(apply).toBeDisabled();
  await page.getByLabelText('N / Norte').selectOptions('Coluna 4');
  await apply.click();
  await useThesePoints.click();
  expect(onImported.mock.lastCall?.[0].points.map((point) => point.name)).toEqual(['P1', 'P2']);
});

test('where only the heights are open, one tap takes the proposed ones', async () => {
  const { onImported } = await openScreen();
  await pick(textFile('P1;512345,6;7456123,4;812,3;820,1\nP2;512445,6;7456123,4;813,3;821,1\n'));
  await expect.element(page.getByText('altitude dos pontos está mesmo em "Coluna 4"')).toBeVisible();
  await page.getByRole('button', { name: 'Importar com este mapeamento →' }).click();
  await useThesePoints.click();
  expect(onImported.mock.lastCall?.[0].points.map(({ h }) => h)).toEqual([812.3, 813.3]);
});

test('columns that are known are chosen already where others are asked for', async () => {
  const { onImported } = await openScreen();
  await pick(textFile('Ponto,Alfa,Beta,Cota\nA1,310000.2,480000.1,90\nA2,310050.2,480100.1,91\n'));
  await page.getByLabelText('E / Este').selectOptions('Beta (col 3)');
  await page.getByLabelText('N / Norte').selectOptions('Alfa (col 2)');
  await page.getByRole('button', { name: 'Importar com este mapeamento →' }).click();
  await useThesePoints.click();
  expect(onImported.mock.lastCall?.[0].points[0]).toMatchObject({ name: 'A1', e: 480000.1, h: 90 });
});

test('a subdivision is chosen from a list or shown on the map', async () => {
  const { onImported, onSendCadParcelsToSatellite } = await openScreen();
  await pick(await pickFixture('lots-gdal.dxf', 'Quadra 5.DXF'));
  const onSatellite = page.getByRole('button', { name: 'Ver todos os lotes no satélite' });
  await expect.element(onSatellite).toBeDisabled();
  await chooseSystem('SIRGAS 2000', '22', 'Sul');
  await onSatellite.click();
  const [lots, coordinateSystem, fileName] = onSendCadParcelsToSatellite.mock.calls[0]!;
  expect(lots.length).toBeGreaterThan(1);
  expect([coordinateSystem, fileName]).toEqual(['SIRGAS 2000 / UTM zone 22S', 'Quadra 5.DXF']);
  await page.getByText(lots[1].name, { exact: true }).click();
  await chooseSystem('SIRGAS 2000', '22', 'Sul');
  await useThesePoints.click();
  expect(onImported.mock.lastCall?.[0].points).toHaveLength(lots[1].pointCount);
});

test.each([
  [textFile(' \n\n'), /^O arquivo chegou vazio ao aplicativo/],
  [textFile('', 'planta.DWG'), /^O arquivo chegou vazio ao aplicativo/],
  [textFile('P1;1;2', 'a.ods'), 'O arquivo não é um contêiner ODS válido.'],
  [textFile('Nome;E;N\n;;\n'), 'Nenhum ponto foi encontrado. Verifique se o formato está correto.'],
])('says in the picker why a file gave nothing', async (file, message) => {
  await openScreen();
  await pick(file);
  await expect.element(page.getByRole('alert')).toHaveTextContent(message);
  await expect.element(page.getByRole('button', { name: 'Selecionar arquivo' })).toBeEnabled();
});

test('another file can be picked from the preview', async () => {
  await openScreen();
  await pick(textFile('P1;500000;7456123;1\n'));
  const openDialog = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(() => {});
  await page.getByRole('button', { name: 'Escolher outro arquivo' }).click();
  await expect.element(page.getByRole('button', { name: 'Selecionar arquivo' })).toBeVisible();
  await expect.poll(() => openDialog.mock.calls.length).toBe(1);
  openDialog.mockRestore();
});

test('the notice that a file is read is on screen while a text holds the thread', async () => {
  await openScreen();
  const seen = vi.fn();
  const file = textFile('P1;500000;7456123;1\n');
  const readBytes = file.arrayBuffer.bind(file);
  file.arrayBuffer = () => {
    seen(document.querySelector('[role=progressbar]')?.getAttribute('aria-label'));
    return readBytes();
  };
  const transfer = new DataTransfer();
  transfer.items.add(file);
  const input = document.querySelector<HTMLInputElement>('input[type=file]')!;
  Object.defineProperty(input, 'files', { value: [file] });
  input.dispatchEvent(new Event('change', { bubbles: true }));
  await expect.element(useThesePoints).toBeVisible();
  expect(seen).toHaveBeenCalledWith('Processando arquivo…');
});

test('a result without information makes a survey without a name', () => {
  const result: ImportResult = { points: [], skipped: [], warnings: [], errors: [], detectedFormat: 'dxf' };
  expect(buildParsedData(result)).toMatchObject({
    info: { name: '', coordinateSystem: '', distanceUnit: 'm' },
    format: 'LS7',
  });
  const withSystem = { ...result, coordSystem: '', info: { coordinateSystem: 'do relatório' } };
  expect(buildParsedData(withSystem).info.coordinateSystem).toBe('');
  expect(buildParsedData(withSystem, 'escolhido').info.coordinateSystem).toBe('escolhido');
});

test('columns are offered by their header, else by their number', () => {
  expect(buildColumnOptions({ rawHeaders: [' A ', ''], rawRows: [] }).map(({ label }) => label)).toEqual([
    '— Ignorar —',
    'A (col 1)',
    'Coluna 2',
  ]);
  expect(buildColumnOptions({ rawRows: [['1', '2', '3']] })).toHaveLength(4);
  expect(buildColumnOptions({ rawHeaders: ['Título'], rawRows: [['1', '2', '3']] })).toHaveLength(4);
});

test('many warnings of one kind are folded without hiding the others', () => {
  const warnings: ImportIssue[] = Array.from({ length: 100 }, (_, i) => ({
    code: 'MISSING_ALTITUDE',
    message: `${i}`,
  }));
  warnings.push({ code: 'COORD_OUTSIDE_BRAZIL', message: 'fora' });
  expect(foldWarnings(warnings, 2)).toEqual([
    { message: '0', folded: 0 },
    { message: '1', folded: 98 },
    { message: 'fora', folded: 0 },
  ]);
  expect(foldWarnings(warnings.slice(0, 20), 2)).toHaveLength(20);
});
