import { expect, test } from 'vitest';
import { chooseFirstMode } from './opening';

const corner = { lat: -15, lon: -48 };
const feature = {} as never;

test.each([
  ['drawing', {}, [], 'draw'],
  ['drawing, with an unfinished area', {}, [corner], 'draw'],
  ['a parcel, over the layer of the CAR', { initialLayer: 'car' }, [], 'select-public'],
  ['a municipality', { initialLayer: 'ibge' }, [], 'select-public'],
  ['one sent area', { initialFeatures: [feature] }, [], 'select-public'],
  ['drawing, with the open project’s own outline beneath', { initialFeatures: [feature] }, [corner], 'draw'],
  ['one of several areas', { initialFeatures: [feature, feature] }, [corner], 'select-public'],
  ['a target', { initialTool: 'navigate', initialLayer: 'car' }, [], 'navigate'],
] as const)('the first tap is meant for %s', (_, props, drawn, mode) => {
  expect(chooseFirstMode(props, drawn)).toBe(mode);
});
