/*
 * Draws a component that throws inside the boundary, then checks both results: the recovery screen
 * with its shortened message, and the entry that the error log stored.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { readJson } from '../../platform/store/keyValueStore';
import { ErrorBoundary } from './ErrorBoundary';

function BrokenScreen(): never {
  // The message has 212 letters, more than the 120 that the recovery screen shows.
  const error = new Error(`não desenha ${'x'.repeat(200)}`);
  // The log takes 4,000 letters, which the addresses of a test's modules may fill.
  error.stack = 'at BrokenScreen';
  throw error;
}

test('a screen that throws is logged and leaves a way back', async () => {
  // React reports a caught render error to the console too; the mock keeps that out of the test's
  // output.
  const consoleError = vi.spyOn(console, 'error').mockImplementation(() => {});
  await render(
    <ErrorBoundary>
      <BrokenScreen />
    </ErrorBoundary>,
  );
  await expect.element(page.getByRole('button', { name: 'Recarregar o aplicativo' })).toBeVisible();
  // Of the 120 letters shown, "não desenha " takes 12 with its last space, which leaves 108 of the
  // 200 x.
  await expect.element(page.getByText(/· não desenha x{108}$/)).toBeVisible();
  const [logged] = readJson('velunor:errlog:v1') as { message: string; stack: string }[];
  expect(logged?.message).toMatch(/^render: não desenha/);
  expect(logged?.stack).toContain('--componentStack--');
  consoleError.mockRestore();
});
