/** The first fragment found in the substance decides. */
const mineralFamilies: [RegExp, string][] = [
  [/OURO/, 'Ouro'],
  [/DIAMANTE/, 'Diamante'],
  [/TIT[ÂA]NIO|ILMENITA|RUTILO/, 'Titânio'],
  [/FERRO/, 'Ferro'],
  [/COBRE/, 'Cobre'],
  [/N[ÍI]QUEL/, 'Níquel'],
  [/MANGAN[ÊE]S/, 'Manganês'],
  [/CASSITERITA|ESTANHO/, 'Estanho'],
  [/AREIA/, 'Areia'],
  [/CASCALHO/, 'Cascalho'],
  [/ARGILA/, 'Argila'],
  [/CALC[ÁA]RIO/, 'Calcário'],
  [/GRANITO/, 'Granito'],
  [/FOSFATO/, 'Fosfato'],
  [/QUARTZO/, 'Quartzo'],
  [/TERRAS RARAS/, 'Terras raras'],
  [/L[ÍI]TIO/, 'Lítio'],
  [/BAUXITA|ALUM[ÍI]NIO/, 'Alumínio'],
];

/** The families that draw prospectors. */
export const highlightedMineralFamilies: readonly string[] = [
  'Ouro',
  'Diamante',
  'Titânio',
  'Terras raras',
  'Lítio',
];

/** What a claimed substance belongs to; one that isn't listed is a family of its own. */
export function mineralFamily(substance: string): string {
  const upper = substance.toUpperCase();
  const known = mineralFamilies.find(([fragment]) => fragment.test(upper))?.[1];
  const text = substance.trim();
  return known ?? text.charAt(0).toUpperCase() + text.slice(1).toLowerCase();
}
