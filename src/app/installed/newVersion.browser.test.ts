/*
 * Feeds worker events to reloadOnNewVersion and counts the reloads once allowNewVersion permits
 * them. The tests share the module's state, which keeps the last reload function it was given.
 */
import { expect, test, vi } from 'vitest';
import { unreachableScreen } from '../shell/LazyScreen';
import { allowNewVersion, reloadOnNewVersion } from './newVersion';

const changed = () => new Event('controllerchange');
const outdated = () => new MessageEvent('message', { data: 'page-is-outdated' });

// Each row gives the title, the controller at the start, the events and the expected reloads. The
// row with 0 has to stay first: the others leave the module outdated for good. With a null
// controller the first 'controllerchange' only marks that a version is there, and the second one
// counts.
test.each([
  ['the first installation does not reload the page', null, [changed()], 0],
  [
    'a new version reloads it once, even when it switches twice, as soon as nothing is open',
    {},
    [changed(), changed()],
    1,
  ],
  ['so does one that comes on the day of the first installation', null, [changed(), changed()], 1],
  ['so does one that took over before the page could listen', {}, [outdated(), outdated()], 1],
  ['so does one that was published during the first installation', null, [outdated()], 1],
])('%s', (_, controller, events, reloads) => {
  const worker = Object.assign(new EventTarget(), { controller }) as unknown as ServiceWorkerContainer;
  const reload = vi.fn();
  reloadOnNewVersion(worker, reload);
  for (const event of events) worker.dispatchEvent(event);
  expect(reload).not.toHaveBeenCalled();
  // Tries the takeover at once, then stops following; a follower left behind would reload in the
  // next row before that is allowed.
  allowNewVersion()();
  expect(reload).toHaveBeenCalledTimes(reloads);
  // A part of the old version that is missing then will not come with a better line.
  expect(unreachableScreen().includes('abra-o de novo')).toBe(reloads > 0);
});

test('a new version that comes while a dialog is open takes over once that is closed', async () => {
  vi.useFakeTimers();
  const worker = Object.assign(new EventTarget(), { controller: {} }) as unknown as ServiceWorkerContainer;
  const reload = vi.fn();
  reloadOnNewVersion(worker, reload);
  const dialog = document.body.appendChild(document.createElement('dialog'));
  dialog.showModal();
  const stop = allowNewVersion();
  worker.dispatchEvent(changed());
  // The open dialog is looked for again every 2 seconds, so many checks pass here without a
  // reload.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(reload).not.toHaveBeenCalled();
  dialog.remove();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(reload).toHaveBeenCalledOnce();
  stop();
  vi.useRealTimers();
});
