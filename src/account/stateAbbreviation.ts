/** What is typed into a state field, as its two capital letters. */
export function toStateAbbreviation(text: string): string {
  return text.trimStart().toUpperCase().slice(0, 2);
}
