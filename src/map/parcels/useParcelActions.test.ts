/*
 * Runs the property lookup for one clearing against registry answers held in a map that the mocked
 * module reads. Each case fills that map anew, then compares the result with a feature or with the
 * sentence that explains its absence.
 */
import { expect, test, vi } from 'vitest';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { squareRing } from '../../temporal/review/survey.testkit';
import { findPropertyUnder } from './useParcelActions';

const answers = new Map<string, { state: string; features: PublicFeature[] }>();
// Vitest hoists this call above the imports; that works because the map is read only when a lookup
// runs.
vi.mock('../../registries/askRegistries', () => ({
  askRegistries: async (_work: string, _base: string, layerId: string) => answers.get(layerId),
}));

const area = (sourceId: string, west: number, size = 0.01) =>
  ({
    id: `${sourceId} ${west}`,
    sourceId,
    geometry: { type: 'Polygon', coordinates: [squareRing(west, -2, size)] },
  }) as PublicFeature;

/** A third of it lies on the western farm. */
const clearing = area('prodes-desmatamento', -48.001, 0.003);
/**
 * They meet at -48. The clearing runs from -48.001 to -47.998, so 0.001 of its width is on the
 * western farm and 0.002 on the eastern.
 */
const [west, east] = [area('car-area-imovel', -48.01), area('car-area-imovel', -48)];
const [embargo, own] = [area('ibama-embargo', -48.001), area('imported-survey', -48)];

test.each<[string, PublicFeature[], PublicFeature[] | undefined, PublicFeature | RegExp]>([
  ['the user’s own of those that were tapped', [clearing, embargo, west, own], [], own],
  ['a registry’s', [clearing, embargo, west], [], west],
  ['the one with most of the clearing, where none was tapped', [clearing, embargo], [west, east], east],
  ['none where the registries have none', [clearing], [], /não têm imóvel nesta área/],
  ['nothing denied where they can’t be read', [clearing], undefined, /Não foi possível procurar/],
])('a clearing’s property: %s', async (_, tapped, published, expected) => {
  for (const id of ['car-area-imovel', 'sigef-parcela', 'sigef-snci']) {
    // An id without an entry would count as unread, and the case with no property would get the
    // other sentence.
    answers.set(id, {
      state: published ? 'complete' : 'failed',
      features: id.startsWith('car') ? (published ?? []) : [],
    });
  }
  const found = await findPropertyUnder(clearing, tapped);
  if (expected instanceof RegExp) expect(found).toMatch(expected);
  else expect(found).toBe(expected);
});
