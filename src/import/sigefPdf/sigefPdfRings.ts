/*
 * Cuts the vertex rows into closed rings by following each row's end code to the start code of the
 * next. Codes are compared without regard to case or outer blanks, while messages quote them as
 * written.
 */
import { ImportParseError } from '../results';
import type { SigefVertexRow } from './sigefPdfRows';

export const normalizeVertexCode = (text: string) => text.trim().toUpperCase();

const topologyError = (message: string) => new ImportParseError('PDF_TOPOLOGY_MISMATCH', message);

/** The closed rings that the rows run through. Throws an ImportParseError where the codes do not join. */
export function splitParcelRings(rows: readonly SigefVertexRow[]): SigefVertexRow[][] {
  const rings: SigefVertexRow[][] = [];
  let ring: SigefVertexRow[] = [];
  let codes = new Set<string>();
  for (const row of rows) {
    // An empty ring counts as closed, so the very first row opens a ring in the same way as a row
    // after a finished one.
    if (isClosed(ring)) {
      ring = [];
      rings.push(ring);
      codes = new Set();
    }
    const fromCode = normalizeVertexCode(row.fromCode);
    const expected = ring.at(-1)?.toCode ?? row.fromCode;
    if (fromCode !== normalizeVertexCode(expected)) {
      throw topologyError(
        `Topologia inválida na página ${row.page}: era esperado o vértice "${expected}", mas foi encontrado "${row.fromCode}".`,
      );
    }
    // The return to the start stands only in the last row's toCode, which is not entered here, so
    // closing a ring does not count as a repeat.
    if (codes.has(fromCode)) {
      throw topologyError(
        `O vértice "${row.fromCode}" aparece mais de uma vez antes do fechamento da parcela.`,
      );
    }
    codes.add(fromCode);
    ring.push(row);
  }
  rings.forEach(refuseBrokenRing);
  return rings;
}

function refuseBrokenRing(ring: readonly SigefVertexRow[]): void {
  const [first] = ring;
  if (!first || ring.length < 3) throw topologyError('A parcela SIGEF possui menos de três vértices.');
  if (!isClosed(ring)) {
    throw topologyError(`A parcela iniciada em "${first.fromCode}" não fecha no vértice inicial.`);
  }
}

/** Whether the last row leads back to the first. Nothing is open before the first row. */
function isClosed(ring: readonly SigefVertexRow[]): boolean {
  const [first, last] = [ring[0], ring.at(-1)];
  return !first || !last || normalizeVertexCode(last.toCode) === normalizeVertexCode(first.fromCode);
}
