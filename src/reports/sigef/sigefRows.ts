/*
 * Turns a survey's context and the user's choices into the rows of the perimeter sheet, and lists
 * what those rows still lack. Codes and heights are worked out for the whole survey first, then
 * joined to vertices and sides by index, so the lists must keep the same order. An empty text
 * stands for an unknown value throughout. The gap list reads the finished rows instead of the raw
 * survey, so it judges what the sheet would show.
 */
import type { sigefPerimeterColumns } from '../../core/files/sigefSheet';
import { countOf } from '../../core/format/format';
import type { DocumentContext, DocumentSegment, DocumentVertex } from '../../core/memorial/documentContext';
import type { SigefData } from '../../core/records';
import { findEllipsoidalHeights, isHeightKnown } from '../../core/survey/vertexHeights';
import { isSigefVertexCode } from '../../core/survey/vertexNames';
import { trimOrEmpty } from '../../core/texts';
import { listPerimeterFaults } from '../../quality/perimeterValidation';
import { beginsWithRiver, isWatercourse } from '../confrontanteGroups';
import { resolveSigefCodes, riverType } from './sigefCodes';

/** A text, or a number with the decimals it is shown with. */
export type CellValue = string | { value: number; decimals: number };

/**
 * Keyed by the sheet's column table, so a column added there does not compile until the rows fill
 * it.
 */
type SigefRow = Record<keyof typeof sigefPerimeterColumns, CellValue>;

/** The perimeter sheet's rows: each vertex with the side that begins there. */
export function describeSigefRows(
  context: DocumentContext,
  provided: SigefData,
  typeBySide?: readonly string[],
): SigefRow[] {
  const codes = resolveSigefCodes(context, provided, typeBySide).vertices;
  const isGeographic = context.coordSystem.projection === 'GEO';
  // Asked for all vertices at once, since whether a plain height may be used depends on what the
  // other vertices have.
  const heights = findEllipsoidalHeights(context.vertices);
  return context.vertices.map((vertex, i) => ({
    ...describeVertex(vertex, i, isGeographic, heights[i]),
    metodo: codes[i]!.method ?? '',
    tipoLimite: codes[i]!.type ?? '',
    ...describeSide(context.segments[i]),
  }));
}

function describeVertex(
  { label, name, e, n, lon, lat, hrms, vrms, sigmaE, sigmaN, sigmaH }: DocumentVertex,
  index: number,
  isGeographic: boolean,
  height: number | undefined,
) {
  // Collectors write 0 for a deviation along an axis that they don't know.
  const precision = (sigma: number | undefined, rms: number) => {
    // A deviation that is absent or 0 gives way to the overall precision: 0 with an `hrms` of 0.02
    // gives 0.02, while -0.012 gives 0.012. If both are 0 the cell stays empty, as a 0 would claim
    // a perfect measurement.
    const value = Math.abs(sigma ?? 0) || rms;
    return value > 0 ? { value, decimals: 4 } : '';
  };
  // Nine decimals of a degree are about a tenth of a millimetre on the ground, three decimals of a
  // metre are one millimetre.
  const decimals = isGeographic ? 9 : 3;
  return {
    vertice: trimOrEmpty(label) || trimOrEmpty(name) || `P${index + 1}`,
    eLong: { value: isGeographic ? (lon ?? e) : e, decimals },
    sigmaLong: precision(sigmaE, hrms),
    nLat: { value: isGeographic ? (lat ?? n) : n, decimals },
    sigmaLat: precision(sigmaN, hrms),
    h: height === undefined ? '' : { value: height, decimals: 3 },
    sigmaH: height === undefined ? '' : precision(sigmaH, vrms),
  } satisfies Partial<SigefRow>;
}

/**
 * The side may be absent, where there are fewer segments than vertices; the row is still made.
 */
function describeSide(side: DocumentSegment | undefined) {
  return {
    cnsConfrontante: trimOrEmpty(side?.neighborCns),
    matriculaConfrontante: trimOrEmpty(side?.neighborMatricula),
    descritivo: trimOrEmpty(side?.confrontante),
  } satisfies Partial<SigefRow>;
}

interface SigefGap {
  what: string;
  /** What it is missing in. */
  of: 'vértice' | 'lado';
  /**
   * The index leads back to the segment, for rules that need more than the row shows.
   */
  isIn: (row: SigefRow, index: number) => boolean;
}

/**
 * What SIGEF asks for although the sheet can be made without it: a sound perimeter, and what its rows lack, with how
 * many do.
 */
export function listSigefGaps(context: DocumentContext, provided: SigefData): string[] {
  const rows = describeSigefRows(context, provided);
  // One vertex with a height that could not be used is enough to change the wording of the
  // altitude gap for the whole survey.
  const hasOrthometric = context.vertices.some((vertex, i) => !rows[i]!.h && isHeightKnown(vertex));
  const gaps: SigefGap[] = [
    {
      what: 'Código do INCRA, como ABCD-M-0001',
      of: 'vértice',
      isIn: ({ vertice }) => !isSigefVertexCode(String(vertice)),
    },
    {
      what: 'Precisão horizontal',
      of: 'vértice',
      isIn: ({ sigmaLong, sigmaLat }) => !sigmaLong || !sigmaLat,
    },
    {
      what: hasOrthometric ? 'Altitude elipsoidal (só há a ortométrica)' : 'Altitude',
      of: 'vértice',
      // A known height is an object, so 0 m is not mistaken for a missing one.
      isIn: ({ h }) => !h,
    },
    { what: 'Precisão da altitude', of: 'vértice', isIn: ({ h, sigmaH }) => h !== '' && !sigmaH },
    { what: 'Método de posicionamento', of: 'vértice', isIn: ({ metodo }) => !metodo },
    {
      what: `Tipo de limite próprio de rio, no lugar de ${provided.tipoLimite}`,
      of: 'lado',
      // Looks only at sides whose type came from the common choice. A side that the survey itself
      // gave an LA type is left as it is, even along a river.
      isIn: ({ tipoLimite }, i) =>
        /^LA/.test(String(tipoLimite)) &&
        isChosenFor(context.segments[i], (side) =>
          isWatercourse({ nome: side.confrontante, segmentos: [side] }),
        ),
    },
    {
      what: `Tipo de limite próprio, no lugar de ${riverType} (curso d’água)`,
      of: 'lado',
      isIn: ({ tipoLimite }, i) =>
        tipoLimite === riverType &&
        isChosenFor(context.segments[i], (side) => !beginsWithRiver(side.confrontante)),
    },
    {
      what: 'Confrontante',
      of: 'lado',
      isIn: ({ descritivo, matriculaConfrontante }) => !descritivo && !matriculaConfrontante,
    },
  ];
  const ofRows = gaps.flatMap(({ what, of, isIn }) => {
    const count = rows.filter(isIn).length;
    if (count === 0) return [];
    return `${what}: ${count === rows.length ? `todos os ${of}s` : countOf(count, of)}`;
  });
  const { projection, meridianoCentral } = context.coordSystem;
  // Geographic coordinates need no central meridian, so its absence counts only for projected
  // ones.
  const lacksZone = projection !== 'GEO' && meridianoCentral === undefined;
  return [
    ...listPerimeterFaults(context),
    ...(lacksZone ? ['Meridiano central e hemisfério'] : []),
    ...ofRows,
  ];
}

/** Whether a side along such a neighbour got its type because one was chosen for all. */
const isChosenFor = (side: DocumentSegment | undefined, isSuch: (side: DocumentSegment) => boolean) =>
  side !== undefined && !trimOrEmpty(side.boundaryType) && side.confrontante !== '' && isSuch(side);
