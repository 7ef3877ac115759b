/*
 * Taps buttons that change when they are pressed, and counts the presses that get through to
 * `onPress`. Each case gives the button's face for every number of presses, and is run with a
 * mouse, a finger and a finger whose clicks come late. The last press is remembered outside the
 * components, so it outlives a render: each run first taps the body.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';

interface Face {
  text: string;
  isOn?: boolean;
  taps?: 'once' | 'each';
  /** React makes another element for another key. */
  key?: string;
}

/** A button that looks as the number of its presses wants it to. */
function Changing({ faceAt, onPress }: { faceAt: (presses: number) => Face; onPress: () => void }) {
  const [presses, setPresses] = useState(0);
  const { text, isOn, taps, key } = faceAt(presses);
  const press = () => {
    onPress();
    setPresses(presses + 1);
  };
  // The key is on the button and not on `Changing`, so a new element comes in the same place while
  // the count of presses is kept.
  return (
    <button key={key} type="button" aria-pressed={isOn} data-taps={taps} onClick={press}>
      {text}
    </button>
  );
}

const button = page.getByRole('button');

/** What a finger does. */
function send(type: 'pointerdown' | 'click', element: Element) {
  const { x, y, width, height } = element.getBoundingClientRect();
  const place = { clientX: x + width / 2, clientY: y + height / 2 };
  // A click with a `detail` of 0 would pass for a key press and never be held back.
  const detail = type === 'click' ? 1 : 0;
  const event = { ...place, detail, pointerType: 'touch', bubbles: true, cancelable: true };
  element.dispatchEvent(new PointerEvent(type, event));
}

function touch(element: Element) {
  send('pointerdown', element);
  send('click', element);
}

/**
 * The mouse's second press is told by its `detail`, the finger's by time and distance. Between two
 * touches a frame must pass, or the second would still find the old face.
 */
const doubleTaps = {
  'a mouse': () => button.dblClick(),
  async 'a finger'() {
    touch(button.element());
    await drawn();
    touch(button.element());
  },
  // Both presses arrive before the first click, so nothing has changed yet when the second begins.
  // Only the last click can be recognised as stray.
  async 'a finger on a busy phone'() {
    send('pointerdown', button.element());
    touch(button.element());
    await drawn();
    send('click', button.element());
  },
};

/** React has shown what the tap changed. */
const drawn = () => new Promise(requestAnimationFrame);

// The number is how many of the two taps must count. "Remover" keeps its text, so only `once`
// stops the second; "Mover P9" turns into "Mover P8", and only `each` lets it through.
test.each<[string, (presses: number) => Face, number]>([
  ['says the same', () => ({ text: 'Desfazer' }), 2],
  ['now asks', (presses) => ({ text: presses ? 'Confirmar' : 'Excluir' }), 1],
  ['was switched on', (presses) => ({ text: 'Sol', isOn: presses % 2 === 1 }), 1],
  ['is another one', (presses) => ({ text: 'Continuar', key: `${presses}` }), 1],
  ['means another row', () => ({ text: 'Remover', taps: 'once' }), 1],
  ['tells how far it came', (presses) => ({ text: `Mover P${9 - presses}`, taps: 'each' }), 2],
])('of a double tap on a button that %s, the right number counts', async (_, faceAt, count) => {
  for (const [means, tapTwice] of Object.entries(doubleTaps)) {
    const onPress = vi.fn();
    const screen = await render(<Changing faceAt={faceAt} onPress={onPress} />);
    // Ends what came before.
    touch(document.body);
    await tapTwice();
    expect(onPress, means).toHaveBeenCalledTimes(count);
    await screen.unmount();
  }
});

test('quick taps on two buttons count both, and so does each press of a key', async () => {
  const onPress = vi.fn();
  const faceAt = (presses: number) => ({ text: presses ? 'Restaurar' : 'Apagar' });
  await render(
    <>
      <Changing faceAt={faceAt} onPress={onPress} />
      <Changing faceAt={faceAt} onPress={onPress} />
    </>,
  );
  touch(document.body);
  touch(button.first().element());
  // Another button is no double tap as long as the middles of the two lie at least 24 px apart.
  touch(button.last().element());
  expect(onPress).toHaveBeenCalledTimes(2);
  (button.first().element() as HTMLElement).focus();
  // Enter clicks with a `detail` of 0, so both presses count, however quick they are.
  await userEvent.keyboard('{Enter}{Enter}');
  expect(onPress).toHaveBeenCalledTimes(4);
});
