/*
 * Sends the confirming button a click counted as the second of a pair, then an ordinary click, and
 * expects only the latter to reach `onConfirm`.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { ConfirmDialog } from './ConfirmDialog';

test('the second half of the double tap that opened the question doesn’t answer it', async () => {
  const onConfirm = vi.fn();
  const screen = await render(
    <ConfirmDialog title="Excluir?" verb="Excluir" onClose={() => {}} onConfirm={onConfirm} />,
  );
  const button = screen.getByRole('button', { name: 'Excluir' });
  // `detail` carries the browser's click count.
  button.element().dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 2 }));
  expect(onConfirm).not.toHaveBeenCalled();
  await button.click();
  expect(onConfirm).toHaveBeenCalledOnce();
});
