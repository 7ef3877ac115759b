import type { DocumentSegment } from '../core/documentContext';

export const unnamedNeighbour = 'Confrontante não informado';

/** The sides that the property shares with one neighbour. */
export interface ConfrontanteGroup {
  nome: string;
  informado: boolean;
  segmentos: DocumentSegment[];
  /** Metres. */
  extensao: number;
}

/** One group a neighbour, in the order of the perimeter; every side without a neighbour stands alone. */
export function groupConfrontantes(sides: readonly DocumentSegment[]): ConfrontanteGroup[] {
  const groups: ConfrontanteGroup[] = [];
  const groupByName = new Map<string, ConfrontanteGroup>();
  for (const side of sides) {
    const nome = side.confrontante.trim();
    // The same name can come with its accents apart, or with other blanks.
    const key = nome.normalize('NFC').replace(/\s+/g, ' ').toLocaleUpperCase('pt-BR');
    let group = groupByName.get(key);
    if (!group) {
      group = {
        nome: nome || unnamedNeighbour,
        informado: nome !== '',
        segmentos: [],
        extensao: 0,
      };
      groups.push(group);
      if (nome) groupByName.set(key, group);
    }
    group.segmentos.push(side);
    group.extensao += side.distance;
  }
  return groups;
}

/** The sides whose neighbour nobody named yet. */
export function countBlankNeighbours({
  segments,
}: {
  segments: readonly { confrontante: string }[];
}): number {
  return segments.filter(({ confrontante }) => !confrontante.trim()).length;
}
