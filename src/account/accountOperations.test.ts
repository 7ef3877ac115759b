/*
 * Checks which sentence or result the user gets for each kind of backend reply, and the small
 * functions for profile, initials, reset addresses and the deletion mail. The backend is replaced
 * by an object with two mocked auth calls; a test first sets what the call resolves to and then
 * runs the real operation on it. The tests of plain functions need no backend.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { requestPasswordReset, updatePassword } from './accountOperations';
import { translateAuthError } from './authResult';
import { profileInitials } from './profile/AccountScreen';
import { buildAccountDeletionMailto } from './profile/DeletionSheet';
import { saveUserProfile } from './profile/saveUserProfile';
import { emptyUserProfile, profileFromUserMetadata } from './profile/userProfile';
import { isPasswordRecoveryUrl } from './sessionLink';

/**
 * vi.mock is moved above the imports, so its factory must not read these two while it runs. The
 * getBackend in it reads them only when called, and by then they exist.
 */
const resetPasswordForEmail = vi.fn();
const updateUser = vi.fn();
vi.mock(import('../platform/backend/backend'), async (original) => ({
  ...(await original()),
  // The stub has only the two calls used here; the cast lets it pass for a whole client.
  getBackend: () => Promise.resolve({ auth: { resetPasswordForEmail, updateUser } }) as never,
}));

// Gives the real navigator back, so an offline case does not leak into the next test.
afterEach(() => vi.unstubAllGlobals());

// Status 0 means that nobody answered, and only then does navigator.onLine choose between the two
// sentences. A 429 is an answer, so it counts even when the device claims to be offline.
test.each([
  [false, 0, 'Sem internet'],
  [true, 0, 'Não foi possível concluir agora'],
  // A device can be wrong about its network.
  [false, 429, 'Muitas tentativas'],
])('a profile that is refused, online: %s, with status %i', async (onLine, status, expected) => {
  vi.stubGlobal('navigator', { onLine });
  updateUser.mockResolvedValue({ error: { message: 'Failed to fetch', status } });
  expect((await saveUserProfile(emptyUserProfile)).message).toContain(expected);
});

// Only the missing network may show. If the 429 came through, the reply would differ between
// addresses and tell which ones have an account.
test.each([
  ['sent', null, true],
  ['refused, as for some addresses only', { message: 'rate limit', status: 429 }, true],
  ['not sent for want of a network', { message: 'Failed to fetch', status: 0 }, false],
])('a reset request that was %s', async (_, error, ok) => {
  resetPasswordForEmail.mockResolvedValue({ data: {}, error });
  expect((await requestPasswordReset('ana@x.example')).ok).toBe(ok);
});

// The code and its reasons are looked at before the text. With "characters" alone the length is
// fine, so the advice is to mix; with "length" the general translation answers, naming this
// program's minimum of 8 and not the 10 in the message. The last row mentions a session, which
// makes it a matter of the link.
test.each([
  ['New password should be different from the old password.', 'same_password', undefined, 'igual à atual'],
  ['Password should contain at least one character of each', 'weak_password', ['characters'], 'Misture'],
  ['Password should be at least 10 characters', 'weak_password', ['length'], 'pelo menos 8 caracteres'],
  ['Auth session missing!', undefined, undefined, 'Link inválido ou expirado'],
])('a new password that is refused with "%s"', async (message, code, reasons, expected) => {
  updateUser.mockResolvedValue({ error: { message, status: 422, code, reasons } });
  expect((await updatePassword('uma frase muito longa')).message).toContain(expected);
});

// Some rows fix the order of the checks. The first speaks of a password length, but its 429 wins.
// The fifth contains "invalid" and "email" too, yet must get the password sentence, so that check
// has to come before the one for addresses.
test.each([
  ['Password should be at least 6 characters', 429, 'Muitas tentativas'],
  ['Invalid login credentials', 400, 'E-mail ou senha incorretos'],
  ['A user with this email address has already been registered', 422, 'já está cadastrado'],
  ['Email not confirmed', 400, 'Confirme seu e-mail'],
  ['Invalid password for this email: it should be longer', 422, 'pelo menos 8 caracteres'],
  ['Unable to validate email address: invalid format', 400, 'E-mail inválido'],
  ['Failed to fetch', 0, 'Não foi possível concluir agora'],
])('"%s" with status %i becomes a Portuguese sentence', (message, status, expected) => {
  expect(translateAuthError(message, status)).toContain(expected);
});

test('a profile reads only texts', () => {
  // An empty full_name gives way to name, and the number and the null are dropped, leaving those
  // fields as in the empty profile.
  const user_metadata = { full_name: '', name: 'Ana', phone: 6299, city: 'Jataí', uf: null };
  expect(profileFromUserMetadata({ user_metadata })).toEqual({
    ...emptyUserProfile,
    name: 'Ana',
    city: 'Jataí',
  });
  expect(profileFromUserMetadata(null)).toEqual(emptyUserProfile);
});

// The first two words count, not the last one: "Ana Lúcia de Sá" gives AL. A single name gives one
// letter without help from the e-mail, which is used only when the name is blank; with neither, VL
// stands in.
test.each([
  ['  Ana Lúcia de Sá ', null, 'AL'],
  ['Ana', 'x@y.z', 'A'],
  ['', 'rui.costa@x.example', 'RC'],
  [' ', null, 'VL'],
])('"%s" and %s give the initials %s', (name, email, initials) => {
  expect(profileInitials(name, email)).toBe(initials);
});

// Trailing slashes and a leading folder do not matter, but a further segment does. A hash with
// type=recovery is enough on a path that would not count by itself.
test.each([
  ['/auth/redefinir-senha//', '', true],
  ['/app/reset-password', '', true],
  ['/auth/redefinir-senha/x', '', false],
  ['/auth/redefinir-senha/x', '#access_token=a&type=recovery', true],
  ['/', '', false],
])('the address %s%s opens a password reset: %s', (pathname, hash, expected) => {
  expect(isPasswordRecoveryUrl({ pathname, hash })).toBe(expected);
});

test('the deletion mail names what is known of the account', () => {
  // Parsing the link decodes the body again, so the checks see the lines as they were written.
  const readBody = (link: string) => new URL(link).searchParams.get('body')?.split('\n');
  const link = buildAccountDeletionMailto(null, emptyUserProfile);
  // Checked on the raw link, because the parser would read a "+" as a space too and hide the
  // difference from %20.
  expect(link).toContain('?subject=Exclus%C3%A3o%20de%20conta%20Velunor&body=Solicito%20a%20exclus%C3%A3o');
  // Three lines of text, the e-mail line and three empty ones; name and company add none when
  // empty.
  expect(readBody(link)).toHaveLength(7);
  expect(readBody(link)?.[2]).toBe('E-mail da conta: (não informado)');
  // An "&" or "#" left unencoded would cut the body short at that point.
  const profile = { ...emptyUserProfile, name: 'Ana & Rui', company: 'Topo #1' };
  expect(readBody(buildAccountDeletionMailto('a@b.c', profile))?.slice(2, 5)).toEqual([
    'E-mail da conta: a@b.c',
    'Nome: Ana & Rui',
    'Empresa: Topo #1',
  ]);
});
