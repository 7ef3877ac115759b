import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../ui/tokens.css';
import { CadEditor } from './CadEditor';

async function openEditor() {
  const handlers = { onImported: vi.fn(), onBack: vi.fn(), onPersist: vi.fn() };
  const screen = await render(<CadEditor {...handlers} initialZoom={18} />);
  const ground = document.querySelector('[data-map-control]')!;
  const tapAt = async (x: number, y: number) => {
    await userEvent.click(ground, { position: { x, y } });
  };
  return { screen, tapAt, ...handlers };
}

it('draws a polygon and hands it to its memorial', async () => {
  const { tapAt, onImported, onPersist, screen } = await openEditor();
  for (const [x, y] of [
    [80, 200],
    [300, 200],
    [300, 420],
    [80, 420],
  ] as const)
    await tapAt(x, y);
  await screen.getByRole('button', { name: '✓ Fechar' }).click();
  await screen.getByRole('button', { name: 'Memorial ›' }).click();
  expect(onImported.mock.calls[0]![0].points).toHaveLength(4);
  await screen.unmount();
  expect(onPersist).not.toHaveBeenCalled();
});
