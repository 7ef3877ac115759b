import { buildFileSlug } from '../../core/fileNames';
import { ImportParseError } from '../results';
import { readSigefMetadata, type SigefMetadata } from './sigefPdfMetadata';
import { splitParcelRings } from './sigefPdfRings';
import type { SigefVertexRow } from './sigefPdfRows';
import type { PdfTextLine } from './sigefPdfText';

export interface SigefPdfParcel {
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
  const seenHeadings = new Set<PageHeading | undefined>();
  return splitParcelRings(rows).map((ring, i) => {
    // Each has three rows at least.
    const { page, fromCode: firstCode } = ring[0]!;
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

const findLastHeading = (pages: readonly PageHeading[]) =>
  pages.findLast(({ isParcelHeading }) => isParcelHeading) ??
  pages.findLast(({ metadata }) => metadata.prefilledInfo);
