/*
 * Splits the vertex rows into closed rings and gives each the heading data that applies to it. The
 * rows are walked in document order, each having to start at the vertex where the previous one
 * ended; a ring that closes makes the next row begin a new parcel. A heading may serve one ring
 * only, so a second ring under it is refused rather than imported as a separate parcel.
 */
import { buildFileSlug } from '../../core/format/fileNames';
import { ImportParseError } from '../results';
import { readSigefMetadata, type SigefMetadata } from './sigefPdfMetadata';
import type { SigefVertexRow } from './sigefPdfRows';
import type { PdfTextLine } from './sigefPdfText';

export interface SigefPdfParcel {
  /**
   * Unique in the document through its running number, even if two parcels start at vertices of
   * the same code.
   */
  id: string;
  name: string;
  rows: SigefVertexRow[];
  metadata: SigefMetadata;
}

/** The parcels whose vertices the rows list, each with what the heading above it says. */
export function buildPdfParcels(
  rows: readonly SigefVertexRow[],
  pages: readonly (readonly PdfTextLine[])[],
): SigefPdfParcel[] {
  const headings = pages.map(readHeading);
  // Headings are compared by identity, one object per page. Undefined counts too, so two rings
  // without any heading are also refused.
  const seenHeadings = new Set<PageHeading | undefined>();
  return splitParcelRings(rows).map((ring, i) => {
    // Each has three rows at least.
    const { page, fromCode: firstCode } = ring[0]!;
    // Pages count from 1, so the slice ends with the page on which the ring starts.
    const heading = findLastHeading(headings.slice(0, page));
    if (seenHeadings.has(heading)) {
      throw new ImportParseError(
        'PDF_MULTIRING_UNSUPPORTED',
        'O memorial contém uma parcela com mais de um anel (exclusão ou furo interno). Esta versão não pode representar essa geometria com segurança.',
      );
    }
    seenHeadings.add(heading);
    const metadata = heading?.metadata ?? { importedSigef: {} };
    return {
      id: `pdf-${i + 1}-${buildFileSlug(firstCode)}`,
      name: metadata.prefilledInfo?.nomeImovel ?? `Parcela ${i + 1} (${firstCode})`,
      rows: ring,
      metadata,
    };
  });
}

interface PageHeading {
  /** Each parcel begins with its name; its other data may go on over the next page. */
  isParcelHeading: boolean;
  metadata: SigefMetadata;
}

const readHeading = (lines: readonly PdfTextLine[]): PageHeading => ({
  isParcelHeading: lines.some(({ text }) => /Denomina(?:ção|cao)\s*:/i.test(text)),
  metadata: readSigefMetadata(lines),
});

/**
 * A page that names a parcel wins over later pages with other data; only when none does is the
 * last page with any data used.
 */
const findLastHeading = (pages: readonly PageHeading[]) =>
  pages.findLast(({ isParcelHeading }) => isParcelHeading) ??
  pages.findLast(({ metadata }) => metadata.prefilledInfo);

export const normalizeVertexCode = (text: string) => text.trim().toUpperCase();

const topologyError = (message: string) => new ImportParseError('PDF_TOPOLOGY_MISMATCH', message);

/** The closed rings that the rows run through. Throws an ImportParseError where the codes do not join. */
export function splitParcelRings(rows: readonly SigefVertexRow[]): SigefVertexRow[][] {
  const rings: SigefVertexRow[][] = [];
  let ring: SigefVertexRow[] = [];
  let codes = new Set<string>();
  for (const row of rows) {
    if (isClosed(ring)) {
      ring = [];
      // The ring is listed before it is filled, so one that is still open after the last row is
      // checked as well.
      rings.push(ring);
      codes = new Set();
    }
    const fromCode = normalizeVertexCode(row.fromCode);
    // The first row of a ring has nothing to follow and is compared with itself.
    const expected = ring.at(-1)?.toCode ?? row.fromCode;
    if (fromCode !== normalizeVertexCode(expected)) {
      throw topologyError(
        `Topologia inválida na página ${row.page}: era esperado o vértice "${expected}", mas foi encontrado "${row.fromCode}".`,
      );
    }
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
  // Two rows such as A-1 to A-2 and back do close, so the count has to be checked separately.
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
