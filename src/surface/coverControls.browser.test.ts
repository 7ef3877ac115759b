/*
 * Lays out real buttons and cards in a browser, since what is covered follows from measured
 * rectangles and from observers that need layout. The observers report later, so their effect is
 * polled for, while uncovering works at once and is read directly. The covers are shared by the
 * whole module, so each test has to uncover its card before it ends.
 */
import { afterEach, expect, test } from 'vitest';
import { coverControls } from './coverControls';

afterEach(() => document.body.replaceChildren());

const reachable = () =>
  [...document.querySelectorAll('button')]
    .filter(({ inert }) => !inert)
    .map(({ textContent }) => textContent);

test('a card takes the buttons under it out of reach, also as it grows, and gives them back', async () => {
  document.body.innerHTML = `
    <div data-controls>
      ${[0, 60, 120].map((top) => `<button style="position:fixed;left:0;top:${top}px;height:50px">${top}</button>`).join('')}
    </div>
    <section style="position:fixed;left:0;right:0;top:100px;height:200px"><button>Fechar</button></section>`;
  const card = document.querySelector('section')!;
  const uncover = coverControls(card);
  // Of the second 40 px are free.
  await expect.poll(reachable).toEqual(['0', '60', 'Fechar']);

  // The card's top now leaves 10 px of the second button, less than the 24 that a finger needs.
  // The height changes along with it because a ResizeObserver does not report a mere move.
  card.style.top = '70px';
  card.style.height = '230px';
  await expect.poll(reachable).toEqual(['0', 'Fechar']);

  uncover!();
  expect(reachable()).toEqual(['0', '60', '120', 'Fechar']);
});

test('a button that appears under an open card is out of reach too', async () => {
  document.body.innerHTML = `
    <div data-controls><button style="position:fixed;left:0;top:100px;height:50px">Camadas</button></div>
    <section style="position:fixed;left:0;right:0;top:90px;height:200px"></section>`;
  const uncover = coverControls(document.querySelector('section'));
  await expect.poll(reachable).toEqual([]);

  const clear = document.createElement('button');
  clear.textContent = 'Limpar';
  clear.style.cssText = 'position:fixed;left:0;top:160px;height:50px';
  // The card keeps its size here, so only the observer of added children can notice this button.
  document.querySelector('[data-controls]')!.append(clear);
  await expect.poll(reachable).toEqual([]);

  uncover!();
  expect(reachable()).toEqual(['Camadas', 'Limpar']);
});
