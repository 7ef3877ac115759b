/*
 * Mounts the warning under different values of navigator.standalone and checks when its dialog
 * appears. Only false, the iPhone's browser tab, brings it up.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { BrowserTabWarning } from './BrowserTabWarning';

afterEach(() => vi.unstubAllGlobals());

test('a browser tab on an iPhone is warned of once, other devices and the home screen never', async () => {
  // A note left by an earlier run would keep the dialog from opening.
  localStorage.clear();
  const dialogs = page.getByRole('dialog');
  for (const standalone of [undefined, true]) {
    vi.stubGlobal('navigator', { standalone });
    const screen = await render(<BrowserTabWarning />);
    expect(dialogs.elements()).toHaveLength(0);
    await screen.unmount();
  }
  vi.stubGlobal('navigator', { standalone: false });
  const first = await render(<BrowserTabWarning />);
  await page.getByRole('button', { name: 'Entendi' }).click();
  await expect.element(dialogs).not.toBeInTheDocument();
  await first.unmount();
  // A new mount runs the state initializer again, which now finds the stored note.
  await render(<BrowserTabWarning />);
  expect(dialogs.elements()).toHaveLength(0);
});
