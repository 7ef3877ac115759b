import type { DocumentSegment } from '../core/documentContext';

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
        nome: nome || 'Confrontante não informado',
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

const watercourse =
  /^(a )?(margem (direita|esquerda) d[oe] )?(rio|riberao|ribeirao|corrego|riacho|arroio|igarape|regato|sanga)\b/;
/** Words that make a name like "Rio Doce" a farm's or a company's. */
const owner =
  /\b(ltda|s\/?a|eireli|me|epp|fazenda|sitio|chacara|lote|gleba|matricula|cpf|cnpj|agro\w*|empreend\w*|participac\w*|imobiliari\w*|associacao|cooperativa)\b/;

/** Whether nobody can sign for the other side of the boundary. */
export function isWatercourse(neighbour: string): boolean {
  const name = neighbour.normalize('NFD').replace(/\p{M}/gu, '').trim().toLowerCase();
  return watercourse.test(name) && !owner.test(name);
}
