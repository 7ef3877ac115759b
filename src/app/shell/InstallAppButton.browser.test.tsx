/*
 * Plays the browser's install events by hand and follows the button through them: absent without
 * an offer, gone once used, back with a new offer, hidden in a narrow window and removed after the
 * installation.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { InstallAppButton } from './InstallAppButton';

const installButton = page.getByRole('button', { name: 'Instalar o app Velunor' });

function offerInstallation() {
  const prompt = vi.fn(async () => {});
  // It must be cancelable: on another event preventDefault does nothing, and defaultPrevented
  // would stay false.
  const offer = Object.assign(new Event('beforeinstallprompt', { cancelable: true }), { prompt });
  window.dispatchEvent(offer);
  return { offer, prompt };
}

test('the installation is offered once, on wide windows', async () => {
  await page.viewport(800, 900);
  await render(<InstallAppButton />);
  expect(installButton.query()).toBeNull();
  const { offer, prompt } = offerInstallation();
  expect(offer.defaultPrevented).toBe(true);
  await installButton.click();
  expect(prompt).toHaveBeenCalledOnce();
  await expect.element(installButton).not.toBeInTheDocument();

  offerInstallation();
  await expect.element(installButton).toBeVisible();
  await page.viewport(390, 844);
  // Searched by text, since a search by role passes over hidden elements and could not tell hidden
  // from removed.
  await expect.element(page.getByText('Instalar o app')).not.toBeVisible();
  window.dispatchEvent(new Event('appinstalled'));
  await expect.element(page.getByText('Instalar o app')).not.toBeInTheDocument();
});
