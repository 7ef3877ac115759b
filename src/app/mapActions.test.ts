/*
 * Runs the map actions on an app from openHome and checks the state that they leave: the step, the
 * start of the map, the project and the notice. Many tests go round a circle: a survey becomes a
 * project, the project's outline is laid on the map as a feature, and that feature is imported as
 * a project again. What is known of the land has to survive each turn, since the feature is all
 * that the next project is made of. Other tests check which coordinates may be shown at all.
 */
import { expect, test } from 'vitest';
import type { PublicFeature } from '../core/earth/publicFeature';
import type { LonLat } from '../core/records';
import { testPoint } from '../core/survey/surveyPoint.testkit';
import { changePerimeterSelection } from '../project/surveyChanges';
import { buildImportFromFeature } from '../registries/card/featureImport';
import { identifyProperty } from '../temporal/reportParts/reportProperty';
import { temporalSurveyKey } from '../temporal/review/record/surveyKey';
import { squareRing } from '../temporal/review/survey.testkit';
import { changePropertyInfo, noToolStarts } from './appState';
import { showForStakeout, showProjectOnMap, showSurveyOnMap, startMapProject, wayToMap } from './mapActions';
import { openHome, survey } from './openHome.testkit';
import { startImportedProject } from './openProject/projectActions';
import { leavePointsList } from './wayBack';

test('an area from the map goes back there with its vertices in place', () => {
  const app = openHome({
    step: 'satellite-draw',
    tools: { ...noToolStarts, map: { tool: 'navigate', vertices: [{ lat: -2, lon: -48 }] } },
  });
  // The review's key becomes the name under which its survey is kept in the project's
  // temporalSurveys.
  startMapProject(app, survey, { key: 'k', survey: { years: 3 } });
  expect(app.latest()).toMatchObject({
    step: 'points-list',
    project: { meta: { origin: 'satellite' }, temporalSurveys: { k: { years: 3 } } },
    // Neither the next drawing nor the list of projects begins with what this one was for.
    tools: { map: null },
  });
  // The start of the map is null by now, so the vertices that come back are made from the project.
  // The corner at -2, -48 that the app began with must not return.
  leavePointsList(app);
  const { step, tools } = app.latest();
  expect(step).toBe('satellite-draw');
  expect(tools.map?.vertices).toMatchObject([
    {
      lat: expect.closeTo(-15.8288, 4),
      lon: expect.closeTo(-45, 6),
      name: 'M1',
      source: 'traced',
      zone: '23S',
    },
  ]);
});

/**
 * The stated 130 ha differ on purpose from the 123,02 ha that the outline measures: the labels
 * expected below follow the outline.
 */
const parcel = (geometry: PublicFeature['geometry']): PublicFeature => ({
  id: 'car_1',
  sourceId: 'car-area-imovel',
  sourceLabel: 'CAR',
  confidenceLevel: 'declaratory',
  geometry,
  properties: {},
  sanitizedProperties: { cod_imovel: 'PA-1-AB', municipio: 'Porto Sereno', uf: 'PA' },
  areaHa: 130,
  isUsableAsProject: true,
  warning: '',
});
/** 123,02 ha. */
const farm = squareRing(-48, -2, 0.01);

// The number is how many of the first points stay in the perimeter. The areas follow from the
// squares: the small part has 4,92 ha, and 123,02 + 4,92 = 127,94. The square of 0.012 degrees has
// 177,15 ha, and less its hole of 123,02 that leaves 54,13, which is smaller than the filled
// perimeter.
test.each<[string, PublicFeature['geometry'], number, string]>([
  ['a whole parcel', { type: 'Polygon', coordinates: [farm] }, 4, 'CAR'],
  [
    'three of its corners',
    { type: 'Polygon', coordinates: [farm] },
    3,
    'Parte de um imóvel de 123,02 ha, informada pelo usuário',
  ],
  [
    'the larger of two parts',
    { type: 'MultiPolygon', coordinates: [[squareRing(-47.9, -2, 0.002)], [farm]] },
    4,
    'Parte de um imóvel de 127,94 ha, informada pelo usuário',
  ],
  [
    'more than it, with its hole filled',
    { type: 'Polygon', coordinates: [squareRing(-48, -2, 0.012), farm] },
    4,
    'Imóvel de 54,13 ha no cadastro, com perímetro do usuário',
  ],
])(
  'back on the map %s has the code, and says how much of the registry’s outline it is',
  (_, geometry, cornerCount, sourceLabel) => {
    const app = openHome();
    startMapProject(app, buildImportFromFeature(parcel(geometry)));
    // Lays the project on the map anew at each call, so the second call below reads the outline of
    // the second project.
    const identify = () => {
      showProjectOnMap(app);
      return identifyProperty(app.latest().tools.map!.features![0]!);
    };
    app.update((state) => {
      const ids = state.project.parsedData!.points.slice(0, cornerCount).map(({ id }) => id);
      return { ...state, project: changePerimeterSelection(state.project, new Set(ids)) };
    });
    const identity = { code: 'PA-1-AB', label: 'CAR', municipio: 'Porto Sereno', uf: 'PA', sourceLabel };
    expect(identify()).toEqual(identity);
    // A project that is made of what lies on the map knows no less.
    startMapProject(app, buildImportFromFeature(app.latest().tools.map!.features![0]!));
    // By now the import has seen only the user's perimeter. In the case of three corners that is
    // half the square, about 61,5 ha, and the label must still say 123,02, so the registry's area
    // has to travel with the feature.
    expect(identify()).toEqual(identity);
  },
);

// The prefix "imported-" of the sourceId decides: with it the origin is the user's own import,
// with any other source it is public. A survey without registry data is of origin satellite, as in
// the first test.
test.each([
  ['car-area-imovel', 'public'],
  ['imported-vector', 'import'],
])('a project over an outline from %s begins as one of origin %s', (sourceId, origin) => {
  const app = openHome();
  const outline = { ...parcel({ type: 'Polygon', coordinates: [farm] }), sourceId };
  startMapProject(app, buildImportFromFeature(outline));
  expect(app.latest().project.meta?.origin).toBe(origin);
});

test('back on the map a property has the name that was typed for it, and not that of its drawing', () => {
  const app = openHome();
  // The product bends the line, so that the corners enclose an area: the northings are 8,250,000,
  // 8,350,000 and 9,150,000.
  const corners = [0, 1000, 1500].map((x) => testPoint(500_000 + x, 8_250_000 + x * (x - 900)));
  startMapProject(app, { ...survey, info: { ...survey.info, name: 'Desenho Satélite' }, points: corners });
  app.update((state) =>
    changePropertyInfo(state, { ...state.project.propertyInfo, nomeImovel: 'Fazenda S. João' }),
  );
  showProjectOnMap(app);
  expect(identifyProperty(app.latest().tools.map!.features![0]!).label).toBe('Fazenda S. João');
});

// In a southern UTM zone the equator has the northing 10,000,000, so 9,725,700 lies some 274 km
// south of it, while 5000 or 250,100 would lie near the pole. A single point is enough here,
// unlike for an import that is sent to the map.
test.each<[string, string, [number, number], boolean]>([
  ['a survey in UTM', 'SIRGAS 2000 / UTM zone 22S', [779_500, 9_725_700], true],
  ['one that counts from a point of its own', 'SIRGAS 2000 / UTM zone 22S', [1000, 5000], false],
  ['one on a municipal grid', 'SIRGAS 2000 / UTM zone 23S', [150_100, 250_100], false],
  ['one without a zone', 'Sistema local', [779_500, 9_725_700], false],
])('%s can be shown on the map (%s, %o): %s', (_, coordinateSystem, [e, n], isShown) => {
  const app = openHome();
  const info = { ...survey.info, coordinateSystem };
  startImportedProject(app, { ...survey, info, points: [testPoint(e, n)] });
  // Where the project has no place on the earth wayToMap answers undefined, so nothing is called
  // and the step stays at the list of points. Otherwise that step becomes the way back.
  wayToMap(app, { tool: 'navigate' })?.();
  const { step, tools } = app.latest();
  expect([step, tools.map?.back, tools.map?.tool]).toEqual(
    isShown ? ['satellite-draw', 'points-list', 'navigate'] : ['points-list', undefined, undefined],
  );
});

test('a project with a mistyped corner is shown on the map, but no point beside its perimeter', () => {
  const app = openHome();
  const corners = [0, 100, 300].map((x) => testPoint(500_000 + x, 8_250_000 + x * x));
  // This northing is a digit short. The point counts as a corner until the perimeter is chosen
  // without it.
  const mistyped = testPoint(500_000, 825_001);
  startImportedProject(app, { ...survey, points: [mistyped, ...corners] });
  wayToMap(app)?.();
  expect(app.latest().tools.map?.vertices).toHaveLength(4);
  app.update((state) => ({
    ...state,
    project: changePerimeterSelection(state.project, new Set(corners.map(({ id }) => id))),
  }));
  // Choosing the perimeter changes the project alone. The map keeps its four vertices until the
  // outline is laid on it again.
  wayToMap(app)?.();
  expect(app.latest().tools.map?.vertices).toHaveLength(3);
});

test('a survey in degrees lies where its numbers say', () => {
  const app = openHome();
  const info = { ...survey.info, coordinateSystem: 'SIRGAS 2000 Geográficas' };
  // For a survey in degrees the easting holds the longitude and the northing the latitude, and no
  // zone goes with the vertices.
  const corners = [0, 0.001, 0.003].map((x) => testPoint(-47 + x, -22 + x * x));
  startImportedProject(app, { ...survey, info, points: corners });
  wayToMap(app)?.();
  expect(app.latest().tools.map?.vertices?.[0]).toMatchObject({ lat: -22, lon: -47, zone: undefined });
});

test.each<[string, number, [number, number], string | undefined]>([
  ['shown on the map', 3, [500_000, 8_250_000], undefined],
  ['too few points', 2, [500_000, 8_250_000], 'pelo menos 3 pontos'],
  ['a grid of its own', 3, [150_100, 250_100], 'Confira o datum e o fuso'],
])('an import is sent to the map: %s', (_, count, [e, n], refusal) => {
  // The number of points picks the refusal: two points are too few wherever they lie, while three
  // on a grid of their own are told to check datum and zone. A refused import stays on its screen.
  const app = openHome({ step: 'import' });
  const points = [0, 100, 300].slice(0, count).map((x) => testPoint(e + x, n + x * x));
  showSurveyOnMap(app, { ...survey, points }, undefined);
  const { step, notice } = app.latest();
  expect(step).toBe(refusal ? 'import' : 'satellite-draw');
  expect(notice?.text ?? '').toContain(refusal ?? '');
});

test('a project without a place on the earth is opened, but not staked out', () => {
  // The app starts with a map ready for navigation, to show that a refused stakeout clears it
  // rather than leaving a map that belongs to no open project.
  const tools = { ...noToolStarts, map: { tool: 'navigate' as const } };
  const app = openHome({ tools });
  startImportedProject(app, { ...survey, points: [testPoint(1000, 5000)] });
  showForStakeout(app);
  expect(app.latest()).toMatchObject({
    step: 'points-list',
    tools: { map: null },
    notice: { text: expect.stringContaining('não dá para locar') },
  });
});

test('the review of an old project in SAD 69 is found by the places that it had when it was stored', () => {
  const app = openHome();
  const points = [
    [421_537.1234, 8_449_873.5678],
    [421_637.1234, 8_449_873.5678],
    [421_637.1234, 8_449_973.5678],
  ].map(([e, n], i) => testPoint(e!, n!, { id: `${i}` }));
  // The same numbers are read under two datums, so a difference in the key can come only from the
  // coordinate system.
  const keyIn = (coordinateSystem: string) => {
    startImportedProject(app, { ...survey, info: { ...survey.info, coordinateSystem }, points });
    showProjectOnMap(app);
    return app.latest().tools.map!.features![0]!.surveyKey;
  };
  // By PROJ with the shift of that time: -66.87, 4.37, -38.52 m.
  const ring = [
    [-45.7270298794, -14.0210079963],
    [-45.7261038627, -14.0210107746],
    [-45.7261010196, -14.0201066471],
  ] satisfies LonLat[];
  expect(keyIn('SAD 69 / UTM zone 23S')).toBe(temporalSurveyKey({ type: 'Polygon', coordinates: [ring] }));
  // Only the project in the old datum carries a key of its former places.
  expect(keyIn('SIRGAS 2000 / UTM zone 23S')).toBeUndefined();
});

test('a project made anew of the outline that lies on the map has the perimeter, neighbours and owner of the first', () => {
  const app = openHome();
  // BASE comes first in the list but is left out of the perimeter below, so neither the order nor
  // the number of the imported points gives the corners away.
  startImportedProject(app, {
    ...survey,
    points: [
      testPoint(500_050, 8_250_050, { id: 'base', name: 'BASE' }),
      testPoint(500_000, 8_250_000, { id: 'a', h: 712.5 }),
      testPoint(500_100, 8_250_100, { id: 'b' }),
      testPoint(500_100, 8_250_000, { id: 'c' }),
    ],
    boundaries: [
      { fromPointId: 'a', toPointId: 'b', confrontante: 'João Lima', neighborMatricula: '77' },
      { fromPointId: 'c', toPointId: 'a', confrontante: 'Rio', boundaryType: 'LN1', neighborMatricula: '5' },
    ],
  });
  app.update((state) => {
    const chosen = changePerimeterSelection(state.project, new Set(['a', 'b', 'c']));
    // The names go by side: a to b, b to c, c to a. The last side is renamed from "Rio" to "Rio
    // Claro", which is what the matrículas below turn on.
    const named = { ...chosen, confrontantes: ['João Lima', '', 'Rio Claro'] };
    return changePropertyInfo({ ...state, project: named }, { ...named.propertyInfo, proprietario: 'Ana' });
  });
  // Kept before startMapProject puts another project in its place.
  const first = app.latest().project;
  showProjectOnMap(app);
  startMapProject(app, buildImportFromFeature(app.latest().tools.map!.features![0]!));
  const { parsedData, propertyInfo } = app.latest().project;
  expect(parsedData!.points).toEqual(first.orderedVertices);
  expect(propertyInfo).toEqual(first.propertyInfo);
  expect(parsedData!.boundaries!.map(({ confrontante }) => confrontante)).toEqual(first.confrontantes);
  // The number belongs to the neighbour: "77" stays with João Lima, while "5" was that of "Rio"
  // and goes when the side gets another name. The type LN1 belongs to the side itself and outlasts
  // the renaming.
  expect(parsedData!.boundaries!.map(({ neighborMatricula }) => neighborMatricula)).toEqual([
    '77',
    undefined,
    undefined,
  ]);
  expect(parsedData!.boundaries![2]!.boundaryType).toBe('LN1');
});
