/*
 * Mounts the row in a real browser with file delivery replaced by a mock, to show that a run which
 * ends late can't overwrite the status of a newer one. The first run is held at its delivery while
 * the second is held at the making of its file, and the test then releases them by hand in that
 * order.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type {
  deliverFile as DeliverFile,
  DeliveryResult,
  FileDelivery,
} from '../platform/device/deliverFile';
import { ExportDownloadRow } from './ExportDownloadRow';

/**
 * The mock's factory is moved above the imports, so it can only use a variable that vi.hoisted
 * creates just as early.
 */
const deliverFile = vi.hoisted(() => vi.fn<typeof DeliverFile>());
vi.mock('../platform/device/deliverFile', () => ({ deliverFile }));

const plan: FileDelivery = { filename: 'PLANTA.pdf', mimeType: 'application/pdf', data: 'x' };
const button = page.getByRole('button', { name: 'Baixar Planta' });

test('a share sheet that is closed late says nothing of the file that is made by then', async () => {
  const makeFile = vi.fn<() => Promise<FileDelivery>>().mockResolvedValueOnce(plan);
  await render(
    <ExportDownloadRow
      icon="document"
      label="Planta"
      sub="PDF"
      accent={['#ffffff', '#000000']}
      onDownload={makeFile}
    />,
  );
  // A promise runs its executor at once, so the real resolver replaces this empty function before
  // the click.
  let closeSheet: (result: DeliveryResult) => void = () => {};
  deliverFile.mockReturnValueOnce(new Promise((resolve) => (closeSheet = resolve)));
  await button.click();
  await vi.waitFor(() => expect(deliverFile).toHaveBeenCalledOnce());

  let finishFile: (file: FileDelivery) => void = () => {};
  makeFile.mockReturnValueOnce(new Promise((resolve) => (finishFile = resolve)));
  await button.click();
  await expect.element(page.getByRole('status')).toHaveTextContent('Gerando…');
  closeSheet({ ok: true, method: 'native-share' });
  // The status reads "Gerando…" already, so a check made at once would pass too early. The pause
  // gives a wrong update time to appear.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(page.getByRole('status')).toHaveTextContent('Gerando…');

  deliverFile.mockResolvedValueOnce({ ok: true, method: 'web-download' });
  finishFile(plan);
  await expect.element(page.getByRole('status')).toHaveTextContent('Baixado');
});
