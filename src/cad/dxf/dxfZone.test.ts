/*
 * Builds small DXF texts from group strings and checks which UTM zone findDxfZone gets from them.
 * Every case carries the same frozen layer, so a title on it must lose to a later one on a layer
 * that shows.
 */
import { expect, test } from 'vitest';
import { findDxfZone } from './dxfZone';

/**
 * Only the first space of a group becomes a line break, so "1 UTM, MC 57" gives code 1 and a value
 * that keeps its spaces.
 */
const write = (...groups: string[]) => groups.map((group) => group.replace(' ', '\r\n')).join('\r\n');
const frozenLayer = ['0 SECTION', '2 TABLES', '0 LAYER', '2 Antigo', '70 1', '0 ENDSEC'];
const point = (northing: number) => ['0 POINT', '8 A', '10 633000', `20 ${northing}`];
const title = (text: string, layer = 'A') => ['0 TEXT', `8 ${layer}`, '10 0', '20 0', `1 ${text}`];

test.each([
  ['in one text', title('SIRGAS 2000 - UTM 23S'), '23S'],
  ['in a text of its own', [...title('DATUM: SIRGAS 2000'), ...title('FUSO 24')], '24S'],
  ['by its meridian', [...point(210_268), ...title('UTM, MC 57')], '21N'],
  ['on a sheet of paper', ['0 MTEXT', '8 A', '67 1', '1 {\\fArial;FUSO} 25S'], '25S'],
  ['in a title block', ['0 INSERT', '8 A', '66 1', '0 ATTRIB', '8 A', '1 23S', '2 FUSO', '0 SEQEND'], '23S'],
  ['behind an old one on a frozen layer', [...title('FUSO 21S', 'ANTIGO'), ...title('FUSO 22S')], '22S'],
  ['nowhere', [...title('LOTE 23S'), ...title('DATUM SIRGAS 2000')], undefined],
])("the drawing's texts name its zone %s", (_, drawn, zone) => {
  const text = write(...frozenLayer, '0 SECTION', '2 ENTITIES', ...drawn, '0 ENDSEC', '0 EOF');
  expect(findDxfZone(text)).toBe(zone);
});
