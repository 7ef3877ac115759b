/*
 * Presses the support button and reads the address handed to `window.open`, which is mocked so
 * that no chat opens.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SupportButton, supportChatAddress } from './SupportButton';

test('the support chat opens apart from the program, with its message', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  await render(<SupportButton context="import" />);
  await page.getByRole('button', { name: 'Falar com o suporte no WhatsApp' }).click();
  const [address, , features] = open.mock.lastCall!;
  expect(new URL(address!).searchParams.get('text')).toBe(
    'Olá! Vim pelo app Velunor Mobile e preciso de ajuda.',
  );
  expect(features).toContain('noopener');
  // An address that already has a query gets the text after "&": a second "?" would end up in the
  // phone's value.
  expect(supportChatAddress('https://chat.example/send?phone=55')).toMatch(/\?phone=55&text=Ol/);
});
