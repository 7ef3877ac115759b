import { parseTypedNumber } from '../core/typedNumber';

/** Hectares as a source declares them, above 0. Brazilian tables write them with a comma: 12,5 ha are not 12. */
export function readStatedHectares(value: unknown): number | undefined {
  const area = parseTypedNumber(String(value ?? ''));
  return Number.isFinite(area) && area > 0 ? area : undefined;
}
