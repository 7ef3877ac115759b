/*
 * Checks in a browser how the app recovers from a screen that throws and from a new version that
 * takes over. The first test renders a failing component and reads both the fallback and the
 * stored log; the second sends service worker events and counts the reloads.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { readJson } from '../platform/keyValueStore';
import { ErrorBoundary } from './ErrorBoundary';
import { allowNewVersion, reloadOnNewVersion } from './installed/installedProgram';
import { unreachableScreen } from './LazyScreen';

function BrokenScreen(): never {
  // Longer than the fallback shows: 'não desenha ' has 12 characters, and the 108 x expected below
  // make a cut at 120.
  throw new Error(`não desenha ${'x'.repeat(200)}`);
}

test('a screen that throws is logged and leaves a way back', async () => {
  const consoleError = vi.spyOn(console, 'error').mockImplementation(() => {});
  await render(
    <ErrorBoundary>
      <BrokenScreen />
    </ErrorBoundary>,
  );
  await expect.element(page.getByRole('button', { name: 'Recarregar o aplicativo' })).toBeVisible();
  await expect.element(page.getByText(/· não desenha x{108}$/)).toBeVisible();
  const [logged] = readJson('velunor:errlog:v1') as { message: string; stack: string }[];
  expect(logged?.message).toMatch(/^render: não desenha/);
  expect(logged?.stack).toContain('--componentStack--');
  consoleError.mockRestore();
});

const changed = () => new Event('controllerchange');
const outdated = () => new MessageEvent('message', { data: 'page-is-outdated' });

// A null controller means that no service worker controlled the page yet, so the first
// controllerchange is only the installation and the second is a new version. An outdated message
// counts even then.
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
  // The reload is held back until this release, and two events still give one reload.
  allowNewVersion()();
  expect(reload).toHaveBeenCalledTimes(reloads);
  // A part of the old version that is missing then will not come with a better line.
  expect(unreachableScreen().includes('abra-o de novo')).toBe(reloads > 0);
});
