/*
 * Checks in a browser when the stakeout readout tells that the target is reached.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { StakeoutReadout } from './EditorTopBar';

const target = { lat: -15, lon: -51, name: 'M1' };

test.each([
  ['with an exact position', 4, true, true],
  ['not with a vague one', 48, true, false],
  ['not with one that tells no accuracy', null, true, false],
  ['not with an old one', 4, false, false],
])('the surveyor stands on the target %s', async (_, accuracy, isUsable, hasArrived) => {
  // The marker lies on the target itself, so the distance is 0 in each case and the outcome hangs
  // on accuracy and `isUsable` alone.
  const marker = { position: target, accuracy, isUsable, label: 'GPS' };
  const screen = await render(<StakeoutReadout target={target} marker={marker} />);
  const readout = screen.getByRole('status');
  await expect.element(readout).toHaveTextContent('Vá 0,00 m');
  expect(readout.element().textContent?.includes('✓ NO PONTO')).toBe(hasArrived);
});
