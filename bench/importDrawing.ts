import { decodeText } from '../src/core/files/decodeText';
import { getDxfDrawing, parseDxfDrawing } from '../src/import/drawing/dxfImporter';
import type { Measurement } from './index';
import { quantile } from './measuring/quantile';

const lotCount = 60_000;
/** Each way. */
const streetCount = 50;
const postCount = 3800;
const limitMs = 1000;

/** A DXF of closed lots from its bytes to the points of its outline, and a full line network to its list of lots. */
export async function run(): Promise<Measurement[]> {
  const lots = buildDxf(buildLots());
  const network = buildDxf(buildNetwork());
  const megabytes = Math.round(lots.length / 1_000_000);
  return [
    {
      // Above some thousand sides the import offers the drawing's outline alone.
      name: `outline of a DXF of ${lotCount} closed lots, ${megabytes} MB`,
      value: measure(() => importDxf(lots).points.length),
      unit: 'ms',
      limit: limitMs,
    },
    {
      name: `DXF of ${2 * streetCount + postCount} lines separated into lots`,
      value: measure(() => importDxf(network).cadParcelOptions!.length),
      unit: 'ms',
      limit: limitMs,
    },
  ];
}

const importDxf = (bytes: Uint8Array) => parseDxfDrawing(getDxfDrawing(decodeText(bytes)));

/** The median of five runs after a first one. */
function measure(action: () => number): number {
  action();
  const times = Array.from({ length: 5 }, () => {
    const started = performance.now();
    action();
    return performance.now() - started;
  });
  return quantile(times, 0.5);
}

type Place = [x: number, y: number];

function buildLots(): string[] {
  return Array.from({ length: lotCount }, (_, i) => {
    const x = 400_000 + (i % 250) * 12.5;
    const y = 7_400_000 + Math.floor(i / 250) * 30;
    return buildPolyline(i, true, [
      [x, y],
      [x + 12.5, y],
      [x + 12.5, y + 30],
      [x + 6.25, y + 30.5],
      [x, y + 30],
    ]);
  });
}

/** Streets that cross, and the short lines of posts beside them. */
function buildNetwork(): string[] {
  const streets = Array.from({ length: streetCount }, (_, i): Place[][] => [
    [
      [i * 30, 0],
      [i * 30, 1500],
    ],
    [
      [0, i * 30],
      [1500, i * 30],
    ],
  ]).flat();
  const posts = Array.from({ length: postCount }, (_, i): Place[] => {
    const x = 2000 + (i % 60) * 20;
    const y = Math.floor(i / 60) * 20;
    return [
      [x, y],
      [x + 10, y],
    ];
  });
  return [...streets, ...posts].map((places, i) => buildPolyline(i, false, places));
}

/** As AutoCAD writes it. */
function buildPolyline(index: number, closed: boolean, places: Place[]): string {
  const head = `  0\r\nLWPOLYLINE\r\n  5\r\n${(index + 256).toString(16)}\r\n330\r\n1F\r\n100\r\nAcDbEntity\r\n  8\r\nLOTES\r\n100\r\nAcDbPolyline\r\n 90\r\n${places.length}\r\n 70\r\n${closed ? 1 : 0}\r\n 43\r\n0.0\r\n`;
  return head + places.map(([x, y]) => ` 10\r\n${x.toFixed(10)}\r\n 20\r\n${y.toFixed(10)}\r\n`).join('');
}

const buildDxf = (polylines: string[]) =>
  new TextEncoder().encode(
    `  0\r\nSECTION\r\n  2\r\nENTITIES\r\n${polylines.join('')}  0\r\nENDSEC\r\n  0\r\nEOF\r\n`,
  );
