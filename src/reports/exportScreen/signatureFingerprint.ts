import type { MemorialModel, PropertyInfo } from '../../core/records';

/** Changes with every fact that a signer vouches for; a signature given for another one no longer holds. */
export function computeSignatureFingerprint(
  { area, perimeter, vertices }: MemorialModel,
  { proprietario, matricula, tecnico, crea, art }: PropertyInfo,
): string {
  const texts = [proprietario, matricula, tecnico, crea, art].map((text) => text ?? '');
  const positions = vertices.map(({ e, n, h }) => [e, n, h].map((metres) => metres.toFixed(3)).join(','));
  return [...texts, area.toFixed(4), perimeter.toFixed(4), vertices.length, positions.join('|')].join('§');
}
