import { memo } from 'react';
import { countOf } from '../core/format';
import { sidesOf } from '../core/geometry/ring';
import { formatDistanceCompact, formatDmsCompact, type ManualVertex, vertexName } from '../core/manualSurvey';
import { computeNiceStep } from '../core/niceStep';
import type { LatLon } from '../core/records';
import { computeSideAzimuth, computeSideDistance } from '../core/ringGeometry';
import { computeMetresPerPixel, latLonToScreen } from '../core/webMercator';
import type { SatelliteCapture } from '../platform/satelliteCapture';
import { type DrawnPoint, placeLabels } from '../ui/placeLabels';
import styles from './ManualProjectPreview.module.css';

export const previewWidth = 320;
export const previewHeight = 250;

const plainWidth = 240;
const plainHeight = 170;
const scaleBarTarget = 46;
const shortestSpan = 1e-6;

/** The boxes of the badge, the north arrow and the scale bar, which labels must not cover. */
const ownMarks = [
  { left: 120, top: 214, right: 320, bottom: 250 },
  { left: 286, top: 6, right: 314, bottom: 46 },
  { left: 8, top: 216, right: 84, bottom: 242 },
];

interface Drawing {
  points: DrawnPoint[];
  /** How many metres a drawing unit stands for; undefined while all vertices are in one place. */
  metresPerUnit?: number;
}

function drawOnPicture(positions: LatLon[], { centerLat, centerLon, zoom }: SatelliteCapture): Drawing {
  return {
    points: positions.map(({ lat, lon }) => {
      const { px, py } = latLonToScreen(lat, lon, centerLat, centerLon, zoom, previewWidth, previewHeight);
      return { x: px, y: py };
    }),
    metresPerUnit: computeMetresPerPixel(centerLat, zoom),
  };
}

/** The middle and the length of a row of coordinates; never quite without length, since drawings divide by it. */
function measureSpan(values: readonly number[]) {
  const least = Math.min(...values);
  const most = Math.max(...values);
  return { middle: (least + most) / 2, length: Math.max(most - least, shortestSpan) };
}

/** Draws the vertices without a picture: north up, as large as they fit. */
function drawPlain(vertices: ManualVertex[]): Drawing {
  const east = measureSpan(vertices.map(({ e }) => e));
  const north = measureSpan(vertices.map(({ n }) => n));
  const scale = Math.min(plainWidth / east.length, plainHeight / north.length);
  const isOnePlace = Math.max(east.length, north.length) === shortestSpan;
  return {
    points: vertices.map(({ e, n }) => ({
      x: previewWidth / 2 + (e - east.middle) * scale,
      y: previewHeight / 2 - (n - north.middle) * scale,
    })),
    metresPerUnit: isOnePlace ? undefined : 1 / scale,
  };
}

interface ManualProjectPreviewProps {
  vertices: ManualVertex[];
  /** The same vertices as latitude and longitude, to draw them over the satellite picture. */
  positions: LatLon[];
  picture: SatelliteCapture | null;
}

/** The typed outline so far, over the satellite picture of its place if there is one. */
export const ManualProjectPreview = memo(function ManualProjectPreview({
  vertices,
  positions,
  picture,
}: ManualProjectPreviewProps) {
  const drawing = picture ? drawOnPicture(positions, picture) : drawPlain(vertices);
  return (
    <div className={styles.preview}>
      <svg
        viewBox={`0 0 ${previewWidth} ${previewHeight}`}
        role="img"
        aria-label={`Prévia do perímetro com ${countOf(vertices.length, 'vértice')}`}
      >
        {picture && (
          <image
            href={picture.dataUrl}
            width={previewWidth}
            height={previewHeight}
            preserveAspectRatio="none"
          />
        )}
        {vertices.length === 0 ? <EmptyField /> : <Ring vertices={vertices} drawing={drawing} />}
      </svg>
      {vertices.length > 0 && (
        <span className={styles.badge}>
          {vertices.length >= 3 ? 'Lados, azimutes e ângulos' : 'Distância e azimute'}
        </span>
      )}
    </div>
  );
});

function EmptyField() {
  const x = previewWidth / 2;
  return (
    <>
      <path
        d={`M${x} 66v14m0 24v14M${x - 26} 92h14m24 0h14M${x - 16} 92a16 16 0 1 0 32 0 16 16 0 1 0-32 0`}
        className={styles.cross}
      />
      <text x={x} y={156} className={styles.invitation}>
        Adicione a 1ª coordenada
      </text>
      <text x={x} y={176} className={styles.promise}>
        o satélite aparece aqui
      </text>
    </>
  );
}

function Ring({
  vertices,
  drawing: { points, metresPerUnit },
}: {
  vertices: ManualVertex[];
  drawing: Drawing;
}) {
  const outline = points.map(({ x, y }) => `${x},${y}`).join(' ');
  const isClosed = vertices.length >= 3;
  const sides = sidesOf(vertices);
  const labels = placeLabels({
    frame: { width: previewWidth, height: previewHeight },
    taken: ownMarks,
    points,
    names: vertices.map(vertexName),
    sides: (isClosed ? sides : sides.slice(0, -1)).map(([from, to]) => [
      formatDistanceCompact(computeSideDistance(from, to)),
      `Az ${formatDmsCompact(computeSideAzimuth(from, to))}`,
    ]),
  });
  return (
    <>
      {isClosed ? (
        <polygon points={outline} className={styles.ring} />
      ) : (
        <polyline points={outline} className={styles.line} />
      )}
      {points.map(({ x, y }, index) => (
        <circle
          key={index}
          cx={x}
          cy={y}
          r={index === 0 ? 6 : 4.5}
          className={index === 0 ? styles.first : styles.vertex}
        />
      ))}
      {labels.map(({ x, y, lines }, index) => (
        <g key={index} className={lines.length > 1 ? styles.side : undefined}>
          {lines.map((line, row) => (
            <text key={row} x={x} y={y + row * 10} className={styles.name}>
              {line}
            </text>
          ))}
        </g>
      ))}
      <path d="M300 12l6 18-6-4-6 4z" className={styles.north} />
      <text x="300" y="42" className={styles.name}>
        N
      </text>
      {metresPerUnit !== undefined && <ScaleBar metresPerUnit={metresPerUnit} />}
    </>
  );
}

function ScaleBar({ metresPerUnit }: { metresPerUnit: number }) {
  const lengthM = computeNiceStep(scaleBarTarget * metresPerUnit);
  const width = lengthM / metresPerUnit;
  return (
    <>
      <path d={`M12 232v6h${width}v-6`} className={styles.bar} />
      <text x={12 + width / 2} y="230" className={styles.name}>
        {lengthM >= 1000 ? `${lengthM / 1000} km` : `${lengthM} m`}
      </text>
    </>
  );
}
