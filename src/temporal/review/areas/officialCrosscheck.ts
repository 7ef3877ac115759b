import type { FeatureGeometry, LonLatRing } from '../../../core/earth/publicFeature';
import {
  buildClipIndex,
  clipGeometriesToIndex,
  intersectPieces,
  piecesToLonLatRings,
} from '../../../core/geometry/pieces';
import { type Piece, piecesAreaM2, squareMetresToHectares } from '../../../core/geometry/trapezoids';
import type { DeterSummary } from '../../deforestation/deterAlerts';
import {
  answerOfDeter,
  isRegionBlank,
  type ProdesReportContext,
  regionBlankText,
  wasReadWhole,
} from '../../deforestation/reportSources';
import { formatReportDate } from '../../reportParts/reportDate';
import type { ReviewFigures } from './areaAnalysis';

interface AskedSource {
  /** Its name, with how recent it is. */
  source: string;
  consultedAt: string;
  /** The source was read only in part, so it may have more. */
  isPartial?: boolean;
  note?: string;
}

/** How far a review and one official source cover the same ground; areas in hectares. */
export interface ComparedSource extends AskedSource {
  status: 'intersection' | 'no_intersection';
  count: number;
  /** As the source counts it: ground under several of its records counts for each. */
  areaHa: number;
  officialAreaInPropertyHa: number;
  manualOverlapAreaHa: number;
  manualOnlyAreaHa: number;
  officialOnlyAreaHa: number;
}

export type OfficialCheck = ComparedSource | (AskedSource & { status: 'unavailable' });

export interface OfficialCrosscheck {
  prodes: OfficialCheck & { years: number[] };
  deter: OfficialCheck & { categories: string[] };
  ibama: OfficialCheck;
  /** Some source couldn't be read completely. */
  partial: boolean;
  note: string;
}

/** Polygons that share less than this only touch each other. */
const leastOverlapHa = 0.0001;

/** One polygon for each closed ring. */
export function ringsToPolygons(rings: readonly LonLatRing[]): FeatureGeometry[] {
  return rings.filter(({ length }) => length >= 4).map((ring) => ({ type: 'Polygon', coordinates: [ring] }));
}

interface ComparedArea {
  areaM2: number;
  areaHa: number;
  rings: LonLatRing[];
}

/**
 * The areas that two sets of polygons cover within a property, and the area that both cover; null without a property.
 */
export function compareManualWithOfficial(
  property: FeatureGeometry,
  manual: readonly FeatureGeometry[],
  official: readonly FeatureGeometry[],
): Record<'left' | 'right' | 'overlap', ComparedArea> | null {
  const index = buildClipIndex(property);
  if (!index) return null;
  const left = clipGeometriesToIndex(manual, index);
  const right = clipGeometriesToIndex(official, index);
  const describe = (pieces: readonly Piece[]): ComparedArea => {
    const areaM2 = piecesAreaM2(pieces);
    return {
      areaM2,
      areaHa: squareMetresToHectares(areaM2),
      rings: piecesToLonLatRings(pieces, index.proj),
    };
  };
  return { left: describe(left), right: describe(right), overlap: describe(intersectPieces(left, right)) };
}

interface OfficialBase {
  count: number;
  areaHa: number;
  rings: readonly LonLatRing[];
}

/** What the review marked within the property, to be compared with official sources. */
interface ReviewedGround {
  property: FeatureGeometry;
  polygons: readonly FeatureGeometry[];
  consultedAt: string;
}

/**
 * Compares the review with each official source; without a context all of them count as unavailable. So do PRODES and
 * the embargoes when they could not be read completely. Of DETER, what was found counts in any case.
 */
export function crossOfficialBases(
  property: FeatureGeometry,
  analysis: Pick<ReviewFigures, 'uniqueAffectedRings'>,
  context: ProdesReportContext | null,
): OfficialCrosscheck {
  const reviewed = {
    property,
    polygons: ringsToPolygons(analysis.uniqueAffectedRings),
    consultedAt: new Date().toISOString(),
  };
  return {
    prodes: checkProdes(reviewed, context),
    deter: checkDeter(reviewed, context?.deter ?? null),
    ibama: checkEmbargoes(reviewed, context),
    partial: !context || context.collection.partial || answerOfDeter(context.deter) !== 'whole',
    note: 'As áreas de coincidência comparam a união física do levantamento manual com cada base oficial, sem somar metodologias distintas.',
  };
}

const nameVectorBase = (owner: string, publishedAt: string | undefined) =>
  `${owner} — base vetorial disponível no Velunor${publishedAt ? `, publicada em ${formatReportDate(publishedAt)}` : ''}`;

function checkProdes(
  reviewed: ReviewedGround,
  context: ProdesReportContext | null,
): OfficialCrosscheck['prodes'] {
  const { analysis, collection } = context ?? {};
  const latestYear = collection?.prodesLatestYear;
  const source = `${nameVectorBase('PRODES / INPE', collection?.prodesPublishedAt)}${latestYear ? `, com registros até ${latestYear}` : ''}`;
  const base =
    analysis && collection && wasReadWhole(collection.prodesChunks)
      ? {
          count: analysis.supressaoPolygons,
          areaHa: analysis.totalDeforestedHa,
          rings: [...analysis.clippedByYear.values(), analysis.clippedUndated].flat(),
        }
      : undefined;
  return {
    ...checkOfficialBase(reviewed, source, base),
    ...(collection && isRegionBlank(collection) && { isPartial: true, note: regionBlankText }),
    // What was read of an incomplete source is true all the same.
    years: analysis?.years.filter(({ areaHa }) => areaHa > 0).map(({ year }) => year) ?? [],
  };
}

function checkDeter(reviewed: ReviewedGround, deter: DeterSummary | null): OfficialCrosscheck['deter'] {
  const answer = answerOfDeter(deter);
  const base =
    deter && answer !== 'none'
      ? {
          count: deter.totalAlerts,
          areaHa: deter.totalAreaHa,
          rings: deter.clipped.flatMap(({ rings }) => rings),
        }
      : undefined;
  return {
    ...checkOfficialBase(reviewed, 'DETER / INPE — consulta online', base),
    ...(answer === 'part' && {
      isPartial: true,
      note: 'Os serviços do DETER não responderam por inteiro nesta emissão: pode haver outros alertas além dos considerados.',
    }),
    categories: deter?.types.map(({ label }) => label) ?? [],
  };
}

function checkEmbargoes(reviewed: ReviewedGround, context: ProdesReportContext | null): OfficialCheck {
  const { analysis, collection } = context ?? {};
  const source = nameVectorBase('Áreas Embargadas / IBAMA', collection?.embargoPublishedAt);
  const base =
    analysis && collection && wasReadWhole(collection.embargoChunks)
      ? { count: analysis.embargos.length, areaHa: analysis.embargoAreaHa, rings: analysis.clippedEmbargo }
      : undefined;
  return checkOfficialBase(reviewed, source, base);
}

/** Compares the review with one source, or says that there was nothing to compare it with. */
function checkOfficialBase(
  { property, polygons, consultedAt }: ReviewedGround,
  source: string,
  base: OfficialBase | undefined,
): OfficialCheck {
  const compared = base && compareManualWithOfficial(property, polygons, ringsToPolygons(base.rings));
  if (!base || !compared) {
    return {
      status: 'unavailable',
      consultedAt,
      source,
      note: 'A fonte não estava disponível para uma consulta conclusiva.',
    };
  }
  const overlapHa = compared.overlap.areaHa;
  return {
    status: overlapHa >= leastOverlapHa ? 'intersection' : 'no_intersection',
    count: base.count,
    areaHa: base.areaHa,
    officialAreaInPropertyHa: compared.right.areaHa,
    manualOverlapAreaHa: overlapHa,
    manualOnlyAreaHa: Math.max(0, compared.left.areaHa - overlapHa),
    officialOnlyAreaHa: Math.max(0, compared.right.areaHa - overlapHa),
    consultedAt,
    source,
  };
}
