/*
 * Checks that closing the notice settles the promise even when the browser's storage throws.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { passOldBrowserNotice } from './oldBrowser';

test('a browser that is too old and stores nothing goes on all the same', async () => {
  const notice = document.createElement('div');
  notice.id = 'old-browser';
  document.body.append(notice);
  onTestFinished(() => notice.remove());
  const passed = passOldBrowserNotice();
  // The click handler writes its note before it removes the notice, so an error that escaped there
  // would leave the program waiting.
  const refusal = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('The operation is insecure.', 'SecurityError');
  });
  onTestFinished(() => refusal.mockRestore());
  await page.getByRole('button', { name: 'Continuar mesmo assim' }).click();
  await expect.poll(() => notice.isConnected).toBe(false);
  await passed;
});
