/*
 * Writes small drawings as DXF and looks for what older CAD programs depend on: single-byte text,
 * valid and unique layer names, indexed colours and fixed decimals. One helper makes the drawings,
 * and the smaller functions are called directly.
 */
import { expect, it } from 'vitest';
import type { CadEditorDrawing } from './drawing';
import { encodeDxf, formatDxfNumber, nearestAciColor, sanitizeDxfLayerName, writeDxf } from './dxfWriter';

/** A text on the last of these layers. */
function drawingOn(...layerNames: string[]): CadEditorDrawing {
  const look = { color: '#ef4444', visible: true, locked: false };
  const vertices = [{ id: 'v', lat: -9, lon: -50 }];
  return {
    coordSystem: 'SIRGAS 2000 / UTM',
    layers: layerNames.map((name, i) => ({ id: `l${i + 1}`, name, ...look })),
    entities: [{ id: 'e', type: 'text', layerId: `l${layerNames.length}`, vertices, text: 'Talhão – ≥' }],
  };
}

it('writes accents in the encoding of Release 12', () => {
  const bytes = encodeDxf(writeDxf(drawingOn('Textos')).dxf);
  // The dash is byte 0x96 in Windows-1252, while "≥" has no byte there and is written as an
  // escape.
  expect(Buffer.from(bytes).includes(Buffer.from('Talh\xe3o \x96 \\U+2265', 'latin1'))).toBe(true);
});

it.each([
  ['Cerca/Lote: A', 'Cerca_Lote__A'],
  ['A   B', 'A_B'],
  ['', '0'],
  ['x'.repeat(300), 'x'.repeat(255)],
])('names the layer %s', (name, expected) => {
  expect(sanitizeDxfLayerName(name)).toBe(expected);
});

it('has one layer of each name, whatever its case', () => {
  const lines = writeDxf(drawingOn('Vias', 'Divisas', 'VIAS')).dxf.split('\r\n');
  // Only an entry has group 2 right after "LAYER"; the table's own name is followed by 70.
  const layers = lines.flatMap((line, i) => (line === 'LAYER' && lines[i + 1] === '2' ? [lines[i + 2]] : []));
  expect(layers).toEqual(['Vias', 'Divisas']);
});

it('maps colours to the nearest of the index', () => {
  const colors = ['#ef4444', '#22c55e', '#3b82f6', '#a855f7', '#eab308', '#e2e8f0', '#10b981', '#000000'];
  // The red #ef4444 gives 30, not 1: its squared distance is 8480 to the orange and 9504 to pure
  // red.
  expect(colors.map(nearestAciColor)).toEqual([30, 3, 150, 6, 30, 7, 8, 40]);
  expect([formatDxfNumber(123.4), formatDxfNumber(-0.0001)]).toEqual(['123.400', '0.000']);
});
