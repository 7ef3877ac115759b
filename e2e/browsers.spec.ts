/*
 * Makes a current browser look old by removing one built-in function, then checks the notice
 * twice: with the program's scripts unreachable it has no button, with them back it lets the user
 * go on to sign up.
 */
import { expect, test } from '@playwright/test';
import { openProgram, signUp } from './road';

// Requests that a service worker answers could bypass page.route.
test.use({ serviceWorkers: 'block' });

test('a browser that is too old is told so, and goes on only where the program runs', async ({ page }) => {
  await openProgram(page);
  await expect(page.getByLabel('E-mail')).toBeVisible();
  const notice = page.getByRole('alert').filter({ hasText: 'Atualize o navegador' });
  await expect(notice).toHaveCount(0);

  // Init scripts run again on each load, so both reloads below lack the function.
  await page.addInitScript(() => delete (AbortSignal as Partial<typeof AbortSignal>).timeout);
  // Where the program's own scripts can't even be read.
  await page.route('**/assets/*.js', (route) => route.abort());
  await page.reload();
  await expect(notice).toBeVisible();
  await expect(notice.getByRole('button')).toHaveCount(0);

  await page.unroute('**/assets/*.js');
  await page.reload();
  await notice.getByRole('button', { name: 'Continuar mesmo assim' }).click();
  await expect(notice).toHaveCount(0);
  await signUp(page);
});
