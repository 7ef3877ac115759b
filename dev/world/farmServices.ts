/*
 * Answers requests in the shape of several public services with made-up data. An exported function
 * takes an Ask, compares its path and returns a body, or undefined for a path it doesn't know;
 * inpe instead hands other paths on to mapServices. Mining records and quick deforestation alerts
 * are built once when the module loads, while weather, fires and the dates of alerts are counted
 * from the current day at each request. Fires and both kinds of alerts draw on the same clearings.
 * An edition above 1 adds records at the place asked about, or lowers the last vegetation value.
 */
import { chance, choose } from './chance.ts';
import type { Reserve } from './layout.ts';
import { firstOf } from './lists.ts';
import { boxesMeet, mapServices, queryArcgis } from './maps.ts';
import { clearings, farmClearings, lastYear, municipality, properties } from './municipality.ts';
import { type Box, boxOf } from './outlines.ts';
import { drawPicture } from './pictures.ts';
import { fromLonLat, type Position, toLonLat, toPlane } from './plane.ts';
import type { AreaRecord } from './records.ts';
import { ringsMeet } from './rings.ts';
import { type Answer, type Ask, type Feature, readBox } from './service.ts';

/**
 * What a farm's dossier asks: mining, weather, soil, aptitude, fires, deforestation alerts, vegetation. Their second
 * edition ("/world/control?set=anm:edition:2" and so on) has news of every farm, as a check of watched farms raises it.
 */

const dayMs = 86_400_000;
/**
 * Days are counted in UTC, so a new one begins at midnight UTC and not at local midnight.
 */
const today = () => Math.floor(Date.now() / dayMs);
/**
 * Day 1 gives 1970-01-02. A day that is not a finite number makes toISOString throw, so callers
 * check first.
 */
const dateText = (day: number) => new Date(day * dayMs).toISOString().slice(0, 10);
/**
 * Without a count the spread adds nothing; only the answer about fires passes one.
 */
const collect = (features: Feature[], count?: { numberMatched: number }) => ({
  body: JSON.stringify({ type: 'FeatureCollection', features, ...count }),
});
/**
 * Runs counterclockwise from the south-western corner and repeats it at the end, because a GeoJSON
 * ring has to be closed.
 */
const boxRing = ([west, south, east, north]: Box): Position[] => [
  [west, south],
  [east, south],
  [east, north],
  [west, north],
  [west, south],
];

// -- Mining ----------------------------------------------------------------------------------------------------------

const phases = [
  'REQUERIMENTO DE PESQUISA',
  'AUTORIZAÇÃO DE PESQUISA',
  'DIREITO DE REQUERER A LAVRA',
  'REQUERIMENTO DE LAVRA',
  'CONCESSÃO DE LAVRA',
  'LICENCIAMENTO',
  'DISPONIBILIDADE',
];
const substances = [
  'MINÉRIO DE OURO',
  'AREIA',
  'BAUXITA',
  'ARGILA',
  'CASCALHO',
  'CAULIM',
  'MINÉRIO DE FERRO',
];

/**
 * The index sets the process number as well as the name and substance: index 0 gives 850.100. The
 * records made at load use 0 to 39, so the 800 used for news gives 850.900 and can't clash with
 * them.
 */
function describeProcess(index: number, box: Box, fase: string, year: number): AreaRecord {
  // The box is in degrees; its corners go to the plane so that the area can be worked out in
  // metres. A box of 1000 m by 800 m gives 800,000 m², which is 80 ha.
  const [west, south] = fromLonLat([box[0], box[1]]);
  const [east, north] = fromLonLat([box[2], box[3]]);
  const properties = {
    PROCESSO: `850.${String(100 + index)}/${year}`,
    ANO: year,
    AREA_HA: Math.round((east - west) * (north - south)) / 10_000,
    FASE: fase,
    ULT_EVENTO: `100 - PROTOCOLIZADO EM 12/03/${year}`,
    NOME: `Mineração Exemplo ${1 + (index % 9)} Ltda.`,
    SUBS: choose(substances, index, 2),
    USO: 'INDUSTRIAL',
    UF: municipality.uf,
  };
  return { ring: boxRing(box), box, properties };
}

const { u0, v0, u1, v1 } = municipality.extent;
const miningRecords = Array.from({ length: 40 }, (_, index) => {
  // The first one touches the example farm.
  const corner: Position =
    index === 0
      ? [300, -2400]
      : [u0 + chance(index, 3) * (u1 - u0 - 4000), v0 + chance(index, 4) * (v1 - v0 - 4000)];
  // Sizes run from 900 m to 3500 m, below the 4000 m that the corners keep from the eastern and
  // northern edges, so the random areas fit in the municipality.
  const size = 900 + 2600 * chance(index, 5);
  const [west, south] = toLonLat(toPlane(corner));
  // Turns metres into degrees with fixed lengths of a degree, which suit places near the equator.
  // The height is four fifths of the width: 2000 m wide means 1600 m high.
  const [eastwards, northwards] = [size / 111_200, (size * 0.8) / 110_600];
  const year = 1996 + Math.floor(chance(index, 6) * 28);
  return describeProcess(
    index,
    [west, south, west + eastwards, south + northwards],
    choose(phases, index, 1),
    year,
  );
});

/** A question about an outline comes as a form. */
export function anm({ path, query, body, edition }: Ask) {
  if (path !== '/arcgis/rest/services/SIGMINE/dados_anm/FeatureServer/0/query') return undefined;
  const asked = body ? new URLSearchParams(body) : query;
  // Questions without an outline go to all records; only an outline needs the test against rings
  // below.
  if (asked.get('geometryType') !== 'esriGeometryPolygon') return queryArcgis(miningRecords, asked);
  const { rings }: { rings: Position[][] } = JSON.parse(asked.get('geometry') ?? '{}');
  // The outline is already read into rings and ringsMeet does the choosing by place, so
  // queryArcgis gets the question without it.
  asked.delete('geometry');
  const found = miningRecords.filter(({ ring }) => rings.some((outline) => ringsMeet(outline, ring)));
  // The filter made a new array, so this addition lasts for one answer and miningRecords stays as
  // it was. The new process covers the whole box around the first ring asked about.
  if (edition > 1) {
    found.push(describeProcess(800, boxOf(firstOf(rings)), 'REQUERIMENTO DE LAVRA', lastYear));
  }
  return queryArcgis(found, asked);
}

// -- Weather, soil, aptitude -----------------------------------------------------------------------------------------

/** How the service writes a value of the last days, which are not in yet. */
const notInYet = -999;

export function nasaPower({ path, query }: Ask) {
  if (path !== '/api/temporal/daily/point') return undefined;
  // Turns 20240305 into 2024-03-05 and then into a day number; a missing or unreadable date
  // becomes NaN.
  const readDay = (text: string) => Date.parse(text.replace(/(....)(..)(..)/, '$1-$2-$3')) / dayMs;
  const [from, to] = [readDay(query.get('start') ?? ''), readDay(query.get('end') ?? '')];
  // Written as a negation so that NaN is refused too, since comparisons with NaN are false. The
  // upper limit also bounds the loop below.
  if (!(to >= from && to - from < 4000))
    return { status: 422, body: '{"messages":["start or end is invalid"]}' };
  type ValuesByDay = Record<string, number>;
  const parameter: Record<'T2M_MAX' | 'T2M_MIN' | 'PRECTOTCORR', ValuesByDay> = {
    T2M_MAX: {},
    T2M_MIN: {},
    PRECTOTCORR: {},
  };
  for (let day = from; day <= to; day++) {
    const name = dateText(day).replaceAll('-', '');
    // Today and the two days before it count as not in yet and get the marker in all three series.
    const isIn = day < today() - 2;
    // About 55 days in 100 have rain. Squaring makes small amounts more common than large ones: a
    // chance of 0.5 gives 15, and the top is 60.
    const rain = chance(day, 1) < 0.55 ? Math.round(chance(day, 2) ** 2 * 6000) / 100 : 0;
    // Rain lowers the maximum by an eighth of its amount, up to 2.5 from a rain of 20 onwards. A
    // dry day with a chance of 0.5 gets 34.5.
    parameter.T2M_MAX[name] = isIn
      ? Math.round((33.5 - Math.min(rain, 20) / 8 + chance(day, 3) * 2) * 100) / 100
      : notInYet;
    parameter.T2M_MIN[name] = isIn ? Math.round((22 + chance(day, 4) * 1.8) * 100) / 100 : notInYet;
    parameter.PRECTOTCORR[name] = isIn ? rain : notInYet;
  }
  return { body: JSON.stringify({ type: 'Feature', properties: { parameter } }) };
}

/** Soil changes every few kilometres. */
const soilCell = (lon: number, lat: number) => [Math.floor(lon * 20), Math.floor(lat * 20)];

export function soilGrids({ path, query }: Ask) {
  // Cells are a twentieth of a degree wide, and the draws below depend on the cell alone, so
  // points within one cell get the same soil.
  const cell = soilCell(Number(query.get('lon')), Number(query.get('lat')));
  if (path === '/soilgrids/v2.0/classification/query') {
    const name = choose(['Ferralsols', 'Acrisols', 'Plinthosols', 'Gleysols'], ...cell, 1);
    return {
      body: JSON.stringify({
        wrb_class_name: name,
        wrb_class_probability: [[name, 30 + Math.floor(chance(...cell, 2) * 40)]],
      }),
    };
  }
  if (path !== '/soilgrids/v2.0/properties/query') return undefined;
  const clay = 180 + Math.floor(chance(...cell, 3) * 300);
  const sand = 250 + Math.floor(chance(...cell, 4) * 250);
  // Silt is what is left of 1000. Clay stays below 480 and sand below 500, so it can't become
  // negative.
  const amounts: Record<string, number> = { clay, sand, silt: 1000 - clay - sand };
  // The property parameter may be repeated, and the layers keep the order asked. Names other than
  // these three are dropped, and hasOwn also keeps out inherited ones such as toString.
  const layers = query
    .getAll('property')
    .filter((name) => Object.hasOwn(amounts, name))
    .map((name) => ({ name, depths: [{ label: '0-5cm', values: { mean: amounts[name] } }] }));
  return { body: JSON.stringify({ type: 'Feature', properties: { layers } }) };
}

const aptitudes: [code: string, soil: string][] = [
  ['1aBC', 'Latossolo Amarelo distrófico'],
  ['2(b)c', 'Argissolo Vermelho-Amarelo'],
  ['4P', 'Latossolo Amarelo coeso'],
  ['4p', 'Plintossolo Argilúvico'],
  ['5(s)', 'Neossolo Quartzarênico'],
  ['6', 'Gleissolo Háplico'],
];

export function embrapa({ path, query }: Ask) {
  if (path !== '/geoserver/ows') return undefined;
  // The filter writes latitude before longitude, the other way round from the positions elsewhere
  // here. Without a point the answer is an empty collection.
  const point = /POINT\((\S+) (\S+)\)/.exec(query.get('cql_filter') ?? '');
  if (!point) return collect([]);
  const [, lat, lon] = point;
  const [code, soil] = choose(aptitudes, ...soilCell(Number(lon), Number(lat)), 5);
  const properties = {
    legenda: `${code} — ${soil}`,
    legenda_ap: `Classe de aptidão ${code[0]}`,
    solo_comp1: soil,
    apt_comp1: code,
    simb_apt: code,
  };
  return collect([{ type: 'Feature', geometry: null, properties }]);
}

// -- Fires and deforestation -----------------------------------------------------------------------------------------

const recentClearings = clearings.filter(({ year }) => year >= lastYear - 1);
const middleOf = ([west, south, east, north]: Box): Position => [(west + east) / 2, (south + north) / 2];

/** Fires burn where land was lately cleared, on other places each day. */
function listFires(box: Box, edition: number) {
  // Thirty fires for today and thirty for yesterday. Hours count back from now: 0 to 23 for the
  // first group and 24 to 47 for the second, with indexes from 24 on starting again at the first
  // hour.
  const fires = [0, 1].flatMap((age) =>
    Array.from({ length: 30 }, (_, index) => {
      const day = today() - age;
      const hours = age * 24 + (index % 24);
      return { hours, position: middleOf(choose(recentClearings, day, index).box) };
    }),
  );
  // News is three fires in a short row from the middle of the asked box. They still pass the
  // filter below, so in a very small box the later ones may fall outside.
  if (edition > 1) {
    const [lon, lat] = middleOf(box);
    for (let i = 0; i < 3; i++) fires.push({ hours: i, position: [lon + i * 0.002, lat + i * 0.001] });
  }
  // A point is tested as a box without size, its position serving as both corners.
  return fires
    .filter(({ position }) => boxesMeet([...position, ...position], box))
    .map(
      ({ hours, position }): Feature => ({
        type: 'Feature',
        geometry: { type: 'Point', coordinates: position },
        properties: {
          data_hora_gmt: new Date(Date.now() - hours * 3_600_000).toISOString().slice(0, 19),
          satelite: 'AQUA_M-T',
          municipio: municipality.name.toUpperCase(),
          estado: municipality.state.toUpperCase(),
        },
      }),
    );
}

/**
 * The first class stands twice so that a random pick meets it more often. It is also the class
 * given to the farm's own clearings, so it must stay first.
 */
const quickAlertClasses = [
  'DESMATAMENTO_CR',
  'DESMATAMENTO_CR',
  'DESMATAMENTO_VEG',
  'DEGRADACAO',
  'CICATRIZ_DE_QUEIMADA',
  'CS_DESORDENADO',
  'MINERACAO',
];

/** Alerts from quick looks at the forest, which there have been since 2016. */
const quickAlerts = clearings
  .filter(({ year }) => year >= 2016)
  .map(({ index, year, ring, box }) => {
    // Dates come from the index, with months 1 to 7 and days 1 to 28, so each is valid in its
    // month. Index 30 gives 3 March of the clearing's year.
    const feature: Feature = {
      type: 'Feature',
      geometry: { type: 'Polygon', coordinates: [ring] },
      properties: {
        classname: index < farmClearings.length ? quickAlertClasses[0] : choose(quickAlertClasses, index, 91),
        view_date: `${year}-${String(1 + (index % 7)).padStart(2, '0')}-${String(1 + (index % 28)).padStart(2, '0')}`,
        municipality: municipality.name,
        uf: municipality.uf,
        satellite: 'AMAZONIA-1',
      },
    };
    return { box, feature };
  });

export function inpe(ask: Ask) {
  const { path, query, edition } = ask;
  const box = readBox(query.get('bbox'));
  if (path === '/queimadas/geoserver/ows') {
    const fires = listFires(box, edition);
    // The count covers all fires found, not just those sent, so an asker can tell that the limit
    // left some out.
    return collect(fires.slice(0, Number(query.get('count') ?? 1000)), { numberMatched: fires.length });
  }
  if (path === '/geoserver/deter-cerrado-nb/ows') return collect([]);
  if (path === '/geoserver/deter-amz/ows') {
    const found = quickAlerts.filter((alert) => boxesMeet(alert.box, box)).map(({ feature }) => feature);
    return collect(found.slice(0, Number(query.get('maxFeatures') ?? 1000)));
  }
  return mapServices.inpe(ask);
}

interface AlertQuestion {
  query?: string;
  variables?: { email?: string; password?: string; limit?: number } & AskedPlace;
}
/** Properties by their code, or a box: south, west, north and east. */
interface AskedPlace {
  codes?: string[];
  bb?: [number, number, number, number];
}

interface AlertedLand {
  index: number;
  box: Box;
  areaHa: number;
  reserve?: Reserve;
}

/**
 * Sign-in hands out this one fixed value and later questions must send it back, so no sessions
 * need to be kept.
 */
const token = 'token-of-the-local-run';

/** Any account signs in but one whose password is "errada". */
export function mapbiomas({ path, query, body, headers, edition, world }: Ask) {
  // Comes before the token check because the pictures are fetched by the plain addresses that
  // describeAlert writes.
  if (path === '/picture.jpg') return drawAlert(query);
  if (path !== '/api/v2/graphql') return undefined;
  const refuse = (message: string) => ({ body: JSON.stringify({ errors: [{ message }] }) });
  const { query: text = '', variables = {} }: AlertQuestion = JSON.parse(body || '{}');
  // The question is recognised by this word in its text and isn't parsed; other questions with a
  // valid token are answered with alerts.
  if (text.includes('signIn')) {
    const isKnown = variables.email && variables.password && variables.password !== 'errada';
    return isKnown
      ? { body: JSON.stringify({ data: { signIn: { token } } }) }
      : refuse('E-mail ou senha inválidos');
  }
  if (headers.authorization !== `Bearer ${token}`) return refuse('Not authorized');
  const box = findAlertBox(variables);
  const found = box ? recentClearings.filter((clearing) => boxesMeet(clearing.box, box)) : [];
  // The new alert covers the asked box itself. Its index of 9000 leaves no remainder by 300, so
  // describeAlert dates it exactly 20 days back.
  const news: AlertedLand[] = edition > 1 && box ? [{ index: 9000, box, areaHa: 7.42 }] : [];
  const collection = [...found, ...news]
    .slice(0, variables.limit ?? 50)
    .map((clearing) => describeAlert(clearing, world));
  return { body: JSON.stringify({ data: { alerts: { collection } } }) };
}

function findAlertBox({ codes, bb }: AskedPlace): Box | undefined {
  // Swaps each pair into the order of a Box: west, south, east, north. A box wins over codes if
  // both are given.
  if (bb) return [bb[1], bb[0], bb[3], bb[2]];
  // Only the first property whose code is in the list counts; if there is none, the caller answers
  // with no alerts.
  return properties.find(({ carCode }) => codes?.includes(carCode))?.box;
}

function describeAlert({ index, box, areaHa, reserve }: AlertedLand, world: string) {
  // Publication falls 20 to 319 days before today, depending on the index, so the dates move along
  // with the calendar.
  const day = today() - 20 - (index % 300);
  const picture = (year: number) => {
    // The box and year travel in the address, and drawAlert reads them back from there.
    const url = `${world}/mapbiomas/picture.jpg?box=${box.join(',')}&year=${year}`;
    // The later picture is dated 5 days before publication and the earlier one 90, which puts the
    // detection, at 30 days, between them.
    return { url, urlMedium: url, acquiredAt: dateText(day - (year === lastYear ? 5 : 90)) };
  };
  return {
    alertCode: 1_500_000 + index,
    areaHa,
    detectedAt: dateText(day - 30),
    publishedAt: dateText(day),
    isInEmbargoedArea: Boolean(reserve),
    crossedIndigenousLands: reserve?.kind === 'indigenous' ? [{ name: reserve.name }] : [],
    crossedConservationUnits: reserve?.kind === 'protected' ? [{ name: reserve.name }] : [],
    publishedImages: [picture(lastYear - 2), picture(lastYear)],
  };
}

async function drawAlert(query: URLSearchParams): Promise<Answer | undefined> {
  const [west, south, east, north] = readBox(query.get('box'));
  // Refuses an empty or reversed box, and one with NaN in it, for which both comparisons fail.
  if (!(east > west && north > south)) return undefined;
  const size = 480;
  // Half the picture's side as a share of the world's width. At 0.9 of the box's width the square
  // spans 1.8 times the box: 0.036 degrees give a half of 0.00009.
  const half = ((east - west) / 360) * 0.9;
  const [lon, lat] = [(west + east) / 2, (south + north) / 2];
  const x = (lon + 180) / 360;
  // The Web Mercator formula as a share of the square, with 0 at the northern edge and 0.5 at the
  // equator; that is why the top is y minus the half.
  const y = (1 - Math.asinh(Math.tan((lat * Math.PI) / 180)) / Math.PI) / 2;
  const extent = { left: x - half, right: x + half, top: y - half, bottom: y + half };
  const view = { year: Number(query.get('year')) };
  const picture = { extent, width: size, height: size, view, quality: 85 };
  return { type: 'image/jpeg', body: await drawPicture(`alert ${query}`, picture) };
}

// -- Vegetation ------------------------------------------------------------------------------------------------------

const stepsByCoverage = new Map([
  ['CBERS-WFI-8D-1', 8],
  ['mod13q1-6.1', 16],
]);

export function brazilDataCube({ path, body, edition }: Ask) {
  // A path that doesn't match leaves the coverage empty, so the one check below turns away both
  // wrong paths and coverages that aren't in the map.
  const [, coverage = ''] = /^\/bdc\/wtss\/v4\/([^/]+)\/summarize$/.exec(path) ?? [];
  const stepDays = stepsByCoverage.get(coverage);
  if (!stepDays) return undefined;
  const { geom, start_date: from, end_date: to } = JSON.parse(body || '{}');
  // The first corner of the outer ring stands for the whole area. Anything less than a full
  // polygon leaves lon undefined and is refused below.
  const [lon, lat] = geom?.coordinates?.[0]?.[0] ?? [];
  if (!Number.isFinite(lon)) return { status: 400, body: '{"description":"geom is invalid"}' };
  const place = [Math.round(lon * 1e4), Math.round(lat * 1e4)];
  const timeline: string[] = [];
  const mean: number[] = [];
  // Steps start at the first day asked, so the last one may fall before the end: 1 to 31 January
  // in steps of 8 gives the 1st, 9th, 17th and 25th.
  for (let day = Date.parse(from) / dayMs; day <= Date.parse(to) / dayMs; day += stepDays) {
    // A yearly wave between -1 and 1. With it the values below stay between 0.50 and 0.82.
    const season = Math.cos(((day % 365) / 365) * 2 * Math.PI);
    timeline.push(dateText(day));
    mean.push(Math.round((0.62 + 0.12 * season + 0.08 * chance(...place, day)) * 10_000) / 10_000);
  }
  // Well below the 0.50 that the series otherwise keeps to, so the news shows as a sudden drop at
  // the end.
  if (edition > 1) mean[mean.length - 1] = 0.21;
  return { body: JSON.stringify({ results: { timeline, values: { NDVI: { mean } } } }) };
}
