/*
 * Double-clicks real buttons in a browser and counts how often their action runs: once by default,
 * twice for a face with `isForEachTap`.
 */
import { Crosshair } from 'lucide-react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { MapGroups } from '../groups';
import type { ToolFace } from '../tool';
import { MapRoundButton } from './MapRoundButton';
import { ToolRow } from './ToolRow';

test('a double tap begins a download, and does not stop it with its second half', async () => {
  const toggle = vi.fn();
  // Holds just what the tools read when they are filtered, drawn and run here. The cast silences
  // the type checker, so a tool that reads more of the map needs it added by hand.
  const map = {
    mode: { seek: () => {} },
    survey: {},
    area: { vertices: [] },
    features: { imported: [] },
    surface: { resting: () => ({ lat: -15, lon: -48, zoom: 15, width: 390, height: 844 }) },
    network: {},
    imagery: { playback: {} },
    field: { download: { toggle } },
    plan: {},
  } as unknown as MapGroups;
  const screen = await render(<ToolRow map={map} />);
  await screen.getByRole('button', { name: 'Baixar satélite da área visível' }).dblClick();
  // A second call would be the second half of the double tap, which must not reach `toggle`.
  expect(toggle).toHaveBeenCalledOnce();
});

test.each<[string, Partial<ToolFace>, number]>([
  ['begins something once', {}, 1],
  ['undoes two steps', { isForEachTap: true }, 2],
])('a double tap on a round button %s', async (_, face, times) => {
  const onClick = vi.fn();
  const screen = await render(
    <MapRoundButton face={{ text: 'Local', icon: Crosshair, ...face }} onClick={onClick} />,
  );
  await screen.getByRole('button').dblClick();
  expect(onClick).toHaveBeenCalledTimes(times);
});
