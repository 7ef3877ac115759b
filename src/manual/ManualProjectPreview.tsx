/*
 * Draws the outline typed so far as an SVG of fixed inner size, over a satellite picture or on a
 * plain ground. The drawing supplies the points in the units of the viewBox, while lengths,
 * azimuths and names come from the vertices themselves, so scaling never changes a figure. Ring
 * joins the two by index, which needs points and vertices in the same order. The north arrow and
 * the scale bar have fixed places that the labels are told to keep clear of.
 */
import { memo } from 'react';
import { countOf, formatDistanceCompact } from '../core/format/format';
import { formatDmsCompact } from '../core/format/formatAngle';
import { sidesOf } from '../core/geometry/ring';
import { computeSideAzimuth, computeSideDistance } from '../core/geometry/ringGeometry';
import type { LatLon } from '../core/records';
import { type ManualVertex, vertexName } from '../core/survey/manualSurvey';
import type { SatelliteCapture } from '../platform/pictures/satelliteCapture';
import type { OutlineDrawing } from '../ui/drawing/fitOutline';
import { lineHeight, placeLabels } from '../ui/drawing/placeLabels';
import styles from './ManualProjectPreview.module.css';
import {
  drawOnPicture,
  drawPlain,
  markPlaces,
  measureScaleBar,
  previewHeight,
  previewWidth,
} from './previewDrawing';

/**
 * Memoized by identity: a new array with the same vertices draws the preview again, and one
 * changed in place would not.
 */
interface ManualProjectPreviewProps {
  vertices: ManualVertex[];
  /** The same vertices as latitude and longitude, to draw them over the satellite picture. */
  positions: LatLon[];
  /**
   * Null while there is no picture; the outline is then drawn from the vertices alone, without the
   * positions.
   */
  picture: SatelliteCapture | null;
}

/** The typed outline so far, over the satellite picture of its place if there is one. */
export const ManualProjectPreview = memo(function ManualProjectPreview({
  vertices,
  positions,
  picture,
}: ManualProjectPreviewProps) {
  // Over a picture the points must follow its own projection, so they come from latitude and
  // longitude. Without one, eastings and northings are enough.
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

/** A crosshair where the first vertex will be, and the invitation to add it: together they stand in the middle. */
function EmptyField() {
  // The group reaches from 26 above its origin to a little below the last baseline at 84, so
  // moving it up by 33 brings its middle to about that of the frame.
  return (
    <g transform={`translate(${previewWidth / 2} ${previewHeight / 2 - 33})`}>
      <g className={styles.cross}>
        <circle r="16" />
        <path d="M0-26v14M0 12v14M-26 0h14M12 0h14" />
      </g>
      <text y="64" className={styles.invitation}>
        Adicione a 1ª coordenada
      </text>
      <text y="84" className={styles.promise}>
        o satélite aparece aqui
      </text>
    </g>
  );
}

interface RingProps {
  vertices: ManualVertex[];
  drawing: OutlineDrawing;
}

function Ring({ vertices, drawing: { points, metresPerUnit } }: RingProps) {
  const outline = points.map(({ x, y }) => `${x},${y}`).join(' ');
  // Two vertices make only a line; from the third on the outline closes and gets its last side.
  const isClosed = vertices.length >= 3;
  // The last of these sides leads back to the first vertex. It is left out of the labels while the
  // outline is open, or two vertices would get their one side labelled there and back.
  const sides = sidesOf(vertices);
  // Names are single lines and sides have two, distance and azimuth; the drawing below tells them
  // apart by that count. The places of the arrow and the scale bar go in as taken.
  const labels = placeLabels({
    frame: { width: previewWidth, height: previewHeight },
    points: points.map((point, index) => ({ ...point, name: vertexName(vertices[index]!, index) })),
    taken: Object.values(markPlaces),
    sides: (isClosed ? sides : sides.slice(0, -1)).map(([from, to]) => [
      formatDistanceCompact(computeSideDistance(from, to)),
      `Az ${formatDmsCompact(computeSideAzimuth(from, to))}`,
    ]),
  });
  // SVG paints in this order, so vertices lie over the sides, and texts over both. Without a known
  // scale there is no scale bar.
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
            <text key={row} x={x} y={y + row * lineHeight} className={styles.name}>
              {line}
            </text>
          ))}
        </g>
      ))}
      <NorthArrow />
      {metresPerUnit !== undefined && <ScaleBar metresPerUnit={metresPerUnit} />}
    </>
  );
}

function NorthArrow() {
  // The same place is kept free of labels in Ring. The arrow is never turned, so it holds only for
  // drawings with north at the top.
  const { left, right, top } = markPlaces.northArrow;
  return (
    <g transform={`translate(${(left + right) / 2} ${top})`}>
      <polygon points="0,6 6,24 0,20 -6,24" className={styles.north} />
      <text y="36" className={styles.name}>
        N
      </text>
    </g>
  );
}

function ScaleBar({ metresPerUnit }: { metresPerUnit: number }) {
  const { left, top } = markPlaces.scaleBar;
  // Text and width come from one measurement, so the length written is the length drawn. The width
  // is in units of the viewBox.
  const { text, width } = measureScaleBar(metresPerUnit);
  return (
    <g transform={`translate(${left + 4} ${top})`}>
      <polyline points={`0,16 0,22 ${width},22 ${width},16`} className={styles.bar} />
      <text x={width / 2} y="14" className={styles.name}>
        {text}
      </text>
    </g>
  );
}
