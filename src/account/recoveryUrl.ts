const recoveryPaths = ['/auth/redefinir-senha', '/reset-password'];

/** Whether the program was opened from a password-reset link. */
export function isPasswordRecoveryUrl({ pathname, hash }: Pick<Location, 'pathname' | 'hash'>): boolean {
  const path = pathname.replace(/\/+$/, '');
  return recoveryPaths.some((ending) => path.endsWith(ending)) || hash.includes('type=recovery');
}

/** Whether the followed link was expired or used already: it opened no session, but another one may be open. */
export function isRefusedLink({ hash }: Pick<Location, 'hash'>): boolean {
  return /[#&]error(_code|_description)?=/.test(hash);
}

/** Takes the followed link out of the address: a reload would follow it again. */
export function forgetLink(): void {
  history.replaceState(history.state, '', '/');
}
