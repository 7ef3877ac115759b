/** Up to two initials for the avatar, from the name or else the e-mail. */
export function profileInitials(name: string, email: string | null | undefined): string {
  const [first = '', second = ''] = (name.trim() || email || '').split(/[\s@.]+/).filter(Boolean);
  const initials = [first, second].map((part) => [...part][0] ?? '').join('');
  return initials.toUpperCase() || 'VL';
}
