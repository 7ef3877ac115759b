interface AskedSource {
  name: string;
  /** What the dossier has of it. */
  key: 'mineracao' | 'clima' | 'solo' | 'aptidao' | 'queimadas' | 'armazens';
  /** Has new data every day. */
  isDaily?: true;
}

/** Who is asked about a farm, in the order in which documents name them. */
export const askedSources: readonly AskedSource[] = [
  { name: 'ANM/SIGMINE', key: 'mineracao', isDaily: true },
  { name: 'NASA POWER', key: 'clima' },
  { name: 'ISRIC SoilGrids', key: 'solo' },
  { name: 'Embrapa GeoInfo', key: 'aptidao' },
  { name: 'INPE TerraBrasilis', key: 'queimadas' },
  { name: 'CONAB', key: 'armazens' },
];

/** All of them in one sentence; `daily` follows those with new data every day. */
export const nameAskedSources = (separator: string, daily: string): string =>
  askedSources.map(({ name, isDaily }) => (isDaily ? name + daily : name)).join(separator);

export const dossierSourcesLine = `Fontes: ${nameAskedSources(' · ', ' (diário)')} — dados públicos oficiais.`;
