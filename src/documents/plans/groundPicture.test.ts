/*
 * Checks for two kinds of plan that the outline is drawn on the ground picture where the vertices
 * really lie. The expected point is worked out apart from the renderers: from grid to degrees,
 * then to a share of the picture's extent, then through the image's place in the SVG to the sheet.
 * `readGround` reads both that place and the drawn corners out of the finished markup.
 */
import { expect, test } from 'vitest';
import { latLonToTile } from '../../core/earth/webMercator';
import type { LonLatBox } from '../../core/records';
import { latLonToUtm, utmToLatLon } from '../../core/systems/utmCoordinates';
import { buildTestOutline, testPropertyInfo, testSatelliteDataUrl } from '../surveys.testkit';
import { renderPlanSvg } from './classic/planClassic';
import type { PagePoint } from './planGeometry';
import { renderSigefPlanSheetHtml } from './sigef/planSigef';

const place = { lat: -28.35, lon: -54.04 };
/**
 * West, south, east, north, in the order in which `findOnPicture` unpacks them.
 */
const extent: LonLatBox = [place.lon - 0.04, place.lat - 0.05, place.lon + 0.04, place.lat + 0.05];

/** A farm of 6 km beside the limit of two zones, where grid north lies 1.4° beside the picture's. */
function buildFarmOnZoneEdge() {
  // Zone 21 has its central meridian at 57° west, so the place lies 2.96° from it, and 2.96 × sin
  // 28.35° is about 1.4° of turn. At 3000 m north of the middle that moves a corner some 73 m
  // sideways.
  const middle = latLonToUtm(place.lat, place.lon, '21S');
  const corners = [
    [-1500, -3000],
    [-1500, 3000],
    [1500, 3000],
    [1500, -3000],
  ] as const;
  return buildTestOutline(corners, middle);
}

/** Where a picture of the extent shows a vertex, in shares of its width and height. */
function findOnPicture({ e, n }: { e: number; n: number }): PagePoint {
  const { lat, lon } = utmToLatLon(e, n, '21S');
  const [west, south, east, north] = extent;
  // Shares are ratios, so the zoom cancels out and 0 will do. Heights are compared in Mercator
  // tiles because these don't grow evenly with latitude.
  const [topLeft, bottomRight] = [latLonToTile(north, west, 0), latLonToTile(south, east, 0)];
  const { x, y } = latLonToTile(lat, lon, 0);
  return {
    x: (x - topLeft.x) / (bottomRight.x - topLeft.x),
    y: (y - topLeft.y) / (bottomRight.y - topLeft.y),
  };
}

/** The picture's place on a sheet, and the corners of the outline that is drawn after it. */
function readGround(svg: string) {
  const image = /(?:<g transform="matrix\(([^)]+)\)">)?<image href="data:image\/jpeg[^>]+/.exec(svg)!;
  const sizes = ['x', 'y', 'width', 'height'].map((name) =>
    Number(new RegExp(` ${name}="([^"]+)"`).exec(image[0])![1]),
  );
  const [x, y, width, height] = sizes as [number, number, number, number];
  // An image without a group around it gets the identity matrix, so both kinds of markup go
  // through the same sum.
  const [a, b, c, d, left, top] = (image[1] ?? '1 0 0 1 0 0').split(' ').map(Number) as [
    number,
    number,
    number,
    number,
    number,
    number,
  ];
  const toSheet = (share: PagePoint): PagePoint => {
    const [u, v] = [x + share.x * width, y + share.y * height];
    return { x: a * u + c * v + left, y: b * u + d * v + top };
  };
  // The search starts at the image, so a polygon drawn before it isn't taken for the outline.
  const outline = /<polygon points="([^"]+)"/.exec(svg.slice(image.index))![1]!;
  return { toSheet, outline: outline.split(' ').map((pair) => pair.split(',').map(Number)) };
}

test.each<[string, (model: ReturnType<typeof buildFarmOnZoneEdge>, system: string) => string]>([
  [
    'under a SIGEF plan',
    (model, system) => {
      const background = {
        dataUrl: testSatelliteDataUrl,
        centerLat: 0,
        centerLon: 0,
        zoom: 13,
        imgW: 1,
        imgH: 1,
        bbox: extent,
      };
      return renderSigefPlanSheetHtml(model, testPropertyInfo, system, undefined, background);
    },
  ],
  [
    'beside a plan',
    (model, system) =>
      renderPlanSvg(model, testPropertyInfo, system, testSatelliteDataUrl, undefined, extent),
  ],
])('the outline lies on the picture %s where it lies on the ground', (_, render) => {
  const model = buildFarmOnZoneEdge();
  // The zone named here must be the one that the helpers above use.
  const { toSheet, outline } = readGround(render(model, 'SIRGAS 2000 / UTM zone 21S'));
  model.vertices.forEach((vertex, i) => {
    const shown = toSheet(findOnPicture(vertex));
    expect(Math.hypot(shown.x - outline[i]![0]!, shown.y - outline[i]![1]!)).toBeLessThan(0.2);
  });
});
