/*
 * Tests the install button, the support button and the wizard header in a real browser.
 * Installation is driven by events sent to the window, the support chat by a spy on window.open,
 * and the header by rendering it with different steps.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { InstallAppButton, SupportButton } from './floatingButtons';
import { supportChatAddress } from './supportChat';
import { WizardProgress } from './WizardProgress';

const installButton = page.getByRole('button', { name: 'Instalar o app Velunor' });

function offerInstallation() {
  const prompt = vi.fn(async () => {});
  // The event must be cancelable: otherwise preventDefault would have no effect and
  // defaultPrevented would stay false.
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

  // A new offer brings the button back after the first one was used up.
  offerInstallation();
  await expect.element(installButton).toBeVisible();
  await page.viewport(390, 844);
  // On the narrow window the button is still in the document but hidden. It is sought by its text,
  // because a search by role passes over hidden elements.
  await expect.element(page.getByText('Instalar o app')).not.toBeVisible();
  // Once the app is installed, the button leaves the document altogether.
  window.dispatchEvent(new Event('appinstalled'));
  await expect.element(page.getByText('Instalar o app')).not.toBeInTheDocument();
});

test('the support chat opens apart from the program, with its message', async () => {
  // The mocked open keeps the test from opening a real window.
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  await render(<SupportButton context="import" />);
  await page.getByRole('button', { name: 'Falar com o suporte no WhatsApp' }).click();
  const [address, , features] = open.mock.lastCall!;
  expect(new URL(address!).searchParams.get('text')).toBe(
    'Olá! Vim pelo app Velunor Mobile e preciso de ajuda.',
  );
  expect(features).toContain('noopener');
  // An address that already has a query gets its text after "&", not after a second "?".
  expect(supportChatAddress('https://chat.example/send?phone=55')).toMatch(/\?phone=55&text=Ol/);
});

test('the wizard header leads back, and forward as far as the user has been', async () => {
  const onNavigate = vi.fn();
  const screen = await render(<WizardProgress currentStep="result" onNavigate={onNavigate} />);
  await expect.element(page.getByText('7/8')).toBeVisible();
  // 7 of 8 steps are 87.5 percent, rounded to 88.
  await expect.element(page.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '88');
  await page.getByRole('button', { name: 'Pontos' }).click();
  expect(onNavigate.mock.calls).toEqual([['points-list']]);
  // Without furthestStep only the six steps before the seventh are buttons.
  expect(page.getByRole('button').elements()).toHaveLength(6);
  await screen.rerender(
    <WizardProgress currentStep="points-list" furthestStep="order-vertices" onNavigate={onNavigate} />,
  );
  // The current step, "Pontos", is no button itself; "Ordenar" is one because the user has been
  // that far.
  const names = page.getByRole('button').elements();
  expect(names.map(({ ariaLabel }) => ariaLabel)).toEqual(['Importar', 'Selecionar', 'Ordenar']);
  // The diagnosis is not among the eight counted steps, so the progress falls back to zero.
  await screen.rerender(<WizardProgress currentStep="diagnosis" onNavigate={onNavigate} />);
  await expect.element(page.getByText('0/8')).toBeVisible();
  await expect.element(page.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '0');
});
