const fold = (text: string) => ` ${text.toLocaleLowerCase('pt-BR')} `;

/** What a button is called aloud. Who steers by voice says the words that the button shows: the name has to contain them. */
export function spokenName(shown: string, name: string): string {
  return fold(name).includes(fold(shown)) ? name : `${shown}: ${name}`;
}
