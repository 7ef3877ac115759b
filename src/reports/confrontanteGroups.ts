import type { DocumentSegment } from '../core/memorial/documentContext';
import { isNonBlank, removeAccents } from '../core/texts';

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

const riverWord =
  /^(?:a )?(?:margem (?:direita|esquerda) d[oe] )?(?:rio|riberao|ribeirao|corrego|riacho|arroio|igarape|regato|sanga)(?: |$)/;
const joining = /^d[aeo]?s?$/;
/** "Santa Rita", "sem nome". */
const oftenFirst = /^(?:aguas?|barra|boa|bom|olho|pedra|santa|santo|sao|sem)$/;
/** "Pardo Pequeno". */
const oftenLast =
  /^(?:acu|branc[ao]|fund[ao]|grande|mirim|nov[ao]|pequen[ao]|pret[ao]|sec[ao]|velh[ao]|verde|vermelh[ao])$/;
const company =
  /^(?:agro|aliment|constru|empreend|energ|imobili|industr|invest|minera|particip|transport)|^(?:eireli|epp|ltda|me|sa)$/;

const simplify = (nome: string) => removeAccents(nome).trim().toLowerCase();

/** Whether a name begins with a river, which may stand before the neighbour beyond it: "Rio Claro, Ana Lima". */
export const beginsWithRiver = (nome: string) => riverWord.test(simplify(nome));

/**
 * Whether the neighbour is a river or the like, for which nobody can sign. Farms, companies and towns are named after
 * rivers, and the owner beyond one is written behind its name, so any additional word makes it a neighbour: an empty
 * place to sign does less harm than a missing one.
 */
export function isWatercourse({ nome, segmentos }: Pick<ConfrontanteGroup, 'nome' | 'segmentos'>): boolean {
  const name = simplify(nome);
  if (!riverWord.test(name) || segmentos.some((side) => isNonBlank(side.neighborMatricula))) return false;
  const words = name
    .replace(riverWord, '')
    .split(/[\s'’]+/)
    .filter((word) => word && !joining.test(word));
  if (oftenFirst.test(words[0] ?? '')) words.shift();
  if (oftenLast.test(words.at(-1) ?? '')) words.pop();
  return words.length <= 1 && words.every((word) => /^[a-z]+$/.test(word) && !company.test(word));
}
