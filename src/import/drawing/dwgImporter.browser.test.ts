/*
 * Runs a stored DWG file through getDwgDrawing, with the real worker and decoder, and pins the
 * drawing that comes out; the same file cut short shows how a failure in the worker is reported.
 */
import { expect, test } from 'vitest';
import { readFixture } from '../fixtures.testkit';
import { getDwgDrawing, parseDwgDrawing } from './dwgImporter';

test('reads an AutoCAD 2000 drawing', async () => {
  const drawing = await getDwgDrawing(await readFixture('perimeter-r2000.dwg'));
  // toEqual treats an undefined key as absent, so the middle vertex of the second polyline simply
  // has no height. The bodies span 0.75 of the text height per character: 17 characters at height
  // 2 reach 25.5, from 612302.5 to 612328. They run at half height, 1 above the place of the first
  // text and 1 below that of the second.
  expect(drawing).toEqual({
    incomplete: false,
    arcs: [],
    splines: [],
    headerUnit: 0,
    polylines: [
      {
        closed: true,
        vertices: [
          { x: 612300.123, y: 7512400.456, z: 800.25 },
          { x: 612812.5, y: 7512390.25, z: 800.25 },
          { x: 612799.875, y: 7512871.125, z: 800.25 },
          { x: 612540.5, y: 7512950.75, z: 800.25 },
          { x: 612310.75, y: 7512902.625, z: 800.25 },
        ],
      },
      {
        closed: false,
        vertices: [
          { x: 612400, y: 7512500, z: 810.5 },
          { x: 612420, y: 7512510 },
          { x: 612440, y: 7512505, z: 811.25 },
        ],
      },
      {
        closed: true,
        vertices: [
          { x: 612500, y: 7512600, z: 809.75 },
          { x: 612520, y: 7512600, z: 809.75 },
          { x: 612510, y: 7512620, z: 809.75 },
        ],
      },
      {
        closed: false,
        vertices: [
          { x: 612300.25, y: 7512400.5, z: 812.35 },
          { x: 612340.25, y: 7512401.5, z: 813.5 },
        ],
      },
    ],
    points: [{ x: 612310.5, y: 7512410.75, z: 815.25 }],
    texts: [
      {
        x: 612302.5,
        y: 7512402.5,
        content: 'Estrada Municipal',
        height: 2,
        body: [
          { x: 612302.5, y: 7512403.5 },
          { x: 612328, y: 7512403.5 },
        ],
      },
      {
        x: 612550,
        y: 7512650,
        content: 'Fazenda São João',
        height: 2,
        body: [
          { x: 612550, y: 7512649 },
          { x: 612574, y: 7512649 },
        ],
      },
      { x: 612301.123, y: 7512401.456, content: 'M-01' },
      { x: 612813.5, y: 7512391.25, content: 'M-02' },
      { x: 612800.875, y: 7512872.125, content: 'M-03' },
      { x: 612541.5, y: 7512951.75, content: 'M-04' },
      { x: 612311.75, y: 7512903.625, content: 'M-05' },
    ],
    inserts: [
      { x: 612300.123, y: 7512400.456, z: 812.35, name: 'M-01', hasWrittenHeight: true },
      { x: 612812.5, y: 7512390.25, z: 815.5, name: 'M-02', hasWrittenHeight: true },
      { x: 612799.875, y: 7512871.125, z: 830.25, name: 'M-03', hasWrittenHeight: true },
      { x: 612540.5, y: 7512950.75, z: 828, name: 'M-04', hasWrittenHeight: true },
      { x: 612310.75, y: 7512902.625, z: 821.1, name: 'M-05', hasWrittenHeight: true },
    ],
  });
  // The five inserts become the points, numbered from 0 and with their own heights; the unnamed
  // point at 815.25 is not among them.
  expect(parseDwgDrawing(drawing).points.map(({ id, name, h }) => [id, name, h])).toEqual([
    ['dwg_0', 'M-01', 812.35],
    ['dwg_1', 'M-02', 815.5],
    ['dwg_2', 'M-03', 830.25],
    ['dwg_3', 'M-04', 828],
    ['dwg_4', 'M-05', 821.1],
  ]);
});

test('says that a damaged file cannot be read', async () => {
  // The first 900 bytes still begin with "AC", so the check in getDwgDrawing lets them pass and
  // the refusal has to come from the worker.
  const bytes = (await readFixture('perimeter-r2000.dwg')).slice(0, 900);
  // getDwgDrawing puts the words up to the colon before the worker's own message, and sets the
  // code.
  await expect(getDwgDrawing(bytes)).rejects.toMatchObject({
    code: 'CORRUPT_FILE',
    message:
      'Não foi possível ler o arquivo DWG: O LibreDWG não conseguiu decodificar o arquivo (versão não suportada ou arquivo danificado).',
  });
});
