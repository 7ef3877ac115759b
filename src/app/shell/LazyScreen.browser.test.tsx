/*
 * Lets the first load of a part fail and checks that the user is told, and that either a press or
 * the return of the network loads it again.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { LazyScreen } from './LazyScreen';

const Greeting = ({ name }: { name: string }) => <p>Olá, {name}</p>;

test.each([
  ['a press', () => page.getByRole('button', { name: 'Tentar de novo' }).click()],
  ['the network', async () => void window.dispatchEvent(new Event('online'))],
])('a part that could not be loaded is loaded again after %s', async (_, tryAgain) => {
  const load = vi.fn(async () => Greeting);
  // Only the first call fails; the later ones give the component.
  load.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await render(<LazyScreen part={{ load }} props={{ name: 'Ana' }} />);
  await expect.element(page.getByRole('alert')).toHaveTextContent('esta tela ainda não está no aparelho');
  await tryAgain();
  await expect.element(page.getByText('Olá, Ana')).toBeVisible();
  // One failed call and one good one: once the part holds its component, the effect returns
  // without loading.
  expect(load).toHaveBeenCalledTimes(2);
});
