/*
 * Puts the marker exactly on the target, so the distance is 0 in both cases and isUsable alone
 * decides between the arrival text and the directions.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { StakeoutReadout } from './StakeoutReadout';

const target = { lat: -15, lon: -51, name: 'M1' };

test.each([
  ['with a current position', true, '✓ NO PONTO'],
  ['not with an old one', false, 'Vá 0,00 m'],
])('the surveyor stands on the target %s', async (_, isUsable, text) => {
  const marker = { position: target, isUsable, label: 'GPS' };
  const screen = await render(<StakeoutReadout target={target} marker={marker} />);
  await expect.element(screen.getByRole('status')).toHaveTextContent(text);
});
