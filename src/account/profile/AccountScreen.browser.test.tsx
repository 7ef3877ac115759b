/*
 * Runs the account screen in a browser and follows a profile draft through editing, failed and
 * successful saves, cancelling and leaving the screen; one test checks the mail for a deletion
 * request. showAccount hands in the same profile each time, so a field that differs from it shows
 * the draft. Each test supplies its own onSaveProfile and thereby decides when and how a save
 * ends.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { AuthResult } from '../authResult';
import { AccountScreen } from './AccountScreen';
import type { UserProfile } from './userProfile';

const profile: UserProfile = {
  name: 'Ana Lúcia',
  company: '',
  phone: '(62) 99999-9999',
  role: '',
  city: 'Jataí',
  uf: '',
};

// Drafts outlive a screen in local storage, so one left by a test could open the next test's
// screen in editing.
beforeEach(() => localStorage.clear());

/**
 * The default e-mail makes repeated calls the same user; another one makes a different user with
 * the same profile.
 */
function showAccount(onSaveProfile: (profile: UserProfile) => Promise<AuthResult>, email = 'ana@x.example') {
  const actions = { onSignOut: vi.fn(), onBack: vi.fn(), onSupport: vi.fn() };
  return render(
    <AccountScreen {...actions} user={{ email }} profile={profile} onSaveProfile={onSaveProfile} />,
  );
}

test('a profile is edited as a copy, and a failed save keeps the copy', async () => {
  const onSaveProfile = vi.fn(async (): Promise<AuthResult> => ({ ok: false, message: 'Sem rede.' }));
  await showAccount(onSaveProfile);
  await expect.element(page.getByText('Jataí', { exact: true })).toBeVisible();
  expect(page.getByText('Painel administrativo').elements()).toHaveLength(0);

  await page.getByRole('button', { name: 'Editar perfil' }).click();
  await page.getByLabelText('UF').fill('goi');
  await page.getByRole('button', { name: 'Salvar' }).click();
  // The entry goi is expected as GO, cut to two letters and in capitals, both in what is saved and
  // in the field.
  expect(onSaveProfile).toHaveBeenCalledExactlyOnceWith({ ...profile, uf: 'GO' });
  await expect.element(page.getByText('Sem rede.')).toBeVisible();
  await expect.element(page.getByLabelText('UF')).toHaveValue('GO');

  onSaveProfile.mockResolvedValueOnce({ ok: true, message: 'Perfil atualizado!' });
  await page.getByRole('button', { name: 'Salvar' }).click();
  await expect.element(page.getByText('Perfil atualizado!')).toBeVisible();
  await page.getByRole('button', { name: 'Editar perfil' }).click();
  // The screen is still given the old profile, so a new edit starts from that and no longer from
  // the saved copy.
  await expect.element(page.getByLabelText('UF')).toHaveValue('');
});

test('the deletion request is a mail that names the account', async () => {
  await showAccount(vi.fn());
  await page.getByRole('button', { name: 'Solicitar exclusão de conta' }).click();
  const link = page.getByRole('link', { name: 'Enviar solicitação por e-mail' });
  await expect.element(link).toHaveAttribute('href', expect.stringContaining('ana%40x.example'));
  await page.getByRole('button', { name: 'Cancelar' }).click();
  expect(page.getByRole('dialog').elements()).toHaveLength(0);
});

test('what was typed into the profile waits for its user when the screen is left', async () => {
  const first = await showAccount(vi.fn());
  await page.getByRole('button', { name: 'Editar perfil' }).click();
  await page.getByLabelText('Empresa').fill('Terra Boa');
  await first.unmount();

  // Another user must not get the draft: the screen opens with the edit button, not in editing.
  const other = await showAccount(vi.fn(), 'rui@x.example');
  await expect.element(page.getByRole('button', { name: 'Editar perfil' })).toBeVisible();
  await other.unmount();

  // Takes the resolve function of the pending save, so that the test can type before the save
  // ends.
  let answer = (_: AuthResult) => {};
  const again = await showAccount(() => new Promise((resolve) => (answer = resolve)));
  await expect.element(page.getByLabelText('Empresa')).toHaveValue('Terra Boa');
  await page.getByRole('button', { name: 'Salvar' }).click();
  await page.getByLabelText('Empresa').fill('Terra Boa Ltda');
  answer({ ok: true, message: 'Perfil atualizado!' });
  await expect.element(page.getByText('Perfil atualizado!')).toBeVisible();
  // The save took Terra Boa; the longer text came after it and must survive the success.
  await expect.element(page.getByLabelText('Empresa')).toHaveValue('Terra Boa Ltda');

  // Cancelling drops the draft, so the next visit doesn't open in editing.
  await page.getByRole('button', { name: 'Cancelar' }).click();
  await again.unmount();
  await showAccount(vi.fn());
  await expect.element(page.getByRole('button', { name: 'Editar perfil' })).toBeVisible();
});

test('what is typed while the profile is being saved stays, also on a full device', async () => {
  // Writing to storage fails as on a full device, so what is typed has to last without it.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError');
  });
  // Restores setItem even when the test fails, since the mock sits on a prototype that other tests
  // share.
  onTestFinished(() => void vi.restoreAllMocks());
  const answer = Promise.withResolvers<AuthResult>();
  await showAccount(() => answer.promise);
  await page.getByRole('button', { name: 'Editar perfil' }).click();
  await page.getByLabelText('Empresa').fill('Terra Boa');
  await page.getByRole('button', { name: 'Salvar' }).click();
  await page.getByLabelText('Cidade').fill('Mineiros');
  answer.resolve({ ok: true, message: 'Perfil atualizado!' });
  await expect.element(page.getByText('Perfil atualizado!')).toBeVisible();
  await expect.element(page.getByLabelText('Cidade')).toHaveValue('Mineiros');

  // The promise is already resolved, so this save succeeds at once; nothing was typed meanwhile,
  // and editing ends.
  await page.getByRole('button', { name: 'Salvar' }).click();
  await expect.element(page.getByRole('button', { name: 'Editar perfil' })).toBeVisible();
});
