/*
 * Renders the sheet of offline packages in a browser and checks what it says while the device is
 * read, when reading or deleting fails, and in field mode. `askRegistries` is mocked, so each test
 * sets its answers with `answerWith` before it opens the sheet.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { setFieldMode } from '../../platform/network/fieldMode';
import { askRegistries } from '../askRegistries';
import { OfflinePackagesSheet } from './OfflinePackagesSheet';
import type { HeldPackages, OfflinePackage } from './offlineRecords';

vi.mock('../askRegistries', () => ({ askRegistries: vi.fn() }));

const none = 'Nenhum pacote baixado ainda.';
/**
 * Holds the fields that a row shows, and the cast stands in for the rest.
 */
const held: HeldPackages = {
  packages: [
    {
      id: 'p',
      label: 'Vale do Rio',
      status: 'complete',
      createdAt: 0,
      sizeBytes: 0,
      counts: { chunks: 1, features: 1 },
    } as OfflinePackage,
  ],
  unreadableIds: [],
};

/**
 * A name without an answer of its own gets an empty set, which suits the question for outdated
 * packages that the sheet also asks.
 */
function answerWith(works: Partial<Record<string, () => Promise<unknown>>>) {
  const answer = async (name: string) => works[name]?.() ?? new Set();
  vi.mocked(askRegistries).mockImplementation(answer as never);
}

const openSheet = () =>
  render(<OfflinePackagesSheet open onClose={() => {}} viewBbox={[-47, -13, -46.9, -12.9]} />);

it('says that there are no packages only once the device has answered', async () => {
  // Kept open by hand, so that the sheet can be looked at before the device has answered.
  const reading = Promise.withResolvers<HeldPackages>();
  answerWith({ heldPackages: () => reading.promise });
  const screen = await openSheet();
  await expect.element(screen.getByText('Lendo os pacotes…')).toBeVisible();
  expect(screen.getByText(none).elements()).toEqual([]);
  reading.resolve({ packages: [], unreadableIds: [] });
  await expect.element(screen.getByText(none)).toBeVisible();
});

it('does not take packages that could not be read for none', async () => {
  answerWith({ heldPackages: () => Promise.reject(new Error('closed')) });
  const screen = await openSheet();
  await expect.element(screen.getByText(/Não foi possível ler os pacotes deste aparelho/)).toBeVisible();
  expect(screen.getByText(none).elements()).toEqual([]);
});

it('says when a package could not be deleted, and goes on showing it', async () => {
  answerWith({
    heldPackages: () => Promise.resolve(held),
    deletePackage: () => Promise.reject(new Error('closed')),
  });
  const screen = await openSheet();
  await screen.getByRole('button', { name: 'Apagar pacote Vale do Rio' }).click();
  // The first click only asks. The same button then loses its longer label and is found by its
  // text.
  await screen.getByRole('button', { name: 'Apagar', exact: true }).click();
  await expect.element(screen.getByText('O pacote não pôde ser apagado por completo.')).toBeVisible();
  // The list is read again after the failure and still holds the package.
  await expect.element(screen.getByText('Vale do Rio')).toBeVisible();
});

it('renews no package in field mode, and says why', async () => {
  setFieldMode(true);
  // Field mode is set outside the sheet, so it is put back even if the test fails.
  onTestFinished(() => setFieldMode(false));
  // A complete package that is not outdated has no update button; a partial one does.
  const packages = held.packages.map((one) => ({ ...one, status: 'partial' as const }));
  answerWith({ heldPackages: () => Promise.resolve({ ...held, packages }) });
  const screen = await openSheet();
  await screen.getByRole('button', { name: 'Atualizar pacote Vale do Rio' }).click();
  await expect.element(screen.getByText('Desative o Modo Campo para baixar novos pacotes.')).toBeVisible();
  // The message alone would not prove that no renewal was asked for.
  expect(vi.mocked(askRegistries).mock.calls.map(([name]) => name)).not.toContain('redownloadPackage');
});
