import { boundaryPairKey, findRegistration, indexBoundaries } from '../core/confrontantes';
import { findFormerPlaces, readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import { sidesOf } from '../core/geometry/ring';
import { emptyPropertyInfo } from '../core/propertyInfo';
import { emptySigefData, type ImportedBoundary, type ParsedData, type SurveyPoint } from '../core/records';
import { describeCorner } from '../core/surveyFromRing';
import { isEasting, isNorthing } from '../core/utmRanges';
import { vertexSourceOf } from '../core/vertexSources';
import type { LonLat } from '../core/webMercator';
import { beginProject } from '../project/openProject';
import { buildSurveyFeature } from '../registries/surveyFeature';
import { temporalSurveyKey } from '../temporal/review/surveyKey';
import { type App, changeTools, forgetSentGround, goTo, type MapStart } from './appState';
import { recordBegin, startOnPointsList } from './openProject/projectActions';

export function openMap(app: App, map: MapStart) {
  changeTools(app, { map });
  goTo(app, 'satellite-draw');
}

/** The survey as a feature of the map, with what is known of the property: reports and new projects name it by that. */
function featuresOf(survey: ParsedData) {
  const { points, info, surveyKey, fundiarioMeta } = survey;
  const { nomeImovel, municipio, uf } = survey.prefilledInfo ?? {};
  const sourceLabel = nomeImovel?.trim() || info.name.trim() || 'Levantamento';
  const feature = buildSurveyFeature(
    // An empty name keeps the survey's label from being taken for the property's name.
    { ...survey, prefilledInfo: { nomeImovel: '', ...survey.prefilledInfo } },
    info.coordinateSystem,
    sourceLabel,
  );
  const isFromRegistry = points.every((point) => vertexSourceOf(point) === 'registry');
  const known = {
    cod_imovel: fundiarioMeta?.codImovel,
    municipio,
    uf,
    fonte_perimetro: isFromRegistry ? fundiarioMeta?.sourceLabel : undefined,
  };
  return (
    feature && [
      {
        ...feature,
        // One survey is shown at a time. After a reload it takes the place of itself among the areas that come back.
        id: 'shown-survey',
        sourceLabel,
        surveyKey: surveyKey ?? findFormerKey(survey),
        properties: { ...feature.properties, ...known },
      },
    ]
  );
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

/** Shows a survey over the imagery, if it has a place in the world. */
export function showSurveyOnMap(app: App, parsedData: ParsedData, checked: MapStart['checked']) {
  const features = featuresOf(parsedData);
  if (features) openMap(app, { features, checked });
}

/** A survey made on the map: a drawn area or a parcel of a public registry, perhaps with its temporal review. */
export function startMapProject(
  app: App,
  parsedData: ParsedData,
  review?: { key: string; survey?: unknown },
) {
  const origin = parsedData.fundiarioMeta ? 'public' : 'satellite';
  recordBegin(origin, parsedData);
  const project = beginProject(
    { ...parsedData, surveyKey: review?.key },
    origin,
    review?.survey ? { [review.key]: review.survey } : undefined,
  );
  forgetSentGround(app);
  startOnPointsList(
    app,
    {
      ...project,
      propertyInfo: { ...emptyPropertyInfo, ...parsedData.prefilledInfo },
      sigefProvided: { ...emptySigefData, ...parsedData.importedSigef },
    },
    'satellite-draw',
  );
}

/** False for coordinates with an origin of their own, such as a total station's, and for those without a zone. */
function hasPlaceOnEarth({ points, info }: ParsedData): boolean {
  const { projection } = readCoordinateSystem(info.coordinateSystem);
  const isPlaced = ({ e, n }: SurveyPoint) =>
    projection === 'GEO' ? Math.abs(e) <= 180 && Math.abs(n) <= 90 : isEasting(e) && isNorthing(n);
  return projection !== 'UNKNOWN' && points.length > 0 && points.every(isPlaced);
}

/** What the button "Ver no mapa" does; undefined when the open project can't be shown on the map. */
export function wayToMap(app: App, start?: Pick<MapStart, 'tool' | 'reviewed'>): (() => void) | undefined {
  const { project, step } = app.latest();
  return project.parsedData && hasPlaceOnEarth(project.parsedData)
    ? () => showProjectOnMap(app, { ...start, back: step })
    : undefined;
}

/** The open project's outline over the imagery. */
export function showProjectOnMap(app: App, start: Pick<MapStart, 'back' | 'tool' | 'reviewed'> = {}) {
  const { parsedData, propertyInfo, orderedVertices, confrontantes, sigefProvided } = app.latest().project;
  if (!parsedData) return;
  const system = readCoordinateSystem(parsedData.info.coordinateSystem);
  const hasPerimeter = orderedVertices.length >= 3;
  const points = hasPerimeter ? orderedVertices : parsedData.points;
  const boundaries = hasPerimeter
    ? describeSides(orderedVertices, confrontantes, parsedData.boundaries)
    : parsedData.boundaries;
  openMap(app, {
    ...start,
    vertices: points.map((point) => ({
      ...surveyToLatLon(point, system),
      ...describeCorner(point),
      zone: system.zone,
    })),
    features: featuresOf({
      ...parsedData,
      points,
      boundaries,
      prefilledInfo: propertyInfo,
      importedSigef: sigefProvided,
    }),
  });
}

/** The sides as the source file describes them, with the neighbours as the project names them now. */
function describeSides(
  ring: readonly SurveyPoint[],
  confrontantes: readonly string[],
  boundaries: readonly ImportedBoundary[] = [],
): ImportedBoundary[] {
  const known = indexBoundaries(boundaries);
  return sidesOf(ring).map(([{ id: fromPointId }, { id: toPointId }], side) => {
    const described = known.get(boundaryPairKey(fromPointId, toPointId) ?? '');
    const confrontante = confrontantes[side] ?? '';
    return {
      ...described,
      ...findRegistration(described, confrontante),
      fromPointId,
      toPointId,
      confrontante,
    };
  });
}

/** Back to where the project came from. The map shows its outline again; for a lot it shows the whole division. */
export function leavePointsList(app: App) {
  const { pointsListBack, project } = app.latest();
  if (pointsListBack === 'satellite-draw' && !project.meta?.parcel) showProjectOnMap(app);
  else goTo(app, pointsListBack);
}

/**
 * The perimeter of a lot is complete, so its project begins with the property's data. From there "Voltar" leads to the
 * list or the map that it was opened from.
 */
export function leavePropertyInfo(app: App) {
  const { project, pointsListBack } = app.latest();
  const isOpenedAsLot = pointsListBack === 'parcels' || pointsListBack === 'satellite-draw';
  goTo(app, project.meta?.parcel && isOpenedAsLot ? pointsListBack : 'order-vertices');
}
