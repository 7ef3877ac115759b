/*
 * Tests the real delivery code together with the dialog, with only the browser's navigator
 * replaced. The stubbed share function accepts a file unless a test queues a refusal for the next
 * call, and the name of the DOMException decides what follows: AbortError stands for a sheet that
 * the user closed, NotAllowedError for a share without a recent tap.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { deliverFile } from '../platform/device/deliverFile';
import { WaitingFileDialog } from './WaitingFileDialog';

const plan = { filename: 'FAZENDA_PLANTA.pdf', mimeType: 'application/pdf', data: new Uint8Array([1, 2]) };
const dialog = page.getByRole('dialog', { name: 'Arquivo pronto' });
const refuse = (name: string) => Promise.reject(new DOMException('refused', name));

/** An iPhone whose program was opened from the home screen. */
function openFromHomeScreen() {
  const share = vi.fn<(data: ShareData) => Promise<void>>(async () => {});
  vi.stubGlobal('navigator', {
    userAgent: navigator.userAgent,
    standalone: true,
    // Sharing is offered for exactly one file, so a call with none or several is turned down.
    canShare: ({ files }: ShareData) => files?.length === 1,
    share,
  });
  return share;
}

// The stubbed navigator would otherwise stay in place for the next test, which copies its user
// agent from the global one.
afterEach(() => vi.unstubAllGlobals());

test('from an iPhone’s home screen a file leaves by the share sheet', async () => {
  const share = openFromHomeScreen();
  expect(await deliverFile(plan)).toEqual({ ok: true, method: 'native-share' });
  // The file's contents are compared by size alone: the two bytes of the plan.
  const shared = share.mock.lastCall?.[0].files?.map(({ name, type, size }) => [name, type, size]);
  expect(shared).toEqual([[plan.filename, plan.mimeType, 2]]);

  share.mockImplementationOnce(() => refuse('AbortError'));
  expect(await deliverFile(plan)).toMatchObject({ ok: false, canceled: true });
});

test('a file that took too long waits for a tap, also after its sheet was closed', async () => {
  const share = openFromHomeScreen();
  await render(<WaitingFileDialog />);
  share.mockImplementationOnce(() => refuse('NotAllowedError'));
  // Not awaited here, because the promise stays open until the dialog is answered.
  const delivered = deliverFile(plan);
  await expect.element(dialog).toHaveTextContent(plan.filename);
  const button = dialog.getByRole('button', { name: 'Compartilhar' });
  // The first tap ends in a closed sheet. The dialog must stay, and the second tap, which meets no
  // queued refusal, settles the delivery.
  share.mockImplementationOnce(() => refuse('AbortError'));
  await button.click();
  await expect.element(dialog).toBeVisible();
  await button.click();
  expect(await delivered).toEqual({ ok: true, method: 'native-share' });
  await expect.element(dialog).not.toBeInTheDocument();

  // Declining in the dialog must settle the waiting promise as canceled, else its caller would
  // wait forever.
  share.mockImplementationOnce(() => refuse('NotAllowedError'));
  const left = deliverFile(plan);
  await dialog.getByRole('button', { name: 'Agora não' }).click();
  expect(await left).toMatchObject({ ok: false, canceled: true });
});
