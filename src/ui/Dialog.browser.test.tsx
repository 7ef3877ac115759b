/*
 * Drives the modal dialog in a real browser with keys and dispatched pointer events, and checks
 * when it asks to be closed. `onClose` is only a request: a test that passes a bare mock leaves
 * the dialog mounted and counts the calls, while `OpenerWithDialog` holds the state that really
 * removes it.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Dialog } from './Dialog';

test('a dialog takes the focus and Escape asks to close it', async () => {
  const onClose = vi.fn();
  await render(
    <Dialog title="Descartar?" onClose={onClose} actions={<button type="button">Cancelar</button>}>
      Texto
    </Dialog>,
  );
  await expect.element(page.getByRole('dialog', { name: 'Descartar?' })).toBeVisible();
  expect(document.activeElement?.textContent).toBe('Cancelar');
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
});

test('an Escape closes only the dialog that lies on top', async () => {
  const [closeOuter, closeInner] = [vi.fn(), vi.fn()];
  // The inner dialog is a React child of the outer one, so its cancel event also reaches the outer
  // handler, which has to tell by the target that it isn't meant.
  const showDossier = (isAsking: boolean) => (
    <Dialog title="Dossiê" onClose={closeOuter}>
      {isAsking && <Dialog title="Parar de monitorar?" onClose={closeInner} />}
    </Dialog>
  );
  // The inner dialog comes in a second render. Effects of a child run before those of its parent,
  // so mounting both at once could open the outer one last.
  const { rerender } = await render(showDossier(false));
  await rerender(showDossier(true));
  await userEvent.keyboard('{Escape}');
  expect(closeInner).toHaveBeenCalledOnce();
  expect(closeOuter).not.toHaveBeenCalled();
});

test('nothing closes a dialog that is held, however often Escape is pressed', async () => {
  const onClose = vi.fn();
  await render(<Dialog title="Baixando…" isHeld onClose={onClose} />);
  const dialog = page.getByRole('dialog').element() as HTMLDialogElement;
  const handleClose = vi.fn();
  dialog.addEventListener('close', handleClose);
  await userEvent.keyboard('{Escape}{Escape}');
  // Chromium gives way to the second one.
  await expect.poll(() => handleClose.mock.calls.length).toBe(1);
  // The close event did fire: the dialog is open because its handler called `showModal` again.
  expect(dialog.open).toBe(true);
  expect(onClose).not.toHaveBeenCalled();
});

test('only a press that begins and ends beside the box closes it', async () => {
  const onClose = vi.fn();
  await render(
    <Dialog title="Renomear" onClose={onClose}>
      <input aria-label="Nome" />
    </Dialog>,
  );
  const dialog = page.getByRole('dialog').element();
  const field = page.getByRole('textbox').element();
  // Sends the pointerdown alone. The click is dispatched separately, so that press and click can
  // have different targets.
  const press = (target: Element) =>
    target.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType: 'mouse' }));
  // Like a text selection that starts in the field and is let go outside the box: the click lands
  // on the dialog, but the press didn't.
  press(field);
  dialog.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(onClose).not.toHaveBeenCalled();
  press(dialog);
  dialog.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(onClose).toHaveBeenCalledOnce();
});

function OpenerWithDialog() {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Assinar
      </button>
      {isOpen && <Dialog title="Assinatura" onClose={() => setOpen(false)} />}
    </>
  );
}

test('a closed dialog gives the focus back to the button that opened it', async () => {
  await render(<OpenerWithDialog />);
  const opener = page.getByRole('button', { name: 'Assinar' });
  await opener.click();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // The dialog has to be gone before the focus is read.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(document.activeElement).toBe(opener.element());
});
