/*
 * Renders the header on three steps in turn and checks its counter, its bar and which dots can be
 * pressed.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { WizardProgress } from './WizardProgress';

test('the wizard header leads back, and forward as far as the user has been', async () => {
  const onNavigate = vi.fn();
  const screen = await render(<WizardProgress currentStep="result" onNavigate={onNavigate} />);
  await expect.element(page.getByText('7/8')).toBeVisible();
  // 7 of 8 steps are 87.5 %, which is rounded up.
  await expect.element(page.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '88');
  await page.getByRole('button', { name: 'Pontos' }).click();
  expect(onNavigate.mock.calls).toEqual([['points-list']]);
  // The six steps before "result"; without `furthestStep` the one after it is no button.
  expect(page.getByRole('button').elements()).toHaveLength(6);
  await screen.rerender(
    <WizardProgress currentStep="points-list" furthestStep="order-vertices" onNavigate={onNavigate} />,
  );
  const names = page.getByRole('button').elements();
  // "Pontos" is missing because the current step is never a button.
  expect(names.map(({ ariaLabel }) => ariaLabel)).toEqual(['Importar', 'Selecionar', 'Ordenar']);
  // A step outside the wizard has index -1, so the counter starts from 0.
  await screen.rerender(<WizardProgress currentStep="diagnosis" onNavigate={onNavigate} />);
  await expect.element(page.getByText('0/8')).toBeVisible();
  await expect.element(page.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '0');
});
