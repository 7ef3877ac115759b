const recoveryPaths = ['/auth/redefinir-senha', '/reset-password'];

/** Whether the program was opened from a password-reset link. */
export function isPasswordRecoveryUrl({ pathname, hash }: Pick<Location, 'pathname' | 'hash'>): boolean {
  const path = pathname.replace(/\/+$/, '');
  return recoveryPaths.some((ending) => path.endsWith(ending)) || hash.includes('type=recovery');
}
