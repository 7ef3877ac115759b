/*
 * Runs the account screens in a real browser, with mocks in place of the account operations. Each
 * test types and presses as a user would, then checks what the mock received and what the screen
 * shows. Together they pin down what is easily broken: when a button is locked, what stays typed
 * after a failure, and that a screen leaves only once.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { type AuthResult, invalidRecoveryLinkMessage, linkRefusal } from '../authResult';
import { OnboardingProfileScreen } from '../profile/OnboardingProfileScreen';
import { loadProfileDraft } from '../profile/saveUserProfile';
import { emptyUserProfile } from '../profile/userProfile';
import { ForgotPasswordScreen } from './ForgotPasswordScreen';
import { LoginScreen } from './LoginScreen';
import { ResetPasswordScreen } from './ResetPasswordScreen';
import { SignupScreen } from './SignupScreen';

// Two tests replace the timers; restoring them here works even if such a test fails halfway.
afterEach(() => vi.useRealTimers());

/**
 * New mocks on each call, so no test sees the calls of another. A screen just ignores the ones it
 * has no use for.
 */
const actions = () => ({ onBack: vi.fn(), onLogin: vi.fn(), onForgot: vi.fn(), onSignup: vi.fn() });
/**
 * The unused parameter lets the tests check the arguments of a call. A single answer can be
 * replaced with a `Once` method, after which this one applies again.
 */
const answering = (result: AuthResult) => vi.fn(async (..._: unknown[]) => result);
/**
 * `exact` matters: `Senha` would otherwise find `Confirmar senha` too.
 */
const field = (label: string) => page.getByLabelText(label, { exact: true });
/**
 * Exact as well, since `Reenviar instruções` contains `enviar instruções`.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('signing in sends what was typed, keeps it after a failure and waits after a success', async () => {
  const onSignIn = answering({ ok: false, message: 'Recusado.' });
  await render(<LoginScreen {...actions()} onSignIn={onSignIn} notice="Entre para continuar." />);
  // Blanks don't count as an address, while the blank password below is a valid one: the address
  // alone keeps the button locked.
  await field('E-mail').fill('  ');
  await field('Senha').fill(' ');
  await expect.element(button('Entrar')).toBeDisabled();
  // A disabled button also stops the enter key from sending the form.
  await userEvent.keyboard('{Enter}');
  expect(onSignIn).not.toHaveBeenCalled();

  await field('E-mail').fill('ana@x.example');
  await userEvent.keyboard('{Enter}');
  // The blank arrives untrimmed, and pressing enter sends only one request.
  expect(onSignIn).toHaveBeenCalledExactlyOnceWith('ana@x.example', ' ');
  await expect.element(page.getByText('Recusado.')).toBeVisible();

  // A promise that rejects, instead of an answer that says no, must also end in a message and a
  // usable button.
  onSignIn.mockRejectedValueOnce(new Error('chunk not loaded'));
  await button('Entrar').click();
  await expect.element(page.getByText('Não foi possível concluir agora.')).toBeVisible();

  onSignIn.mockResolvedValueOnce({ ok: true, message: '', hasSession: true });
  await button('Entrar').click();
  // Still busy after the answer has come, because this screen doesn't release the button after a
  // success.
  await expect.element(button('Entrando…')).toBeDisabled();
});

test('signing up compares the passwords and stays to show that a mail was sent', async () => {
  const onSignUp = answering({ ok: true, hasSession: false, message: 'Confirme o e-mail.' });
  await render(<SignupScreen {...actions()} onSignUp={onSignUp} />);
  await field('Nome').fill('Ana');
  await field('E-mail').fill('ana@x.example');
  // Five characters are one too few; the sixth, typed below, enables the button although the
  // confirmation is still empty.
  await field('Senha').fill('12345');
  await expect.element(button('Criar conta grátis')).toBeDisabled();
  await field('Senha').fill('123456');
  await button('Criar conta grátis').click();
  await expect.element(page.getByText('As senhas não conferem.')).toBeVisible();
  // The comparison happens on the device, before anything is sent.
  expect(onSignUp).not.toHaveBeenCalled();

  await field('Confirmar senha').fill('123456');
  await button('Criar conta grátis').click();
  await expect.element(page.getByText('Confirme o e-mail.')).toBeVisible();
  expect(onSignUp).toHaveBeenCalledWith({ name: 'Ana', email: 'ana@x.example', password: '123456' });
  // Without a session the user stays here, so the form has to be usable again and keep its
  // entries.
  await expect.element(button('Criar conta grátis')).toBeEnabled();
  await expect.element(field('Nome')).toHaveValue('Ana');
});

test('an address typed at the sign-in needs no typing again for a new password', async () => {
  const login = await render(<LoginScreen {...actions()} onSignIn={answering({ ok: true, message: '' })} />);
  await field('E-mail').fill('rui@x.example');
  // Removing the first screen shows that the address is kept outside the component.
  await login.unmount();
  await render(
    <ForgotPasswordScreen
      {...actions()}
      onSubmit={answering({ ok: true, message: 'Se estiver cadastrado…' })}
    />,
  );
  await expect.element(field('E-mail')).toHaveValue('rui@x.example');
});

test('a reset mail can be asked for again after a minute', async () => {
  const onSubmit = answering({ ok: true, message: 'Se estiver cadastrado…' });
  await render(<ForgotPasswordScreen {...actions()} onSubmit={onSubmit} />);
  await field('E-mail').fill('ana@x.example');
  // Replaced before the click, as the countdown sets its first timer after the answer. Only these
  // two functions are faked; the rest of the clock goes on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await button('Enviar instruções').click();
  await expect.element(button('Reenviar em 0:60')).toBeDisabled();
  const pass = async (seconds: number) => {
    // Goes second by second because each timer is set only after the previous tick has been
    // rendered. One big jump could find just a single timer to fire.
    for (let second = 0; second < seconds; second += 1) await vi.advanceTimersByTimeAsync(1000);
  };
  // 60 − 53 leaves 7, which also checks the padding to two digits.
  await pass(53);
  await expect.element(button('Reenviar em 0:07')).toBeVisible();
  // The last 7 seconds bring the count to 0 and free the button.
  await pass(7);
  await button('Reenviar instruções').click();
  expect(onSubmit).toHaveBeenCalledTimes(2);
});

/**
 * Both fields get the same text unless a test wants them to differ.
 */
async function typeNewPassword(password: string, confirmation = password) {
  await field('Nova senha').fill(password);
  await field('Confirmar nova senha').fill(confirmation);
}

test('a new password has to be strong and typed twice alike; then the program goes on once', async () => {
  const onSubmit = answering({ ok: false, message: 'Falhou.' });
  const onDone = vi.fn();
  await render(<ResetPasswordScreen onSubmit={onSubmit} onDone={onDone} />);
  // Long enough to be rated, but too weak to be accepted, even though both entries match.
  await typeNewPassword('abcdefgh');
  await expect.element(page.getByText('Força: Fraca')).toBeVisible();
  await expect.element(button('Atualizar senha')).toBeDisabled();
  // Long and mixed enough for the bar, but known to everybody.
  await typeNewPassword('Velunor123');
  // A medium rating and a refusal appear together, as the two are judged separately.
  await expect.element(page.getByText('Força: Média')).toBeVisible();
  await expect.element(page.getByText('Essa senha é muito comum.')).toBeVisible();
  // The phrase itself is acceptable, so only the differing confirmation locks the button here.
  await typeNewPassword('uma frase longa', 'uma frase');
  await expect.element(page.getByText('As senhas não conferem.')).toBeVisible();
  await expect.element(button('Atualizar senha')).toBeDisabled();
  await typeNewPassword('uma frase longa');
  await button('Atualizar senha').click();
  await expect.element(page.getByText('Falhou.')).toBeVisible();

  // The screen leaves by itself after a moment.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Replaces just the next answer; the attempt above got the failing one and left the form in
  // place.
  onSubmit.mockResolvedValueOnce({ ok: true, message: '' });
  await button('Atualizar senha').click();
  // Leaves by the button while the timer of two seconds is still pending.
  await button('Ir para o login').click();
  await expect.poll(() => onDone.mock.calls).toHaveLength(1);
  // A minute is far beyond that delay: a timer that was not cleared would have called `onDone`
  // again by now.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(onDone).toHaveBeenCalledOnce();
});

test('a used reset link leads to a new request', async () => {
  const onRequestNewReset = vi.fn();
  // Here the link is found to be refused only when the password is sent, so the screen has to
  // change from the form to the notice.
  const onSubmit = answering(linkRefusal);
  await render(
    <ResetPasswordScreen onSubmit={onSubmit} onDone={vi.fn()} onRequestNewReset={onRequestNewReset} />,
  );
  await typeNewPassword('uma frase longa');
  await button('Atualizar senha').click();
  await expect.element(page.getByText(invalidRecoveryLinkMessage)).toBeVisible();
  await button('Solicitar nova recuperação').click();
  expect(onRequestNewReset).toHaveBeenCalledOnce();
});

test('a reset link that the address calls used asks for no password first', async () => {
  // Without `onRequestNewReset` the notice must still appear, and the form must not be rendered at
  // all.
  await render(<ResetPasswordScreen isLinkRefused onSubmit={vi.fn()} onDone={vi.fn()} />);
  await expect.element(page.getByText(invalidRecoveryLinkMessage)).toBeVisible();
  await expect.element(field('Nova senha')).not.toBeInTheDocument();
});

test('the first profile keeps the name and takes a state of two capitals', async () => {
  const onSave = answering({ ok: false, message: 'Falhou.' });
  const initialProfile = { ...emptyUserProfile, name: 'Ana' };
  const props = { email: 'ana@x.example', initialProfile, onSave, onSkip: vi.fn() };
  await render(<OnboardingProfileScreen {...props} />);
  // The blank is dropped, the rest cut to two letters and capitalized: ` goi` becomes `GO`.
  await field('UF').fill(' goi');
  await button('Continuar para o Velunor').click();
  // Whatever wasn't touched is sent as well: the name as it was given and the other fields empty.
  expect(onSave).toHaveBeenCalledExactlyOnceWith({ ...initialProfile, uf: 'GO' });
  await expect.element(page.getByText('Falhou.')).toBeVisible();
  // A refused save must not cost the user the entries: they stay stored under this address.
  expect(loadProfileDraft('ana@x.example')).toEqual({ ...initialProfile, uf: 'GO' });
});
