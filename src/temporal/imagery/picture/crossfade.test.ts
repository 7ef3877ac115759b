/*
 * Follows a crossfade between two picture slots as plain state changes, without a map or a timer.
 * The tests begin with picture a painted in front, ask for others and then report paints, fades
 * and drops by hand. No step alters the state it is given, so one state such as `asked` can be
 * continued in several ways. Slots are compared as short strings like 'target b', while `toBe`
 * checks that a report without effect returns the very same object.
 */
import { expect, test } from 'vitest';
import type { TileSource } from '../../../platform/tiles/satelliteSource';
import {
  type BackSlot,
  beginCrossfade,
  type CrossfadeLayerState,
  dropBack,
  endFade,
  notePainted,
  requestSlotSource,
  type SlotRequest,
} from './crossfade';

const source = (id: string): TileSource => ({
  id,
  label: id,
  attribution: '',
  persistentCache: false,
  tileUrl: () => id,
});
const [a, b, c] = [source('a'), source('b'), source('c')];
const viewport = { lat: -2, lon: -48, zoom: 15, width: 390, height: 844 };
const request = (fields: Partial<SlotRequest>): SlotRequest => ({
  source: a,
  preloadEnabled: true,
  generation: 1,
  viewport,
  ...fields,
});
const shown = (state: CrossfadeLayerState) => notePainted(state, state.frontSlot, false);
const paintBack = (state: CrossfadeLayerState, isMotionReduced = false) =>
  notePainted(state, state.backSlot!, isMotionReduced);
const ask = (state: CrossfadeLayerState, fields: Partial<SlotRequest>) =>
  requestSlotSource(state, request(fields), false);
const slots = ({ frontSlot, backSlot }: CrossfadeLayerState) => [
  frontSlot.source.id,
  backSlot && `${backSlot.role} ${backSlot.source.id}`,
];

test('brings a picture to the front once it is painted, over the former one', () => {
  const asked = ask(shown(beginCrossfade(request({}))), { source: b, preloadSource: c, generation: 2 });
  expect(slots(asked)).toEqual(['a', 'target b']);
  const promoted = paintBack(asked);
  expect(slots(promoted)).toEqual(['b', 'retiring a']);
  expect(promoted.frontSlot).toMatchObject({ confirmed: true, generation: 2 });
  // The former picture may still report: it changes nothing.
  expect(paintBack(promoted)).toBe(promoted);
  const settled = endFade(promoted, promoted.backSlot!);
  expect(slots(settled)).toEqual(['b', 'preload c']);
  // Loaded ahead, it is shown at once.
  const ahead = paintBack(settled);
  expect(slots(ahead)).toEqual(['b', 'preload c']);
  // Picture c is `ready` for this same viewport, so the new target is promoted within the request
  // itself and b starts to retire.
  expect(slots(ask(ahead, { source: c, generation: 3 }))).toEqual(['c', 'retiring b']);
  // With reduced motion there is no fade: a never retires, and c takes the back slot right away.
  expect(slots(paintBack(asked, true))).toEqual(['b', 'preload c']);
});

test('what was painted for another view has to be painted again', () => {
  const asked = ask(shown(beginCrossfade(request({ preloadSource: b }))), { preloadSource: b });
  const ahead = paintBack(asked);
  // Both pictures were painted at lat -2. At -3 neither flag may carry over, or b would come to
  // the front unpainted.
  const moved = ask(ahead, { source: b, generation: 2, viewport: { ...viewport, lat: -3 } });
  expect(slots(moved)).toEqual(['a', 'target b']);
  expect([moved.frontSlot.confirmed, moved.backSlot!.ready]).toEqual([false, false]);
  // The former view's report comes late.
  expect(notePainted(moved, ahead.backSlot!, false)).toBe(moved);
});

test('a picture that comes too late is given up, unless another one is waited for by then', () => {
  const asked = ask(shown(beginCrossfade(request({}))), { source: b, generation: 2 });
  const late = asked.backSlot as BackSlot;
  expect(slots(dropBack(asked, late))).toEqual(['a', undefined]);
  const next = ask(asked, { source: c, generation: 3 });
  expect(dropBack(next, late)).toBe(next);
  // Asking for a again, which is still in front, removes the target b; without a preload source
  // the back slot stays empty.
  expect(slots(ask(asked, { generation: 3 }))).toEqual(['a', undefined]);
});
