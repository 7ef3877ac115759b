const fold = (text: string) => text.toLocaleLowerCase('pt-BR');

/** What a button is called aloud. Who steers by voice says the word that the button shows: the name has to contain it. */
export function spokenName(shown: string, name: string): string {
  return fold(name).includes(fold(shown)) ? name : `${shown}: ${name}`;
}
