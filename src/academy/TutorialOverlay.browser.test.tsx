/*
 * Drives the tutorial overlay as a user would, by buttons, keys and swipes, and checks the focus,
 * the running distance and reduced motion. The close callback is a mock that does not unmount
 * anything, so a test can go on after the overlay has asked to close. Animation is controlled by
 * replacing the frame clock or by emulating the motion preference.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../ui/tokens.css';
import { TutorialOverlay } from './TutorialOverlay';
import { tutorialScenes } from './tutorial/tutorialScenes';

const dialog = page.getByRole('dialog', { name: 'Tutorial do aplicativo' });
/**
 * Steps count from 1, so step 8 is the last scene.
 */
const step = (number: number) => page.getByRole('button', { name: `Ir para o passo ${number}` });

/**
 * Emulated through the DevTools protocol, since page code cannot change this preference. An empty
 * value takes the emulation off again.
 */
function preferReducedMotion(value: 'reduce' | '') {
  const session = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  return session.send('Emulation.setEmulatedMedia', {
    features: [{ name: 'prefers-reduced-motion', value }],
  });
}

// The emulation belongs to the browser, not to the rendered component, and would carry over into
// the next test.
afterEach(async () => {
  vi.restoreAllMocks();
  await preferReducedMotion('');
});

async function showTutorial() {
  const onClose = vi.fn();
  const tutorial = await render(<TutorialOverlay onClose={onClose} />);
  return { ...tutorial, onClose };
}

/**
 * Presses at 200 and lets go at 200 + dx, so a negative dx moves left, which means forward. For a
 * pinch a second, non-primary finger goes down on the other side: with dx at -60 it lands at 260
 * while the first lifts at 140.
 */
function swipe(dx: number, isPinch = false) {
  const art = dialog.element().querySelector('svg')!;
  const at = (clientX: number) => ({ bubbles: true, clientX, isPrimary: true });
  art.dispatchEvent(new PointerEvent('pointerdown', at(200)));
  if (isPinch) art.dispatchEvent(new PointerEvent('pointerdown', { ...at(200 - dx), isPrimary: false }));
  art.dispatchEvent(new PointerEvent('pointerup', at(200 + dx)));
}

test('the main button leads through every scene and then closes', async () => {
  const { onClose } = await showTutorial();
  // The last scene is left out because its button reads "Começar a usar" and closes.
  for (const { title } of tutorialScenes.slice(0, -1)) {
    await expect.element(page.getByRole('heading', { name: title })).toBeVisible();
    await page.getByRole('button', { name: 'Próximo' }).click();
  }
  await expect.element(step(8)).toHaveAttribute('aria-current', 'step');
  expect(onClose).not.toHaveBeenCalled();
  await page.getByRole('button', { name: 'Começar a usar' }).click();
  expect(onClose).toHaveBeenCalledOnce();
});

test('it can be skipped by button and by Escape', async () => {
  const { onClose } = await showTutorial();
  await page.getByRole('button', { name: 'Pular tutorial' }).click();
  expect(onClose).toHaveBeenCalledTimes(1);
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledTimes(2);
});

test('arrows and swipes of 45 units change the scene; past the last one they close', async () => {
  const { onClose } = await showTutorial();
  const expectStep = (number: number) => expect.element(step(number)).toHaveAttribute('aria-current', 'step');
  // None of these four may leave the first scene: two go back from the start, one is a unit short
  // of 45, and one is a pinch that would be long enough as a swipe.
  swipe(60);
  await userEvent.keyboard('{ArrowLeft}');
  swipe(-44);
  swipe(-60, true);
  await expectStep(1);
  swipe(-45);
  await expectStep(2);
  await userEvent.keyboard('{ArrowRight}');
  await expectStep(3);
  swipe(45);
  await expectStep(2);
  await step(8).click();
  await userEvent.keyboard('{ArrowRight}');
  expect(onClose).toHaveBeenCalledTimes(1);
  // Still on the last scene, as the mock did not close anything, so the swipe asks to close a
  // second time.
  swipe(-45);
  expect(onClose).toHaveBeenCalledTimes(2);
});

test('the focus stays inside and returns to where it was', async () => {
  await render(<button type="button">Fora</button>);
  const outside = page.getByRole('button', { name: 'Fora' }).element() as HTMLButtonElement;
  // Focused before the overlay mounts, so that there is a place to return to at the end.
  outside.focus();
  const { unmount } = await showTutorial();
  const isInside = () => dialog.element().contains(document.activeElement);
  expect(isInside()).toBe(true);
  outside.focus();
  // Checked without waiting: the focus has to be pulled back immediately.
  expect(isInside()).toBe(true);
  await step(2).click();
  await page.getByRole('button', { name: 'Voltar' }).click();
  // Going back from step 2 leads to the first scene; the focus may need a moment to settle, but
  // must not end up outside.
  await vi.waitFor(() => expect(isInside()).toBe(true));
  await unmount();
  expect(document.activeElement).toBe(outside);
});

test('the distance runs down to its target, anew each time its scene is shown', async () => {
  let frames: FrameRequestCallback[] = [];
  // Queues callbacks instead of running them, so the test decides what time each frame sees. The
  // new length that push returns serves as the request id.
  vi.spyOn(window, 'requestAnimationFrame').mockImplementation((frame) => frames.push(frame));
  const expectAt = async (now: number, text: string) => {
    const due = frames;
    // Emptied before the callbacks run. Frames they request go into the next batch; added to the
    // list being looped over, they would run again and again at the same time.
    frames = [];
    for (const frame of due) frame(now);
    await expect.element(page.getByText(text, { exact: true })).toBeInTheDocument();
  };
  await showTutorial();
  await step(6).click();
  await expectAt(0, '148 m');
  // The first frame, at 0, sets the start, and at 599 the number has not moved yet. By 1600 it has
  // dropped 119 m, from 148 to 29, and the next 1000 ms take off just the remaining 17, so the run
  // slows down towards 12.
  await expectAt(599, '148 m');
  await expectAt(1600, '29 m');
  await expectAt(2600, '12 m');
  // Once the target is reached, no further frame may be requested.
  expect(frames).toHaveLength(0);
  await step(3).click();
  await step(6).click();
  // The new showing takes its first frame, at 5000, as its start. Measured from the first showing,
  // the run would long be over and read 12 m.
  await expectAt(5000, '148 m');
});

test('who prefers no motion sees each scene complete at once', async () => {
  await preferReducedMotion('reduce');
  await showTutorial();
  // Final values of the scenes that have a number, keyed by step.
  const numbers: Record<number, string> = { 3: '2.547,38 m²', 6: '12 m', 7: '98' };
  for (let number = 1; number <= tutorialScenes.length; number += 1) {
    await step(number).click();
    const text = numbers[number];
    // Reads the page directly, without retrying, so a number still counting would fail.
    if (text) expect(page.getByText(text, { exact: true }).elements()).toHaveLength(1);
    const moving = document.getAnimations().filter((animation) => animation.playState === 'running');
    // The end time includes the delay, so this also catches short animations that begin late.
    // Anything over within 50 ms passes as immediate.
    const waiting = moving.filter(({ effect }) => Number(effect?.getComputedTiming().endTime) > 50);
    expect(waiting).toEqual([]);
  }
});
