/*
 * Follows lots from the division of a tract to their projects: what they inherit from the tract,
 * what they keep when sent again, and how they name each other as neighbours. The tests run the
 * real division, store and state code on an in-memory device. Several of them empty the app's
 * state on purpose, so that what a lot knows can only come from the store. The second half works
 * on one surveyed rectangular farm, cut into columns from west to east.
 */
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import {
  buildSubdivisionLayer,
  listAppliedLots,
  surroundingsOf,
  tractOfLot,
} from '../../../cad/division/appliedLots';
import { divideEqual } from '../../../cad/division/cutting/divideTract';
import { recomputeDivision } from '../../../cad/division/cutting/recomputeDivision';
import type { SubdivisionLayer } from '../../../cad/division/divisionRecords';
import { saveSubdivisionLayer } from '../../../cad/division/divisionStore';
import { defaultDivisionSettings } from '../../../cad/division/panel/divisionSettings';
import { replaceLot } from '../../../cad/division/replaceLot';
import { describeProperty, emptyPropertyInfo } from '../../../core/memorial/propertyInfo';
import { emptyCompanyInfo, type PhotoEntry } from '../../../core/records';
import type { RingVertex } from '../../../core/survey/ringVertex';
import { buildParsedDataFromLatLon } from '../../../core/survey/surveyFromRing';
import { testPoint } from '../../../core/survey/surveyPoint.testkit';
import { keepsVertexNames, labelVertices } from '../../../core/survey/vertexNames';
import type { CheckedImport } from '../../../import/screen/ImportScreen';
import { MemoryStorage } from '../../../platform/store/memoryStorage.testkit';
import {
  beginProject,
  changeSigefData,
  type OpenProject,
  reopenProject,
  toSavedProject,
} from '../../../project/openProject';
import { listChildProjects, listProjects, saveProject } from '../../../project/projectStore';
import type { SavedProject } from '../../../project/savedProject';
import { outlineOfFeature } from '../../../registries/card/featureOutline';
import { type App, closeProject, emptyAppState, noToolStarts } from '../../appState';
import { showProjectOnMap } from '../../mapActions';
import { openHome, survey } from '../../openHome.testkit';
import { leavePropertyInfo } from '../../wayBack';
import { openSaved as openStoredProject } from '../list/openSaved';
import { openLots, sendLotToDocuments } from './lotActions';
import { findTractInfo } from './tractProject';

// A fresh store for each test; projects left by an earlier one could otherwise be taken for the
// tract or its lots.
beforeEach(() => {
  vi.stubGlobal('localStorage', new MemoryStorage({ characters: 5_000_000 }));
});

/** The outline of a tract. */
const ring = [
  { lat: -2.47, lon: -48.48 },
  { lat: -2.47, lon: -48.47 },
  { lat: -2.48, lon: -48.47 },
];

/**
 * Makes a lot out of any ring, so a tract can be passed as its own single lot.
 */
const nameLot = (lot: typeof ring) => ({ ring: lot, areaM2: 1, name: 'Lote 1', color: '' });

/** None is kept here. */
const openSaved = () => expect.unreachable();

// The photo lies under a vertex id of the project open before. The `openSaved` passed here fails
// the test when called, which also proves that the lot is begun and not taken from the store.
test("a lot begins without the photos of its tract's vertices", () => {
  const app = openHome({ step: 'satellite-draw', photos: new Map([['sat_0', {} as PhotoEntry]]) });
  sendLotToDocuments(app, { ring, lots: [nameLot(ring)] }, 0, openSaved);
  expect(app.latest()).toMatchObject({
    step: 'property-info',
    project: { propertyInfo: { nomeImovel: 'Lote 1' } },
  });
  expect(app.latest().photos.size).toBe(0);
});

// The columns are the title, the value of `pointsListBack` and the step expected after going back.
// Only the last row differs from its way back: from the saved projects, the user first returns to
// the order of the vertices.
test.each([
  ['the list of lots', 'parcels', 'parcels'],
  ['the map', 'satellite-draw', 'satellite-draw'],
  ['the saved projects', 'open-project', 'order-vertices'],
] as const)('"Voltar" leads from a lot back to where it was opened: %s', (_, pointsListBack, expected) => {
  const app = openHome({ step: 'satellite-draw' });
  sendLotToDocuments(app, { ring, lots: [nameLot(ring)] }, 0, openSaved);
  // Replaces the 'satellite-draw' that sending has just set, so that each row tests its own way
  // back.
  app.update((state) => ({ ...state, pointsListBack }));
  leavePropertyInfo(app);
  expect(app.latest().step).toBe(expected);
});

// Keeps one open project with an owner and sends lots of three different tracts: the project's
// own, one far away and one that merely touches it. Only the first may inherit the name and the
// owner.
test('a lot has the owner of the project whose land was divided, and of no other', () => {
  const ownerOf = (tract: typeof ring) => {
    const project = beginProject(buildParsedDataFromLatLon(ring), 'satellite');
    const propertyInfo = { ...project.propertyInfo, nomeImovel: 'Sítio Novo', proprietario: 'Ana Souza' };
    const app = openHome({ step: 'satellite-draw', project: { ...project, propertyInfo } });
    // Read before the lot is sent, because sending puts the lot in the place of the open project.
    const ownerOnPlan = findTractInfo(app.latest(), tract)?.proprietario;
    sendLotToDocuments(app, { ring: tract, lots: [nameLot(tract)] }, 0, openSaved);
    const { nomeImovel, proprietario } = app.latest().project.propertyInfo;
    return [nomeImovel, proprietario, ownerOnPlan];
  };
  expect(ownerOf(ring)).toEqual(['Sítio Novo — Lote 1', 'Ana Souza', 'Ana Souza']);
  // The same shape one whole degree further north: equal form and size do not make it the same
  // land.
  expect(ownerOf(ring.map(({ lat, lon }) => ({ lat: lat + 1, lon })))).toEqual(['Lote 1', '', undefined]);
  const [west, , south] = ring;
  // The other half of the rectangle around `ring`. It shares the diagonal and two corners with the
  // open project, which is still not enough to inherit the owner.
  const neighbour = [west!, south!, { lat: -2.48, lon: -48.48 }];
  expect(ownerOf(neighbour)).toEqual(['Lote 1', '', undefined]);
});

test('lots of land that belongs to no open project name the user’s own company and technician', () => {
  const lots = divideEqual(ring, 0, 2).parcels.map((lot, i) => ({
    ...lot,
    name: `Lote ${i + 1}`,
    color: '',
  }));
  // Two companies are in the state: `companyInfo` comes with what was open, `companyProfile` is
  // the user's own. The open project does not hold this land, so the profile has to win, including
  // its last technician and registration.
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
  sendLotToDocuments(app, { ring, lots }, 0, openSaved);
  const { companyInfo, project } = app.latest();
  expect([companyInfo.nomeEmpresa, project.propertyInfo.tecnico]).toEqual(['Topo Sul', 'Bia Prado']);

  // The first half of the test left a lot open. Closing it lets `openLots` start without an open
  // project as well.
  app.update(closeProject);
  openLots(app, { ring, lots });
  const [lot] = listChildProjects(app.latest().tools.parcelsOf!);
  expect(lot!.snapshot.companyInfo.nomeEmpresa).toBe('Topo Sul');
  expect(lot!.snapshot.propertyInfo).toMatchObject({ tecnico: 'Bia Prado', crea: 'PA-1' });
});

// Divides the same square three times, with the project open, with nothing open and with one of
// its lots open, and expects the same owner and company each time.
test('a tract that is divided again keeps its owner and company, and takes none from a lot', () => {
  // Counts in hundredths of a degree from the north-west corner, with `y` growing southwards:
  // place(1, 1) is latitude -2.48, longitude -48.47.
  const place = (x: number, y: number) => ({ lat: -2.47 - y / 100, lon: -48.48 + x / 100 });
  const ring = [place(0, 0), place(1, 0), place(1, 1), place(0, 1)];
  // Cuts the square from north to south at `x`: 0.5 gives two halves, 0.4 a narrower western lot.
  const cutAt = (x: number) =>
    [
      [place(0, 0), place(x, 0), place(x, 1), place(0, 1)],
      [place(x, 0), place(1, 0), place(1, 1), place(x, 1)],
    ].map((lot, i) => ({ ring: lot, areaM2: 1, name: `Lote ${i + 1}`, color: '' }));
  const project = beginProject(buildParsedDataFromLatLon(ring), 'satellite');
  const propertyInfo = { ...project.propertyInfo, nomeImovel: 'Sítio Novo', proprietario: 'Ana Souza' };
  const companyInfo = { ...emptyCompanyInfo, nomeEmpresa: 'Topo Norte' };
  const app = openHome({ project: { ...project, propertyInfo }, companyInfo });
  // Returns name, owner and company as stored for each lot, read back through the parent's id and
  // not from the drawing.
  const divide = (x: number) => {
    openLots(app, { ring, lots: cutAt(x) });
    const lots = listChildProjects(app.latest().tools.parcelsOf!);
    return lots.map(({ name, snapshot }) => [
      name,
      snapshot.propertyInfo.proprietario,
      snapshot.companyInfo.nomeEmpresa,
    ]);
  };
  const expected = [1, 2].map((number) => [`Sítio Novo — Lote ${number}`, 'Ana Souza', 'Topo Norte']);
  expect(divide(0.5)).toEqual(expected);

  const [lot] = listChildProjects(app.latest().tools.parcelsOf!);
  const sold = { ...lot!.snapshot.propertyInfo, proprietario: 'Rui Lima' };
  // The first lot gets an owner of its own and a later date than before. That change belongs to
  // the lot and must not reach the tract at the next division.
  saveProject({ ...lot!, snapshot: { ...lot!.snapshot, propertyInfo: sold }, updatedAt: lot!.updatedAt + 1 });
  // With nothing open, the tract's owner can only be found in the store.
  app.update(() => emptyAppState);
  expect(divide(0.4)).toEqual(expected);

  const apart = listProjects().find(({ id }) => id === lot!.id)!;
  // Now the lot with the other owner is the open project, and it lies on the tract being divided.
  // It still must not count as the tract.
  app.update((state) => ({ ...state, project: reopenProject(apart).project }));
  expect(divide(0.3)).toEqual(expected);
});

test('dividing the other half of a farm leaves the lots of the first half alone', () => {
  const place = (x: number, y: number) => ({ lat: -2.47 - y / 100, lon: -48.48 + x / 100 });
  // A stream with many corners parts the farm into halves of the same area.
  const bends = [0, 0.1, 0, -0.1, 0, 0.1, 0, -0.1, 0];
  // Nine points from top to bottom. The bends of 0.1 to either side cancel out, so each half keeps
  // an area of 1. Of the eleven corners of a half, nine belong to the other half too, which makes
  // the two easy to confuse by shared corners or by size.
  const stream = bends.map((bend, i) => place(1 + bend, i / 8));
  const halves = [
    [place(0, 1), place(0, 0), ...stream],
    [place(2, 0), place(2, 1), ...stream.toReversed()],
  ];
  const app = openHome({ step: 'satellite-draw' });
  const ids = halves.map((half) => {
    const lots = divideEqual(half, 0, 2).parcels.map((lot, i) => ({
      ...lot,
      name: `Lote ${i + 1}`,
      color: '',
    }));
    openLots(app, { ring: half, lots });
    return app.latest().tools.parcelsOf!;
  });
  // Counted only after both divisions, so lots of the first half that were replaced by the second
  // would show here.
  expect(ids.map((id) => listChildProjects(id).length)).toEqual([2, 2]);
  expect(ids[0]).not.toBe(ids[1]);
});

// Divides a tract in two, then cuts the first lot once more, which puts a new corner on the side
// it shares with the second.
test('a lot that is sent again has the corner that its neighbour was given since', () => {
  const app = openHome({ step: 'satellite-draw' });
  const settings = { ...defaultDivisionSettings, parts: 2 };
  const layer = buildSubdivisionLayer(ring, recomputeDivision(ring, settings).preview, settings);
  openLots(app, { ring, lots: listAppliedLots(layer) });
  const [, second] = listChildProjects(app.latest().tools.parcelsOf!);

  const across = { ...settings, az: 90 };
  // The first lot is divided as a tract of its own, with the rest of the layer as its
  // surroundings, and its parts then replace it. The layer goes from two lots to three, and the
  // former second lot moves to index 2.
  const { preview } = recomputeDivision(tractOfLot(layer, 0), across, surroundingsOf(layer, 0));
  const lots = listAppliedLots(replaceLot(layer, 0, preview, across));
  const opened: SavedProject[] = [];
  sendLotToDocuments(app, { ring, lots }, 2, (saved) => opened.push(saved));
  // The stored project is found again by its land although its number changed from 2 to 3. Its one
  // additional point is the end of the new cut, so it now borders on two lots where it had one.
  expect(opened).toMatchObject([{ id: second!.id, name: 'Lote 3', pointCount: second!.pointCount + 1 }]);
  expect(opened[0]!.snapshot.confrontantes).toEqual(expect.arrayContaining(['Lote 1', 'Lote 2']));
});

test('after a look at an import that ended in lots, the next drawing leads back to no import', () => {
  const lots = divideEqual(ring, 0, 2).parcels.map((lot) => ({ ...lot, name: 'Lote', color: '' }));
  // The map still holds the import that was looked at; `openLots` has to clear it.
  const map = { features: [], checked: {} as CheckedImport };
  const app = openHome({ step: 'satellite-draw', tools: { ...noToolStarts, map } });
  openLots(app, { ring, lots });
  expect(app.latest()).toMatchObject({ step: 'parcels', tools: { map: null } });
});

test('the lots of a tract that was surveyed in the zone beside its own stand among its corners', () => {
  // Eastings near 167,000 m at this northing lie outside the six degrees of a UTM zone, so a zone
  // worked out from latitude and longitude would be the one beside it. The fractions make a
  // coordinate that was converted and rounded on the way easy to notice.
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
  // The drawn outline and the vertices handed to the map must agree on the names and the zone of
  // the corners.
  expect(outline).toMatchObject(ring.map(({ name, zone }) => ({ name, zone })));
  const lots = divideEqual(ring, 0, 2).parcels.map((lot, i) => ({
    ...lot,
    name: `Lote ${i + 1}`,
    color: '',
  }));
  openLots(app, { ring, lots });
  const surveys = listChildProjects(app.latest().tools.parcelsOf!).map(({ snapshot }) => snapshot);
  const places = surveys.flatMap(({ orderedVertices }) => orderedVertices.map(({ e, n }) => `${e} ${n}`));
  // Compares eastings and northings as text, so a surveyed corner has to come through the map and
  // the division without the slightest change. Corners made by the cut may stand beside them.
  expect(places).toEqual(expect.arrayContaining(corners.map(({ e, n }) => `${e} ${n}`)));
  expect(surveys.map(({ parsedData }) => parsedData.info.coordinateSystem)).toEqual(
    Array(2).fill(survey.info.coordinateSystem),
  );
});

describe('the lots of a surveyed farm', () => {
  // The farm measures 400 m by 300 m: square(1, 1) is 500,400 east and 8,250,300 north.
  const square = (x: number, y: number) => [500_000 + 400 * x, 8_250_000 + 300 * y] as const;
  // Runs from the south-west corner to the south-east, north-east and north-west. The ids count
  // from 0, the names from 1.
  const corners = [square(0, 0), square(1, 0), square(1, 1), square(0, 1)].map(([e, n], i) =>
    testPoint(e, n, { id: `${i}`, name: `HKLO-M-000${i + 1}` }),
  );
  // Each neighbour lies along the side that begins at the corner of the same index: south, east,
  // north, west. The two records below fit this, with the stream from corner 2 to 3 in the north
  // and the eastern neighbour from corner 1 to 2.
  const neighbours = ['Rodovia PA-150', 'Ana Reis', 'Córrego da Onça', 'Caio Lima'];
  const stream = { fromPointId: '2', toPointId: '3', confrontante: neighbours[2], boundaryType: 'LN1' };
  const ana = { fromPointId: '1', toPointId: '2', confrontante: neighbours[1], neighborCns: '12.345-6' };

  /** The farm lies saved on the device; nothing is open, as after a restart. */
  function openDevice() {
    // The project is opened first because `showProjectOnMap` supplies the ring with its names and
    // zones. Only then is the state emptied, which leaves the saved farm as the only source.
    const begun = beginProject({ ...survey, points: corners, boundaries: [stream, ana] }, 'import');
    const project = {
      ...begun,
      orderedVertices: begun.parsedData.points,
      confrontantes: neighbours,
      propertyInfo: { ...begun.propertyInfo, nomeImovel: 'Sítio', proprietario: 'Rui Prado' },
      sigefProvided: { ...begun.sigefProvided, sncr: '950.033', tipoLimite: 'LA1' },
    };
    saveProject(toSavedProject(project, emptyCompanyInfo, 'result'));
    const app = openHome({ project });
    showProjectOnMap(app);
    const ring = app.latest().tools.map!.vertices!;
    app.update(() => ({ ...emptyAppState, step: 'satellite-draw' }));
    return { app, ring };
  }

  // Cuts into equal columns numbered from west to east. Each column reaches from the southern side
  // to the northern one, so it borders on both the road and the stream.
  const columns = (tract: readonly RingVertex[], parts: number) =>
    buildSubdivisionLayer(tract, divideEqual(tract, 0, parts), { ...defaultDivisionSettings, parts });

  /** Sends a lot as the map does, and keeps what was typed in it. */
  function send(app: App, layer: SubdivisionLayer, index: number, typed: Partial<OpenProject> = {}) {
    const openStored = (saved: SavedProject) => app.update((state) => openStoredProject(state, saved));
    sendLotToDocuments(app, { ring: layer.parentVertices, lots: listAppliedLots(layer) }, index, openStored);
    const { project, companyInfo } = app.latest();
    const edited = { ...project, ...typed };
    const saved = toSavedProject(edited, companyInfo, 'result')!;
    // The later date makes the typed values newer than what sending itself has stored. The
    // function returns the edited project, while the app's state still holds the one before the
    // typing.
    saveProject({ ...saved, updatedAt: saved.updatedAt + 5 });
    return edited;
  }

  // Sorted, because the order of the sides depends on where a lot's ring begins. The copy keeps
  // `sort` from reordering the project's own list.
  const sidesOfLot = ({ confrontantes }: OpenProject) => [...confrontantes].sort();

  it('know owner, neighbours and registrations when they are sent one by one after a restart', () => {
    const { app, ring } = openDevice();
    const layer = columns(ring, 3);
    const cornersByName = new Map<string, string>();
    for (const index of [0, 1, 2]) {
      const lot = send(app, layer, index);
      expect(lot.propertyInfo).toMatchObject({
        nomeImovel: `Sítio — Lote ${index + 1}`,
        proprietario: 'Rui Prado',
      });
      // The registration code passes from the farm to its lots, but the kind of limit chosen for
      // the whole farm does not.
      expect(lot.sigefProvided).toMatchObject({ sncr: '950.033', tipoLimite: '' });
      const keepsNames = keepsVertexNames(lot.orderedVertices, lot.parsedData!.preserveVertexNames);
      labelVertices(lot.orderedVertices, keepsNames).forEach((label, i) => {
        const { e, n } = lot.orderedVertices[i]!;
        // The first lot to use a label fixes its place, and later lots are compared with it. A
        // label that stood for two different places would fail here, although each lot is named on
        // its own.
        expect(cornersByName.get(label) ?? `${e} ${n}`).toBe(`${e} ${n}`);
        cornersByName.set(label, `${e} ${n}`);
      });
      // Lots whose index differs by one lie side by side: the middle lot has both others, an outer
      // lot only the middle one.
      const inner = ['Lote 1', 'Lote 2', 'Lote 3'].filter((_, i) => Math.abs(i - index) === 1);
      // Only the first lot reaches the western neighbour and only the last one the eastern. For
      // index 0 the sides are the road, the stream, the second lot and the western neighbour.
      const outer = [index === 0 && neighbours[3], index === 2 && neighbours[1]].filter(Boolean);
      expect(sidesOfLot(lot)).toEqual([neighbours[0], neighbours[2], ...inner, ...outer].sort());
      const known = lot.parsedData!.boundaries!;
      // What was chosen for all sides of the farm is no fact of one of them.
      const typed = known.filter(({ boundaryType }) => boundaryType);
      expect(typed).toMatchObject([{ confrontante: stream.confrontante, boundaryType: 'LN1' }]);
      if (index === 2) expect(known.map(({ neighborCns }) => neighborCns)).toContain(ana.neighborCns);
    }
    // Two cuts with two ends each give the four new corners D1 to D4, beside the four surveyed
    // ones that keep their names.
    expect([...cornersByName.keys()].sort()).toEqual(
      ['D1', 'D2', 'D3', 'D4', ...corners.map(({ name }) => name)].sort(),
    );
  });

  // The empty name is a case of its own: a neighbour that was cleared in the tract's project has
  // to arrive as cleared, not be filled in again from the farm.
  it.each(['Bia Reis', ''])(
    'take over "%s" from the project that the division left of the tract',
    (typed) => {
      const { app, ring } = openDevice();
      const layer = columns(ring, 2);
      openLots(app, { ring, lots: listAppliedLots(layer) });
      // Dividing leaves two projects of the same land: this one, which carries `subdivision`, and
      // the farm as it was saved. The typed name goes only into the first.
      const divided = listProjects().find(({ subdivision }) => subdivision)!;
      expect(divided.snapshot.sigefProvided?.tipoLimite).toBe('LA1');
      const confrontantes = divided.snapshot.confrontantes.map((name) =>
        name === 'Ana Reis' ? typed : name,
      );
      const snapshot = { ...divided.snapshot, confrontantes };
      saveProject({ ...divided, snapshot, updatedAt: divided.updatedAt + 5 });
      const farm = listProjects().find(({ parcel, subdivision }) => !parcel && !subdivision)!;
      // The layer is linked to the farm and not to the divided project, so the lot must still find
      // the newer name beside the project that the link points to.
      saveSubdivisionLayer({ ...layer, projectId: farm.id });
      app.update(() => emptyAppState);
      expect(sidesOfLot(send(app, layer, 1))).toEqual([typed, 'Córrego da Onça', 'Lote 1', 'Rodovia PA-150']);
    },
  );

  it('take over what was typed in the farm since, also while one of them is open', () => {
    const { app, ring } = openDevice();
    const farm = listProjects()[0]!;
    const layer = columns(ring, 2);
    openLots(app, { ring, lots: listAppliedLots(layer) });
    send(app, layer, 0);
    const confrontantes = neighbours.map((name) => (name === 'Ana Reis' ? 'Bia Reis' : name));
    // Nine milliseconds ahead of now is later than the five that `send` adds, so the farm is the
    // newest of the saved projects. The first lot is still open when the second is sent.
    saveProject({ ...farm, snapshot: { ...farm.snapshot, confrontantes }, updatedAt: Date.now() + 9 });
    expect(sidesOfLot(send(app, layer, 1))).toContain('Bia Reis');
  });

  // The same farm with two facts emptied: its registration code and its eastern neighbour.
  const clearFacts = (project: OpenProject): OpenProject => ({
    ...changeSigefData(project, { ...project.sigefProvided, sncr: '' }),
    confrontantes: neighbours.with(1, ''),
  });
  // Just as empty, but under another id and without property data: a different project on the same
  // land, whose gaps say nothing about the farm.
  const beginBlank = (project: OpenProject): OpenProject => ({
    ...clearFacts(project),
    meta: { ...project.meta!, id: 'blank' },
    propertyInfo: emptyPropertyInfo,
  });
  const sendNone = () => undefined;

  // The columns after the title are how the lots were opened before, what happens to the farm, and
  // the neighbour and code expected afterwards. A fact cleared in the farm itself disappears from
  // the lot, while an empty second project takes nothing away.
  it.each([
    ['forget what was cleared in the farm since', sendNone, clearFacts, '', ''],
    ['forget it also when they were opened together', openLots, clearFacts, '', ''],
    ['forget nothing that another project never knew', sendNone, beginBlank, 'Ana Reis', '950.033'],
    ['nor when they were opened together', openLots, beginBlank, 'Ana Reis', '950.033'],
  ])('%s', (_, open, change, neighbour, code) => {
    const { app, ring } = openDevice();
    const farm = reopenProject(listProjects()[0]!).project;
    const layer = columns(ring, 2);
    open(app, { ring, lots: listAppliedLots(layer) });
    const { confrontantes, propertyInfo } = send(app, layer, 1);
    // Sends the lot again with a road name and a district typed in it. Both must survive in all
    // four cases, whatever becomes of the facts that came from the farm.
    send(app, layer, 1, {
      confrontantes: confrontantes.map((name) => (name === 'Rodovia PA-150' ? 'BR-262' : name)),
      propertyInfo: { ...propertyInfo, comarca: 'Porto Sereno' },
    });
    const changed = toSavedProject(change(farm), emptyCompanyInfo, 'result')!;
    // Far enough ahead to be newer than both earlier saves of the lot, which were dated five
    // milliseconds ahead.
    saveProject({ ...changed, updatedAt: Date.now() + 99 });
    app.update(() => emptyAppState);

    const lot = send(app, layer, 1);
    expect(sidesOfLot(lot)).toEqual([neighbour, 'BR-262', 'Córrego da Onça', 'Lote 1'].sort());
    const info = describeProperty(lot.propertyInfo, lot.sigefProvided);
    expect(info).toMatchObject({ proprietario: 'Rui Prado', comarca: 'Porto Sereno', codigoIncra: code });
  });

  it('are no tract themselves, also when one that is open has nearly all of the land', () => {
    const { app, ring } = openDevice();
    const [a, b, c, d] = ring as [RingVertex, RingVertex, RingVertex, RingVertex];
    const between = (from: RingVertex, to: RingVertex) => ({
      lat: from.lat + 0.97 * (to.lat - from.lat),
      lon: from.lon + 0.97 * (to.lon - from.lon),
    });
    // Two points at 97 percent of the southern and northern sides. The cut between them leaves the
    // first lot with nearly the whole farm and the second with a narrow strip in the east.
    const cut = [between(a, b), between(d, c)] as const;
    const halves = columns(ring, 2);
    const [most, rest] = [
      [a, cut[0], cut[1], d],
      [cut[0], b, c, cut[1]],
    ];
    const layer = { ...halves, parcels: halves.parcels.map((lot, i) => ({ ...lot, ring: i ? rest : most })) };
    // Leaves the large lot open. Judged by covered area alone it could pass for the farm, and the
    // strip would then lose its eastern neighbour or take the wrong name.
    send(app, layer, 0);
    expect(sidesOfLot(send(app, layer, 1))).toEqual([
      'Ana Reis',
      'Córrego da Onça',
      'Lote 1',
      'Rodovia PA-150',
    ]);
    // Once the farm is divided otherwise, both are lots of before.
    openLots(app, { ring, lots: listAppliedLots(halves) });
    // The two halves count as new lots, and the uneven ones remain stored under names that mark
    // them as belonging to the earlier division.
    expect(
      listProjects().filter(({ parcel, name }) => parcel && !name.endsWith('(divisão anterior)')),
    ).toHaveLength(2);
  });

  it('can be divided as a tract, with their own owner and the lots beside them', () => {
    const { app, ring } = openDevice();
    // The middle lot of three, which has another lot on either side.
    const lot = send(app, columns(ring, 3), 1);
    const propertyInfo = { ...lot.propertyInfo, proprietario: 'Bia Reis' };
    // The new owner is set only in the open project and not saved, so the parts have to take it
    // from there.
    app.update((state) => ({ ...state, project: { ...lot, propertyInfo } }));
    showProjectOnMap(app);
    const part = send(app, columns(app.latest().tools.map!.vertices!, 2), 0);
    expect(part.propertyInfo).toMatchObject({
      nomeImovel: 'Sítio — Lote 2 — Lote 1',
      proprietario: 'Bia Reis',
    });
    // The other part of the same tract goes by its short name, while the lot beyond the tract's
    // edge is named in full as a project of its own.
    expect(sidesOfLot(part)).toEqual(['Córrego da Onça', 'Lote 2', 'Rodovia PA-150', 'Sítio — Lote 1']);
  });

  it('know them in a part of the farm, too, once it was divided with the farm open', () => {
    const { app, ring } = openDevice();
    const half = divideEqual(ring, 0, 2).parcels[0]!.ring;
    const layer = columns(half, 2);
    // Half of the farm is not recognised as the farm, so without a link between the two the lot
    // begins without an owner.
    expect(send(app, layer, 0).propertyInfo.proprietario).toBe('');
    const [farm] = listProjects().filter(({ parcel }) => !parcel);
    // The link a division gets when it is made with the farm open. From here on the lots know the
    // farm through `projectId`, even though nothing is open.
    saveSubdivisionLayer({ ...layer, projectId: farm!.id });
    app.update(() => emptyAppState);
    const lot = send(app, layer, 0);
    expect(lot.propertyInfo.proprietario).toBe('Rui Prado');
    expect(sidesOfLot(lot)).toEqual(['Caio Lima', 'Córrego da Onça', 'Lote 2', 'Rodovia PA-150']);
    // The eastern lot ends in the middle of the farm, where no neighbour is known, so that side
    // stays empty.
    expect(sidesOfLot(send(app, layer, 1))).toEqual(['', 'Córrego da Onça', 'Lote 1', 'Rodovia PA-150']);
  });

  // Goes from four lots to five and back to four. The third lot is followed by its project id
  // while its number changes from 3 to 4 and back.
  it('name the lots that lie there now, whatever was divided, sent and typed before', () => {
    const { app, ring } = openDevice();
    const layer = columns(ring, 4);
    const third = send(app, layer, 2);
    const typed = third.confrontantes.map((name) => (name === neighbours[0] ? 'BR-262' : name));
    // Sent a second time only to save the typed road name; the id returned is the one that the
    // later checks look for.
    const id = send(app, layer, 2, { confrontantes: typed }).meta!.id;

    const settings = { ...defaultDivisionSettings, parts: 2 };
    const again = divideEqual(tractOfLot(layer, 0), 0, 2, surroundingsOf(layer, 0));
    // The westernmost lot is cut in two, so all lots after it move up by one and the third now has
    // index 3.
    const five = replaceLot(layer, 0, again, settings);
    const sent = send(app, five, 3);
    expect(sent.meta!.id).toBe(id);
    expect(sent.propertyInfo.nomeImovel).toBe('Sítio — Lote 4');
    expect(sidesOfLot(sent)).toEqual(['BR-262', 'Córrego da Onça', 'Lote 3', 'Lote 5']);

    send(app, five, 0);
    // Back to the first four lots. The half of the western lot sent just before no longer exists
    // in this division and is kept as a lot of the earlier one.
    openLots(app, { ring, lots: listAppliedLots(layer) });
    const names = listProjects().map(({ name }) => name.replace('Sítio — ', ''));
    // The farm's name appears twice: once for the farm as it was saved and once for the project of
    // the divided tract.
    expect(names.sort()).toEqual(
      ['Lote 1', 'Lote 1 (divisão anterior)', 'Lote 2', 'Lote 3', 'Lote 4', 'Sítio', 'Sítio'].sort(),
    );
    const [lot] = listProjects().filter((project) => project.id === id);
    // The typed road name stays, while the names of the lots on either side follow the current
    // numbering.
    expect([...lot!.snapshot.confrontantes].sort()).toEqual([
      'BR-262',
      'Córrego da Onça',
      'Lote 2',
      'Lote 4',
    ]);
  });

  // The distances run from a few centimetres to several metres, and the lot must be found again
  // under its id each time.
  it.each([0.12, 1, 12])(
    'keep their neighbours and what was typed where a corner is corrected by %f m',
    (metres) => {
      const { app, ring } = openDevice();
      const id = send(app, columns(ring, 2), 1).meta!.id;
      const [first, second, ...others] = ring;
      // Moves the south-east corner southwards, with metres turned into degrees of latitude: 12 /
      // 110,600 is about 0.00011 degrees. The zone is kept but the name is left out, since the
      // surveyed name belongs to the old place.
      const moved = { lat: second!.lat - metres / 110_600, lon: second!.lon, zone: second!.zone };
      const corrected = columns([first!, moved, ...others], 2);
      const east = send(app, corrected, 1);
      expect(east.meta!.id).toBe(id);
      expect(sidesOfLot(east)).toEqual(['Ana Reis', 'Córrego da Onça', 'Lote 1', 'Rodovia PA-150']);
      expect(sidesOfLot(send(app, corrected, 0))).toEqual([
        'Caio Lima',
        'Córrego da Onça',
        'Lote 2',
        'Rodovia PA-150',
      ]);
      const names = east.orderedVertices.map(({ name }) => name).sort();
      // The eastern lot has four corners: the two ends of the cut, the moved corner and the
      // north-east one. Only the last still carries its surveyed name, so the other three are
      // numbered D1 to D3.
      expect(names).toEqual(['D1', 'D2', 'D3', 'HKLO-M-0003']);
    },
  );
});
