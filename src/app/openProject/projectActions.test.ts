import { expect, onTestFinished, test, vi } from 'vitest';
import {
  buildSubdivisionLayer,
  listAppliedLots,
  replaceLot,
  surroundingsOf,
  tractOfLot,
} from '../../cad/division/appliedLots';
import { divideEqual } from '../../cad/division/divideTract';
import { defaultDivisionSettings } from '../../cad/division/divisionSettings';
import { recomputeDivision } from '../../cad/division/recomputeDivision';
import { emptyCompanyInfo, type ParsedData, type PhotoEntry } from '../../core/records';
import { buildParsedDataFromLatLon } from '../../core/surveyFromRing';
import { testPoint } from '../../core/surveyPoint.testkit';
import type { LonLat } from '../../core/webMercator';
import type { CheckedImport } from '../../import/ImportScreen';
import { MemoryStorage } from '../../platform/memoryStorage.testkit';
import { beginProject, reopenProject, toSavedProject } from '../../project/openProject';
import { changePerimeterSelection } from '../../project/perimeterChanges';
import { listChildProjects, listProjects, saveProject } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import { buildImportFromFeature, outlineOfFeature } from '../../registries/featureImport';
import {
  type AppState,
  changeCompany,
  changePropertyInfo,
  closeProject,
  emptyAppState,
  nameCompany,
  noToolStarts,
} from '../appState';
// Loaded beforehand: on a busy machine the test runner may give up on a module that is asked for late.
import './exampleProject';
import { identifyProperty } from '../../temporal/reportParts/reportProperty';
import { temporalSurveyKey } from '../../temporal/review/surveyKey';
import {
  leavePointsList,
  leavePropertyInfo,
  showProjectOnMap,
  startMapProject,
  wayToMap,
} from '../mapActions';
import { findTractInfo, openLots, sendLotToDocuments } from './lotActions';
import { loadExampleProject, startImportedProject } from './projectActions';

function openHome(change: Partial<AppState> = {}) {
  let state: AppState = { ...emptyAppState, ...change };
  const projectIds = new Set<string>();
  return {
    projectIds,
    value: state,
    latest: () => state,
    update: (next: (current: AppState) => AppState) => {
      state = next(state);
      if (state.project.meta) projectIds.add(state.project.meta.id);
    },
  };
}

/** The outline of a tract. */
const ring = [
  { lat: -2.47, lon: -48.48 },
  { lat: -2.47, lon: -48.47 },
  { lat: -2.48, lon: -48.47 },
];

test('two taps on the example begin one project', async () => {
  const app = openHome();
  await Promise.all([loadExampleProject(app), loadExampleProject(app)]);
  expect(app.latest()).toMatchObject({ step: 'result', project: { propertyInfo: { uf: 'PA' } } });
  expect(app.projectIds.size).toBe(1);
  expect(app.latest().isOpening).toBe(false);
});

test('another look takes the place of an example that was left as it was, never of one that was edited', async () => {
  vi.stubGlobal('localStorage', new MemoryStorage({ characters: 5_000_000 }));
  onTestFinished(() => void vi.unstubAllGlobals());
  const look = async () => {
    const app = openHome();
    await loadExampleProject(app);
    return toSavedProject(app.latest().project, app.latest().companyInfo, 'result')!;
  };
  const first = await look();
  saveProject(first);
  expect((await look()).id).toBe(first.id);
  const isReplacedAfter = async (edit: Partial<SavedProject>) => {
    saveProject({ ...first, ...edit });
    return (await look()).id === first.id;
  };
  expect(await isReplacedAfter({ name: 'Sítio', autoName: false })).toBe(false);
  // Edited on a device whose clock lags by hours.
  expect(await isReplacedAfter({ updatedAt: first.createdAt - 7 * 3_600_000 })).toBe(false);
});

test('the example stays away when another way was taken while it was loaded', async () => {
  const app = openHome();
  const loading = loadExampleProject(app);
  app.update((state) => ({ ...state, step: 'import' }));
  await loading;
  expect(app.latest()).toMatchObject({ step: 'import', project: { meta: null } });
});

const survey: ParsedData = {
  info: { name: '', coordinateSystem: 'SIRGAS 2000 / UTM zone 23S', distanceUnit: 'm' },
  points: [testPoint(500_000, 8_250_000, { name: 'M1' })],
  format: 'LS7',
};

test('an area from the map goes back there with its vertices in place', () => {
  const app = openHome({
    step: 'satellite-draw',
    tools: { ...noToolStarts, map: { features: [], vertices: [{ lat: -2, lon: -48 }] } },
  });
  startMapProject(app, survey, { key: 'k', survey: { years: 3 } });
  expect(app.latest()).toMatchObject({
    step: 'points-list',
    project: { meta: { origin: 'satellite' }, temporalSurveys: { k: { years: 3 } } },
    // The next drawing doesn't begin with them.
    tools: { map: { features: undefined, vertices: undefined } },
  });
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

test('back on the map a parcel has its code and place, by which its reports name it', () => {
  const app = openHome();
  const corners = [0, 1000, 1500].map((x) => testPoint(500_000 + x, 8_250_000 + x * (x - 900)));
  const fundiarioMeta = { sourceId: 'car-area-imovel', sourceLabel: 'CAR', codImovel: 'PA-1-AB' };
  startMapProject(app, { ...survey, points: corners, fundiarioMeta });
  app.update((state) =>
    changePropertyInfo(state, { ...state.project.propertyInfo, municipio: 'Porto Sereno', uf: 'PA' }),
  );
  leavePointsList(app);
  expect(identifyProperty(app.latest().tools.map!.features![0]!)).toEqual({
    code: 'PA-1-AB',
    label: 'Levantamento',
    municipio: 'Porto Sereno',
    uf: 'PA',
    sourceLabel: 'CAR',
  });
});

test('back on the map a property has the name that was typed for it, and not that of its drawing', () => {
  const app = openHome();
  const corners = [0, 1000, 1500].map((x) => testPoint(500_000 + x, 8_250_000 + x * (x - 900)));
  startMapProject(app, { ...survey, info: { ...survey.info, name: 'Desenho Satélite' }, points: corners });
  app.update((state) =>
    changePropertyInfo(state, { ...state.project.propertyInfo, nomeImovel: 'Fazenda S. João' }),
  );
  showProjectOnMap(app);
  expect(identifyProperty(app.latest().tools.map!.features![0]!).label).toBe('Fazenda S. João');
});

test.each<[string, string, [number, number], boolean]>([
  ['a survey in UTM', 'SIRGAS 2000 / UTM zone 22S', [779_500, 9_725_700], true],
  ['one that counts from a point of its own', 'SIRGAS 2000 / UTM zone 22S', [1000, 5000], false],
  ['one without a zone', 'Sistema local', [779_500, 9_725_700], false],
])('%s can be shown on the map (%s, %o): %s', (_, coordinateSystem, [e, n], isShown) => {
  const app = openHome();
  const info = { ...survey.info, coordinateSystem };
  startImportedProject(app, { ...survey, info, points: [testPoint(e, n)] });
  wayToMap(app, { tool: 'navigate' })?.();
  const { step, tools } = app.latest();
  expect([step, tools.map?.back, tools.map?.tool]).toEqual(
    isShown ? ['satellite-draw', 'points-list', 'navigate'] : ['points-list', undefined, undefined],
  );
});

test('the next project names company and technician as they were typed last, but not those of another’s file', () => {
  const app = openHome();
  app.update((state) => nameCompany(state, '', 'Topografia Beta '));
  startImportedProject(app, survey);
  expect(app.latest().companyInfo.nomeEmpresa).toBe('Topografia Beta');
  app.update((state) =>
    changePropertyInfo(state, { ...state.project.propertyInfo, tecnico: 'Bia Prado', crea: 'BA-123' }),
  );
  startImportedProject(app, survey);
  expect(app.latest().project.propertyInfo).toMatchObject({ tecnico: 'Bia Prado', crea: 'BA-123' });
  startImportedProject(app, { ...survey, prefilledInfo: { tecnico: 'Caio' } });
  expect(app.latest().project.propertyInfo).toMatchObject({ tecnico: 'Caio', crea: '' });

  // A name that was typed for the documents outlasts a change of the account.
  app.update((state) => changeCompany(state, { ...state.companyInfo, nomeEmpresa: 'Beta Agrimensura' }));
  app.update((state) => nameCompany(state, 'Topografia Beta', 'Outra'));
  expect(app.latest().companyProfile.nomeEmpresa).toBe('Beta Agrimensura');
});

/** None is kept here. */
const openSaved = () => expect.unreachable();

test("a lot begins without the photos of its tract's vertices", () => {
  const app = openHome({ step: 'satellite-draw', photos: new Map([['sat_0', {} as PhotoEntry]]) });
  sendLotToDocuments(app, ring, [{ ring, areaM2: 1, name: 'Lote 1', color: '' }], 0, undefined, openSaved);
  expect(app.latest()).toMatchObject({
    step: 'property-info',
    project: { propertyInfo: { nomeImovel: 'Lote 1' } },
  });
  expect(app.latest().photos.size).toBe(0);
});

test.each([
  ['the list of lots', 'parcels', 'parcels'],
  ['the map', 'satellite-draw', 'satellite-draw'],
  ['the saved projects', 'open-project', 'order-vertices'],
] as const)('"Voltar" leads from a lot back to where it was opened: %s', (_, pointsListBack, expected) => {
  const app = openHome({ step: 'satellite-draw' });
  sendLotToDocuments(app, ring, [{ ring, areaM2: 1, name: 'Lote 1', color: '' }], 0, undefined, openSaved);
  app.update((state) => ({ ...state, pointsListBack }));
  leavePropertyInfo(app);
  expect(app.latest().step).toBe(expected);
});

test('a lot has the owner of the project whose land was divided, and of no other', () => {
  const ownerOf = (tract: typeof ring) => {
    const project = beginProject(buildParsedDataFromLatLon(ring), 'satellite');
    const propertyInfo = { ...project.propertyInfo, nomeImovel: 'Sítio Novo', proprietario: 'Ana Souza' };
    const app = openHome({ step: 'satellite-draw', project: { ...project, propertyInfo } });
    const ownerOnPlan = findTractInfo(app.latest(), tract)?.proprietario;
    sendLotToDocuments(
      app,
      tract,
      [{ ring: tract, areaM2: 1, name: 'Lote 1', color: '' }],
      0,
      undefined,
      openSaved,
    );
    const { nomeImovel, proprietario } = app.latest().project.propertyInfo;
    return [nomeImovel, proprietario, ownerOnPlan];
  };
  expect(ownerOf(ring)).toEqual(['Sítio Novo — Lote 1', 'Ana Souza', 'Ana Souza']);
  expect(ownerOf(ring.map(({ lat, lon }) => ({ lat: lat + 1, lon })))).toEqual(['Lote 1', '', undefined]);
});

test('lots of land that belongs to no open project name the user’s own company and technician', () => {
  vi.stubGlobal('localStorage', new MemoryStorage({ characters: 5_000_000 }));
  onTestFinished(() => void vi.unstubAllGlobals());
  const lots = divideEqual(ring, 0, 2).parcels.map((lot, i) => ({
    ...lot,
    name: `Lote ${i + 1}`,
    color: '',
  }));
  const app = openHome({
    // Of an old project that was looked at before.
    companyInfo: { ...emptyCompanyInfo, nomeEmpresa: 'Topo Norte' },
    companyProfile: {
      ...emptyCompanyInfo,
      nomeEmpresa: 'Topo Sul',
      lastTecnico: 'Bia Prado',
      lastCrea: 'PA-1',
    },
  });
  sendLotToDocuments(app, ring, lots, 0, undefined, openSaved);
  const { companyInfo, project } = app.latest();
  expect([companyInfo.nomeEmpresa, project.propertyInfo.tecnico]).toEqual(['Topo Sul', 'Bia Prado']);

  app.update(closeProject);
  openLots(app, ring, lots, undefined);
  const [lot] = listChildProjects(app.latest().tools.parcelsOf!);
  expect(lot!.snapshot.companyInfo.nomeEmpresa).toBe('Topo Sul');
  expect(lot!.snapshot.propertyInfo).toMatchObject({ tecnico: 'Bia Prado', crea: 'PA-1' });
});

test('a tract that is divided again keeps its owner, and takes none from a lot', () => {
  vi.stubGlobal('localStorage', new MemoryStorage({ characters: 5_000_000 }));
  onTestFinished(() => void vi.unstubAllGlobals());
  const place = (x: number, y: number) => ({ lat: -2.47 - y / 100, lon: -48.48 + x / 100 });
  const ring = [place(0, 0), place(1, 0), place(1, 1), place(0, 1)];
  const cutAt = (x: number) =>
    [
      [place(0, 0), place(x, 0), place(x, 1), place(0, 1)],
      [place(x, 0), place(1, 0), place(1, 1), place(x, 1)],
    ].map((lot, i) => ({ ring: lot, areaM2: 1, name: `Lote ${i + 1}`, color: '' }));
  const project = beginProject(buildParsedDataFromLatLon(ring), 'satellite');
  const propertyInfo = { ...project.propertyInfo, nomeImovel: 'Sítio Novo', proprietario: 'Ana Souza' };
  const app = openHome({ project: { ...project, propertyInfo } });
  const divide = (x: number) => {
    openLots(app, ring, cutAt(x), undefined);
    const lots = listChildProjects(app.latest().tools.parcelsOf!);
    return lots.map(({ name, snapshot }) => [name, snapshot.propertyInfo.proprietario]);
  };
  const expected = [1, 2].map((number) => [`Sítio Novo — Lote ${number}`, 'Ana Souza']);
  expect(divide(0.5)).toEqual(expected);

  const [lot] = listChildProjects(app.latest().tools.parcelsOf!);
  const sold = { ...lot!.snapshot.propertyInfo, proprietario: 'Rui Lima' };
  saveProject({ ...lot!, snapshot: { ...lot!.snapshot, propertyInfo: sold }, updatedAt: lot!.updatedAt + 1 });
  app.update(() => emptyAppState);
  expect(divide(0.4)).toEqual(expected);

  const apart = listProjects().find(({ id }) => id === lot!.id)!;
  app.update((state) => ({ ...state, project: reopenProject(apart).project }));
  expect(divide(0.3)).toEqual(expected);
});

test('a lot that is sent again has the corner that its neighbour was given since', () => {
  vi.stubGlobal('localStorage', new MemoryStorage({ characters: 5_000_000 }));
  const app = openHome({ step: 'satellite-draw' });
  const settings = { ...defaultDivisionSettings, parts: 2 };
  const layer = buildSubdivisionLayer(ring, recomputeDivision(ring, settings).preview, settings);
  openLots(app, ring, listAppliedLots(layer), undefined);
  const [, second] = listChildProjects(app.latest().tools.parcelsOf!);

  const across = { ...settings, az: 90 };
  const { preview } = recomputeDivision(tractOfLot(layer, 0), across, surroundingsOf(layer, 0));
  const lots = listAppliedLots(replaceLot(layer, 0, preview, across));
  const opened: SavedProject[] = [];
  sendLotToDocuments(app, ring, lots, 2, undefined, (saved) => opened.push(saved));
  expect(opened).toMatchObject([{ id: second!.id, name: 'Lote 3', pointCount: second!.pointCount + 1 }]);
  expect(opened[0]!.snapshot.confrontantes).toEqual(expect.arrayContaining(['Lote 1', 'Lote 2']));
});

test('after a look at an import that ended in lots, the next drawing leads back to no import', () => {
  vi.stubGlobal('localStorage', new MemoryStorage({ characters: 5_000_000 }));
  onTestFinished(() => void vi.unstubAllGlobals());
  const lots = divideEqual(ring, 0, 2).parcels.map((lot) => ({ ...lot, name: 'Lote', color: '' }));
  const map = { features: [], checked: {} as CheckedImport };
  const app = openHome({ step: 'satellite-draw', tools: { ...noToolStarts, map } });
  openLots(app, ring, lots, undefined);
  expect(app.latest()).toMatchObject({ step: 'parcels', tools: { map: { checked: undefined } } });
});

test('the lots of a tract that was surveyed in the zone beside its own stand among its corners', () => {
  vi.stubGlobal('localStorage', new MemoryStorage({ characters: 5_000_000 }));
  onTestFinished(() => void vi.unstubAllGlobals());
  const corners = [
    [167_000.125, 8_250_000.5],
    [167_400.25, 8_250_010.75],
    [167_390, 8_250_300.375],
    [167_010.5, 8_250_290],
  ].map(([e, n], i) => testPoint(e!, n!, { id: `${i}`, name: `M${i + 1}` }));
  const project = beginProject({ ...survey, points: corners }, 'import');
  const app = openHome({ project: { ...project, orderedVertices: project.parsedData!.points } });
  showProjectOnMap(app);
  const { vertices, features } = app.latest().tools.map!;
  const [ring, outline] = [vertices!, outlineOfFeature(features![0]!)];
  expect(outline).toMatchObject(ring.map(({ name, zone }) => ({ name, zone })));
  const lots = divideEqual(ring, 0, 2).parcels.map((lot, i) => ({
    ...lot,
    name: `Lote ${i + 1}`,
    color: '',
  }));
  openLots(app, ring, lots, undefined);
  const surveys = listChildProjects(app.latest().tools.parcelsOf!).map(({ snapshot }) => snapshot);
  const places = surveys.flatMap(({ orderedVertices }) => orderedVertices.map(({ e, n }) => `${e} ${n}`));
  expect(places).toEqual(expect.arrayContaining(corners.map(({ e, n }) => `${e} ${n}`)));
  expect(surveys.map(({ parsedData }) => parsedData.info.coordinateSystem)).toEqual(
    Array(2).fill(survey.info.coordinateSystem),
  );
});

test('the review of an old project in SAD 69 is found by the places that it had when it was stored', () => {
  const app = openHome();
  const points = [
    [421_537.1234, 8_449_873.5678],
    [421_637.1234, 8_449_873.5678],
    [421_637.1234, 8_449_973.5678],
  ].map(([e, n], i) => testPoint(e!, n!, { id: `${i}` }));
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
  expect(keyIn('SIRGAS 2000 / UTM zone 23S')).toBeUndefined();
});

test('a project made anew of the outline that lies on the map has the perimeter, neighbours and owner of the first', () => {
  const app = openHome();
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
    const named = { ...chosen, confrontantes: ['João Lima', '', 'Rio Claro'] };
    return changePropertyInfo({ ...state, project: named }, { ...named.propertyInfo, proprietario: 'Ana' });
  });
  const first = app.latest().project;
  showProjectOnMap(app);
  startMapProject(app, buildImportFromFeature(app.latest().tools.map!.features![0]!));
  const { parsedData, propertyInfo } = app.latest().project;
  expect(parsedData!.points).toEqual(first.orderedVertices);
  expect(propertyInfo).toEqual(first.propertyInfo);
  expect(parsedData!.boundaries!.map(({ confrontante }) => confrontante)).toEqual(first.confrontantes);
  expect(parsedData!.boundaries!.map(({ neighborMatricula }) => neighborMatricula)).toEqual([
    '77',
    undefined,
    undefined,
  ]);
  expect(parsedData!.boundaries![2]!.boundaryType).toBe('LN1');
});
