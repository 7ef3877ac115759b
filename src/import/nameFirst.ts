const mostNamed = 5;

/** "A, B, C, D, E e mais 12": enough for users to find them in their file. */
export function nameFirst(names: readonly string[]): string {
  const more = names.length - mostNamed;
  return `${names.slice(0, mostNamed).join(', ')}${more > 0 ? ` e mais ${more}` : ''}`;
}
