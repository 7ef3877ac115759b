/** Such as "al_mjx2k9f1_8sd2k": what it is for, when it was made, and letters that tell it from others of that moment. */
export function newId(prefix: string, letters = 5): string {
  const random = Math.random()
    .toString(36)
    .slice(2, 2 + letters);
  return `${prefix}_${Date.now().toString(36)}_${random.padEnd(letters, '0')}`;
}
