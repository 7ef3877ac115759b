import { findPublicLayer } from '../publicLayers';
import type { PropertySearchResult, SearchedRegistry } from './searchHits';
import { isPropertyCode, leastSearchedLetters, type SearchFilter, type SearchIntent } from './searchIntent';
import { leaveOutPersonNumbers, nameTokens } from './searchText';

export const searchFilters: readonly { filter: SearchFilter; label: string }[] = [
  { filter: 'all', label: 'Todos' },
  { filter: 'car', label: 'CAR' },
  { filter: 'sigef', label: 'SIGEF' },
  { filter: 'embargo', label: 'Embargo' },
  { filter: 'iterpa', label: 'Glebas PA' },
];

export function describeHitKind(source: string): { label: string; color: string } {
  return findPublicLayer(source) ?? { label: source, color: '#60a5fa' };
}

const registryNames: Readonly<Record<SearchedRegistry, string>> = {
  car: 'CAR',
  sigef: 'SIGEF',
  iterpa: 'glebas do Pará',
  embargo: 'embargos do IBAMA',
};

/** What the sheet says over the found properties; none when there is nothing to add. */
export function describeSearchResult(
  { status, capped, isFromPackages }: PropertySearchResult,
  text: string,
  /** There is a network, and field mode leaves it alone. */
  isHeldBack = false,
): string | undefined {
  const searched = leaveOutPersonNumbers(text);
  // A number that nobody was asked for: nothing is denied.
  if (text.trim() && !searched && (status === 'invalid' || status === 'not_found')) return undefined;
  switch (capped ? 'too_many' : status) {
    case 'unavailable':
      return isHeldBack
        ? 'Nada encontrado nos pacotes deste aparelho. Desative o modo campo para buscar na internet.'
        : 'A busca não está disponível agora. Tente de novo com internet.';
    case 'invalid':
      // "Fazenda" alone is no name.
      if (/\p{L}{4}/u.test(searched) && nameTokens(searched).length === 0) {
        return `“${searched}” está em muitos nomes. Digite também o nome do imóvel.`;
      }
      return `Código inválido ou texto muito curto. Use ao menos ${leastSearchedLetters} caracteres úteis.`;
    case 'not_found': {
      const place = isFromPackages ? ' nos pacotes deste aparelho' : '';
      return `Nenhum imóvel encontrado para “${searched}”${place}.`;
    }
    case 'too_many':
      return 'Muitos resultados. Adicione o município/UF ou mais palavras do nome.';
    default:
      return undefined;
  }
}

/** The registries that the search should have asked and couldn't, and what none of them is asked for. */
export function describeUnread(
  { status, unread, intent, items }: PropertySearchResult,
  text: string,
): string | undefined {
  const searched = leaveOutPersonNumbers(text);
  const isOfProperty = isPropertyCode(intent);
  const isAskable = (registry: SearchedRegistry) => registry !== 'embargo' || (searched && !isOfProperty);
  const failed = status === 'invalid' ? [] : unread.filter(isAskable);
  const texts = [
    failed.length > 0 &&
      `Não verificado agora: ${failed.map((registry) => registryNames[registry]).join(', ')}.`,
    isOfProperty &&
      unread.includes('embargo') &&
      'Embargos não têm este código: busque-os pelo nome, pelo município ou pelo nº do TAD.',
    // A property that was found by such a number has it as its code.
    searched !== text.trim() &&
      (searched || items.length === 0) &&
      'CPF e CNPJ não são buscados: use o nome, o município ou o nº do TAD.',
  ];
  return texts.filter(Boolean).join(' ') || undefined;
}

/** What came of the last search. */
export interface SearchOutcome {
  answer?: { searched: string; result: PropertySearchResult };
  /** It looked in more registries than were chosen. */
  widening?: string;
  /** Why it, or the hit that was picked, led to nothing. The former answer stays, and must not pass for this one's. */
  failure?: string;
}

interface SearchNotice {
  tone: 'info' | 'neutral' | 'warn';
  text: string;
}

/** Everything that stands over the found properties. */
export function listSearchNotices(
  { answer, widening, failure }: SearchOutcome,
  isHeldBack: boolean,
): SearchNotice[] {
  const { searched = '', result } = answer ?? {};
  const notices: [tone: SearchNotice['tone'], text?: string][] = [
    ['info', widening],
    [
      result?.status === 'not_found' ? 'neutral' : 'warn',
      result && describeSearchResult(result, searched, isHeldBack),
    ],
    ['warn', result && describeUnread(result, searched)],
    ['warn', failure],
  ];
  return notices.flatMap(([tone, text]) => (text ? { tone, text } : []));
}

export function describeWidening(intent: SearchIntent): string {
  return `Código ${intent === 'car_code' ? 'CAR' : 'SIGEF'} detectado — busquei em Todos.`;
}
