/*
 * Answers queries about mining claims from 40 records that are generated once, when the module
 * loads, and are the same on each start because chance() is. A question without a polygon goes
 * straight to queryArcgis(). One with a polygon has its claims picked here by their rings, and
 * queryArcgis() then applies only the rest of the query. In any edition but the first, a claim
 * made from the asked outline itself joins them.
 */
import { boxOfRings } from '../../src/core/earth/lonLatBox.ts';
import type { LonLatBox } from '../../src/core/records';

import { queryArcgis } from './arcgisQuery.ts';
import { chance, choose } from './chance.ts';
import { lastYear, municipality } from './layout.ts';
import { firstOf } from './lists.ts';
import { fromLonLat, type Position, toLonLat, toPlane } from './plane.ts';
import type { AreaRecord } from './records.ts';
import { ringsMeet } from './rings.ts';
import type { Ask } from './service.ts';

/** The register of mining claims; its second edition has a new one on every farm that is asked about. */

const boxRing = ([west, south, east, north]: LonLatBox): Position[] => [
  [west, south],
  [east, south],
  [east, north],
  [west, north],
  [west, south],
];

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

interface Claim {
  index: number;
  box: LonLatBox;
  phase: string;
  year: number;
}

function describeClaim({ index, box, phase, year }: Claim): AreaRecord {
  // The area is worked out on the plane, because degrees are no measure of length. Sides of 900
  // and 720 m give 648,000 m², which is 64.8 ha; rounding to whole square metres first leaves at
  // most four decimals.
  const [west, south] = fromLonLat([box[0], box[1]]);
  const [east, north] = fromLonLat([box[2], box[3]]);
  const properties = {
    PROCESSO: `850.${String(100 + index)}/${year}`,
    ANO: year,
    AREA_HA: Math.round((east - west) * (north - south)) / 10_000,
    FASE: phase,
    ULT_EVENTO: `100 - PROTOCOLIZADO EM 12/03/${year}`,
    NOME: `Mineração Exemplo ${1 + (index % 9)} Ltda.`,
    SUBS: choose(substances, index, 2),
    USO: 'INDUSTRIAL',
    UF: municipality.uf,
  };
  return { ring: boxRing(box), box, properties };
}

const claimCount = 40;
const { u0, v0, u1, v1 } = municipality.extent;
/** The first claim touches the example farm. */
const firstCorner: Position = [300, -2400];
/** No claim begins nearer than this to the municipality's east and north end. */
const marginM = 4000;

const claimRecords = Array.from({ length: claimCount }, (_, index) => {
  const corner: Position =
    index === 0
      ? firstCorner
      : [u0 + chance(index, 3) * (u1 - u0 - marginM), v0 + chance(index, 4) * (v1 - v0 - marginM)];
  const [x, y] = toPlane(corner);
  // From 900 to just under 3,500 m wide, and 0.8 times as high: a chance of 0.5 gives 2,200 by
  // 1,760 m.
  const widthM = 900 + 2600 * chance(index, 5);
  return describeClaim({
    index,
    box: [...toLonLat([x, y]), ...toLonLat([x + widthM, y + 0.8 * widthM])],
    phase: choose(phases, index, 1),
    year: 1996 + Math.floor(chance(index, 6) * 28),
  });
});

export function anm({ path, query, body, edition }: Ask) {
  if (path !== '/arcgis/rest/services/SIGMINE/dados_anm/FeatureServer/0/query') return undefined;
  // A question about an outline comes as a form.
  const asked = new URLSearchParams(body || query);
  if (asked.get('geometryType') !== 'esriGeometryPolygon') return queryArcgis(claimRecords, asked);
  const { rings }: { rings: Position[][] } = JSON.parse(asked.get('geometry') ?? '{}');
  // The polygon is JSON, which queryArcgis() would refuse as an invalid geometry, since it reads
  // only numbers between commas.
  asked.delete('geometry');
  const found = claimRecords.filter(({ ring }) => rings.some((outline) => ringsMeet(outline, ring)));
  if (edition === 1) return queryArcgis(found, asked);
  // Its index lies far beyond the 0 to 39 of the others, so its number, 850.900, cannot be one of
  // 850.100 to 850.139. Only the first ring counts, and the claim is the box around it, not the
  // outline.
  const news = describeClaim({
    index: 800,
    box: boxOfRings([firstOf(rings)]),
    phase: 'REQUERIMENTO DE LAVRA',
    year: lastYear,
  });
  return queryArcgis([...found, news], asked);
}
