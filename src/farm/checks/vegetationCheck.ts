/*
 * Raises news when a farm's NDVI falls sharply between two answers; each answer becomes the value
 * that the next is measured against.
 */
import { formatDecimal } from '../../core/format';
import type { SourceCheck } from './sourceCheck';

/** Below it a field may simply lie fallow. */
const leastGreen = 0.4;
const sharpDrop = 0.7;

export const vegetationCheck: SourceCheck = {
  source: 'INPE Brazil Data Cube',
  logName: 'NDVI',
  async check(farm, { fetchNdvi }) {
    const answer = await fetchNdvi?.(farm);
    // Tests the answer object and not its number, so an NDVI of 0 still gets compared.
    if (!answer) return answer === null ? 'failed' : 'not-asked';
    const { ndviUltimo: before } = farm.snapshot;
    const now = answer.ultimo;
    // From 0.6 the limit is 0.42: 0.41 is news, 0.45 isn't. A first answer has nothing before it
    // and raises none.
    const hasDropped = before !== undefined && before > leastGreen && now < sharpDrop * before;
    return {
      news: hasDropped
        ? [
            {
              kind: 'ndvi',
              severity: 'atencao',
              titulo: 'Queda acentuada de vigor da vegetação (NDVI)',
              detalhe: `A média do NDVI no imóvel caiu de ${formatDecimal(before, 2)} para ${formatDecimal(now, 2)}.`,
            },
          ]
        : [],
      seen: { ndviUltimo: now },
    };
  },
};
