import type { MapGroups } from './groups';

/** The tools that the home screen leads to: the map highlights their button and says what to do next. */
export type SoughtTool = 'property-search' | 'cad' | 'division' | 'plan' | 'navigate';

/** Navigating needs no such hint: the map opens in that mode. */
const hints: Readonly<Record<Exclude<SoughtTool, 'navigate'>, (map: MapGroups) => string>> = {
  'property-search': () => 'Toque em “Buscar imóvel”, marcado acima, e abra a sua fazenda',
  cad: () => 'Vá até o lugar do desenho e toque em “Modo CAD”, marcado acima',
  division: ({ area }) =>
    area.vertices.length < 3
      ? 'Desenhe a área a dividir: toque em cada canto; depois, em “Dividir”, marcado acima'
      : 'Toque em “Dividir”, marcado acima',
  plan: () => 'Vá até o imóvel e toque em “Planta”, marcado acima, para escolher a imagem',
};

export function describeSoughtTool(map: MapGroups): string | undefined {
  const { sought } = map.mode;
  return sought && sought !== 'navigate' ? hints[sought](map) : undefined;
}
