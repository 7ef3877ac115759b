import proj4 from 'proj4';
import type { FeatureGeometry, PublicFeature } from '../core/earth/publicFeature';
import { squareMetresPerHectare } from '../core/format/format';
import { formatReportHa } from '../core/format/formatHectares';
import { geometryAreaM2 } from '../core/geometry/trapezoids';
import type { LatLon, LonLat, ParsedData, PlaneVertex, SurveyPoint } from '../core/records';
import { describeSides } from '../core/survey/confrontantes';
import { describeCorner } from '../core/survey/ringVertex';
import { vertexSourceOf } from '../core/survey/vertexSources';
import { readCoordinateSystem, type SurveySystem } from '../core/systems/coordinateSystem';
import { locateSurvey } from '../core/systems/locateSurvey';
import { defineUtm } from '../core/systems/utmCoordinates';
import type { OpenProject } from '../project/openProject';
import { buildSurveyFeature, shownSurveyId } from '../registries/imported/surveyFeature';
import { minimalRingText, temporalSurveyKey } from '../temporal/review/record/surveyKey';
import type { MapStart } from './appState';
import { hasPerimeter, outlinePoints } from './openProject/outlinePoints';

/** Surveys and projects as the map shows them. */

/** Whether the project's outline can be shown. Where no zone is named one is assumed, so it may lie anywhere. */
export function hasPlaceOnEarth(project: OpenProject): boolean {
  const system = readCoordinateSystem(project.parsedData?.info.coordinateSystem);
  const located = locateSurvey(outlinePoints(project), system);
  return located !== undefined && system.projection === (located.zone ? 'UTM' : 'GEO');
}

/** The open project's corners, and its outline as a feature. */
export function describeOutline(project: OpenProject): Pick<MapStart, 'vertices' | 'features'> | undefined {
  const { parsedData, propertyInfo, orderedVertices, confrontantes, sigefProvided } = project;
  if (!parsedData) return undefined;
  const points = outlinePoints(project);
  const located = locateSurvey(points, readCoordinateSystem(parsedData.info.coordinateSystem));
  const boundaries = hasPerimeter(project)
    ? describeSides(orderedVertices, confrontantes, parsedData.boundaries)
    : parsedData.boundaries;
  const { fundiarioMeta } = parsedData;
  const ringText = (ring: readonly SurveyPoint[]) => minimalRingText(ring.map(({ id }) => id));
  const isAll = ringText(points) === ringText(parsedData.points);
  return {
    vertices: located?.places.map((place, i) => ({
      ...place,
      ...describeCorner(points[i]!),
      zone: located.zone,
    })),
    features: buildShownSurvey({
      ...parsedData,
      points,
      fundiarioMeta: fundiarioMeta && { ...fundiarioMeta, isWhole: isAll && fundiarioMeta.isWhole },
      boundaries,
      prefilledInfo: propertyInfo,
      importedSigef: sigefProvided,
    }),
  };
}

/** The survey as a feature of the map, with what is known of the property: reports and new projects name it by that. */
export function buildShownSurvey(survey: ParsedData): PublicFeature[] | undefined {
  const { info, surveyKey, fundiarioMeta, prefilledInfo } = survey;
  const sourceLabel = prefilledInfo?.nomeImovel?.trim() || info.name.trim() || 'Levantamento';
  // An empty name keeps the survey's label from being taken for the property's name.
  const named = { ...survey, prefilledInfo: { nomeImovel: '', ...prefilledInfo } };
  const feature = buildSurveyFeature(named, info.coordinateSystem, sourceLabel);
  if (!feature) return undefined;
  return [
    {
      ...feature,
      id: shownSurveyId,
      sourceLabel,
      surveyKey: surveyKey ?? findFormerKey(survey),
      properties: {
        ...feature.properties,
        cod_imovel: fundiarioMeta?.codImovel,
        municipio: prefilledInfo?.municipio,
        uf: prefilledInfo?.uf,
        fonte_perimetro: nameOutlineSource(survey, feature.geometry),
      },
    },
  ];
}

/**
 * A registry answers for its whole outline only. What is less of a property says so beside the property's code: "no
 * embargo" on a field is none on the farm. None where nothing is known but that the user brought it.
 */
function nameOutlineSource(
  { points, fundiarioMeta }: ParsedData,
  outline: FeatureGeometry,
): string | undefined {
  const { sourceLabel, codImovel, isWhole, wholeHa, areaFonte } = fundiarioMeta ?? {};
  if (isWhole && points.every((point) => vertexSourceOf(point) === 'registry')) return sourceLabel;
  const propertyHa = Number(wholeHa ?? areaFonte);
  if (isWhole !== false || !codImovel || !propertyHa) return undefined;
  const property = `${formatReportHa(propertyHa)} ha`;
  // What matters comes first: papers with little room cut the rest off.
  return geometryAreaM2(outline) < propertyHa * squareMetresPerHectare
    ? `Parte de um imóvel de ${property}, informada pelo usuário`
    : `Imóvel de ${property} no cadastro, com perímetro do usuário`;
}

/**
 * Reviews are stored under a key made of the corners' places. Those of surveys in SAD 69 are computed differently now:
 * a review that was begun before is found by the places as they were.
 */
function findFormerKey({ points, info }: ParsedData): string | undefined {
  const places = findFormerPlaces(points, readCoordinateSystem(info.coordinateSystem));
  const ring = places?.map(({ lat, lon }): LonLat => [lon, lat]);
  return (ring && temporalSurveyKey({ type: 'Polygon', coordinates: [ring] })) ?? undefined;
}

/**
 * The shift that the program used for SAD 69 before, 0.75 m off: records that were stored under a place on the map
 * are still found with it.
 */
const formerShift = '+ellps=aust_SA +towgs84=-66.87,4.37,-38.52,0,0,0,0';

/** Where earlier versions of the program placed a survey in SAD 69; nothing for all others. */
export function findFormerPlaces(points: readonly PlaneVertex[], system: SurveySystem): LatLon[] | undefined {
  if (system.datum !== 'SAD 69') return undefined;
  const converter = proj4('WGS84', defineUtm(system.zone, formerShift));
  return points.map(({ e, n }) => {
    const [lon, lat] = converter.inverse([e, n]) as [number, number];
    return { lat, lon };
  });
}
