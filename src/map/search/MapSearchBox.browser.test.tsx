/*
 * Drives the search box in a browser, from typing to the call of `onNavigate`, so the hook, the
 * list and the recent places are tested together. Where the answer of the network or its timing
 * matters, `fetch` is replaced. Elements are found by their Portuguese labels, so a changed
 * wording breaks these tests.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { MapSearchBox } from './MapSearchBox';

const field = page.getByLabelText('Buscar cidade, rua ou coordenadas');

afterEach(() => {
  vi.unstubAllGlobals();
  // Chosen places are stored here, so one test's choice would be offered in the next.
  localStorage.clear();
});

test('a place is found, chosen with a tap and offered again', async () => {
  const navigate = vi.fn();
  await render(<MapSearchBox onNavigate={navigate} />);
  await field.fill('vila aur');
  await page.getByRole('button', { name: 'Vila Aurora' }).click();
  // A precision of 1 accepts a difference below 0.05 degrees, so -2.62 covers about -2.67 to
  // -2.57.
  expect(navigate).toHaveBeenCalledWith(expect.closeTo(-2.62, 1), expect.closeTo(-48.6, 1), 15);
  await expect.element(field).toHaveValue('Vila Aurora, Porto Sereno');

  await field.click();
  // The focus has begun a new search for the label; clearing cancels it, and an empty text shows
  // the recent places.
  await page.getByRole('button', { name: 'Limpar busca' }).click();
  await expect.element(page.getByText('Recentes')).toBeVisible();
  await page.getByRole('button', { name: 'Vila Aurora' }).click();
  expect(navigate).toHaveBeenCalledTimes(2);
});

test('the keyboard chooses a place that was found', async () => {
  const navigate = vi.fn();
  await render(<MapSearchBox onNavigate={navigate} />);
  await field.fill('vila aur');
  await expect.element(page.getByRole('button', { name: 'Vila Aurora' })).toBeVisible();
  // Faked before the tabs, so that a closing started by them would run below and take the list
  // away before Enter. The first tab reaches the clear button, the second the place.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await userEvent.keyboard('{Tab}{Tab}');
  // The list closes a moment after the focus has left it.
  vi.runAllTimers();
  vi.useRealTimers();
  await userEvent.keyboard('{Enter}');
  expect(navigate).toHaveBeenCalledOnce();
});

test('a coordinate needs no network and is taken with the search key', async () => {
  const navigate = vi.fn();
  const fetch = vi.fn();
  vi.stubGlobal('fetch', fetch);
  await render(<MapSearchBox onNavigate={navigate} />);
  await field.fill('-2,4788 -48,4861');
  await expect.element(page.getByText('-2.478800, -48.486100')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  expect(navigate).toHaveBeenCalledWith(-2.4788, -48.4861, 17);
  await expect.element(field).toHaveValue('-2,4788 -48,4861');

  // Choosing set the answer back to unasked, so the focus reads the kept text again and offers the
  // coordinate anew.
  await field.click();
  await page.getByRole('button', { name: 'Ir para coordenada' }).click();
  expect(navigate).toHaveBeenCalledTimes(2);
  expect(fetch).not.toHaveBeenCalled();
  expect(localStorage).toHaveLength(0);
});

test('an answer to an older text is dropped, and a failure is not called an empty result', async () => {
  const answers: ((response: Response) => void)[] = [];
  vi.stubGlobal('fetch', () => new Promise<Response>((resolve) => void answers.push(resolve)));
  await render(<MapSearchBox onNavigate={() => {}} />);
  await field.fill('belém');
  // Without this wait the next text would cancel the first search during its typing pause, and
  // only one request would go out.
  await expect.poll(() => answers).toHaveLength(1);
  await field.fill('belém do');
  await expect.poll(() => answers).toHaveLength(2);
  // The stub ignores the abort signal, so the older answer does arrive and the hook's own check
  // has to drop it.
  answers[0]!(Response.json([{ display_name: 'Belém', lat: '-1', lon: '-48', type: 'city' }]));
  answers[1]!(new Response('', { status: 503 }));
  await expect.element(page.getByText('Busca de lugares indisponível agora')).toBeVisible();
  expect(page.getByRole('button', { name: 'Belém' }).elements()).toEqual([]);
});

test('the search key tries again after a failure', async () => {
  const fetch = vi.fn(async () => new Response('', { status: 503 }));
  vi.stubGlobal('fetch', fetch);
  await render(<MapSearchBox onNavigate={() => {}} />);
  await field.fill('belém');
  await expect.element(page.getByText('Tente de novo com internet')).toBeVisible();
  fetch.mockImplementation(async () => Response.json([]));
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Nenhum resultado encontrado')).toBeVisible();
});
