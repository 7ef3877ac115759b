import { ClipPath, Defs, G, Line, Path, Polygon, Svg, Text, View } from '@react-pdf/renderer';
import type { ReactNode } from 'react';
import { boxOfRings } from '../../core/featureGeometry';
import { signedRingArea } from '../../core/geometry/ring';
import { geometryPolygons } from '../../core/geometry/trapezoids';
import { prodesYearColor, prodesYearStrokeColor } from '../../core/prodesYears';
import type { FeatureGeometry } from '../../core/publicFeature';
import { Picture } from '../../print/componentPdf';
import { boldFace, pulsePalette, sized } from '../../print/pulseKit';
import type { MapRing } from './areaRows';

/** The maps of the reports: a satellite picture, the property's outline and the polygons on it. Sizes are in points. */

const c = pulsePalette;

/** One coloured polygon on a map; inner rings cut holes. */
export interface MapOverlayFeature {
  rings: readonly MapRing[];
  fill: string;
  fillOpacity?: number;
  stroke?: string;
  strokeWidth?: number;
  dashed?: boolean;
}

/** A polygon in the colour of its year. */
export const paintYear = (
  { year, rings }: { year: number; rings: readonly MapRing[] },
  look: Pick<MapOverlayFeature, 'fillOpacity' | 'strokeWidth'>,
): MapOverlayFeature => ({
  rings,
  fill: prodesYearColor(year),
  stroke: prodesYearStrokeColor(year),
  ...look,
});

/** West, south, east, north in degrees. */
export type Frame = readonly [number, number, number, number];

/** A satellite picture in the Mercator projection, with the box that it covers. */
export interface SatelliteBackdrop {
  dataUrl: string;
  bbox: Frame;
}

const earthRadiusM = 6_378_137;
const toRadians = (degrees: number) => (degrees * Math.PI) / 180;
const toDegrees = (radians: number) => (radians * 180) / Math.PI;
const mercatorY = (lat: number) => Math.log(Math.tan(Math.PI / 4 + toRadians(lat) / 2));

/** A frame as a ring, to be fitted to other proportions. */
const cornersOf = ([west, south, east, north]: Frame): MapRing => [
  [west, south],
  [east, north],
];

/** The box around the rings, widened by a share of its size and then to the figure's proportions. */
export function fitMercatorFrame(rings: readonly MapRing[], aspect: number, pad = 0.3): Frame {
  const [west, south, east, north] = boxOfRings(rings);
  let [left, right] = [toRadians(west) * earthRadiusM, toRadians(east) * earthRadiusM];
  let [bottom, top] = [mercatorY(south) * earthRadiusM, mercatorY(north) * earthRadiusM];
  const [padX, padY] = [pad * (right - left), pad * (top - bottom)];
  [left, right, bottom, top] = [left - padX, right + padX, bottom - padY, top + padY];
  const [width, height] = [right - left, top - bottom];
  if (width < aspect * height) {
    const more = (aspect * height - width) / 2;
    [left, right] = [left - more, right + more];
  } else {
    const more = (width / aspect - height) / 2;
    [bottom, top] = [bottom - more, top + more];
  }
  const latitudeAt = (y: number) => 2 * toDegrees(Math.atan(Math.exp(y / earthRadiusM))) - 90;
  return [
    toDegrees(left / earthRadiusM),
    latitudeAt(bottom),
    toDegrees(right / earthRadiusM),
    latitudeAt(top),
  ];
}

/**
 * The part of a satellite picture that a figure shows: as much as fills the figure, and never less than the property.
 */
export function fitPictureFrame(picture: Frame, rings: readonly MapRing[], aspect: number): Frame {
  const widthOf = ([left, , right]: Frame) => right - left;
  const heightOf = ([, low, , high]: Frame) => mercatorY(high) - mercatorY(low);
  const whole = fitMercatorFrame([cornersOf(picture)], aspect, 0);
  const filled = Math.min(widthOf(picture) / widthOf(whole), heightOf(picture) / heightOf(whole));
  const needed = widthOf(fitMercatorFrame(rings, aspect, 0.05)) / widthOf(whole);
  const cut = (Math.min(1, Math.max(filled, needed)) - 1) / 2;
  return fitMercatorFrame([cornersOf(whole)], aspect, cut);
}

interface FigureProjection {
  x: (lon: number) => number;
  y: (lat: number) => number;
}

export function figureProjection([west, south, east, north]: Frame, width: number, height: number) {
  const top = mercatorY(north);
  const spanX = east - west || 1e-9;
  const spanY = mercatorY(south) - top || 1e-9;
  return {
    x: (lon: number) => ((lon - west) / spanX) * width,
    y: (lat: number) => ((mercatorY(lat) - top) / spanY) * height,
  };
}

/** The SVG path of a ring; empty for one with fewer than three corners. */
export function ringPath(ring: MapRing, { x, y }: FigureProjection): string {
  if (ring.length < 3) return '';
  // Each position has a longitude and a latitude.
  const points = ring.map(([lon, lat]) => `${x(lon!).toFixed(2)} ${y(lat!).toFixed(2)}`);
  return `M ${points.join(' L ')} Z`;
}

export function ringsPath(rings: readonly MapRing[], projection: FigureProjection): string {
  return rings
    .map((ring) => ringPath(ring, projection))
    .filter(Boolean)
    .join(' ');
}

/** The place of a satellite picture in a figure; it may reach beyond the figure's edges. */
export function placePicture([west, south, east, north]: Frame, { x, y }: FigureProjection) {
  const [left, top] = [x(west), y(north)];
  return { position: 'absolute', left, top, width: x(east) - left, height: y(south) - top } as const;
}

/** Lets outer rings run one way and holes the other, since a clip path knows no other way to leave out holes. */
function windRings(polygon: readonly MapRing[]): MapRing[] {
  // Each position has a longitude and a latitude.
  const runsLeft = (ring: MapRing) => signedRingArea(ring.map(([lon, lat]) => ({ x: lon!, y: lat! }))) > 0;
  return polygon.map((ring, place) => (runsLeft(ring) === (place === 0) ? ring : ring.toReversed()));
}

/** The largest of 1, 2 or 5 times a power of ten that is not above the value. */
export function figureScaleLength(metres: number): number {
  const unit = 10 ** Math.floor(Math.log10(Math.max(metres, 1)));
  const count = metres / unit;
  if (count >= 5) return 5 * unit;
  return count >= 2 ? 2 * unit : unit;
}

export function formatScaleLength(metres: number): string {
  return metres >= 1000 ? `${(metres / 1000).toLocaleString('pt-BR')} km` : `${Math.round(metres)} m`;
}

/** A white label laid over a map. */
export function MapChip({ place, children }: { place: Record<string, number>; children: ReactNode }) {
  return (
    <View
      style={{
        position: 'absolute',
        ...place,
        backgroundColor: '#FFFFFF',
        borderRadius: 5,
        paddingHorizontal: 6,
        paddingVertical: 3,
      }}
    >
      {children}
    </View>
  );
}

export const overlay = { position: 'absolute', top: 0, left: 0 } as const;

interface PropertyMapFigureProps {
  propertyGeometry: FeatureGeometry | null | undefined;
  satellite?: SatelliteBackdrop | null;
  /** The polygons, the last one on top. */
  features: readonly MapOverlayFeature[];
  /** Different for each map of a document. */
  mapId: string;
  width?: number;
  height?: number;
  showChips?: boolean;
  /** Who made the picture. */
  imageryAttribution: string;
}

/** A map of the property, with coloured polygons that are clipped to its outline. */
export function PropertyMapFigure({
  propertyGeometry,
  satellite,
  features,
  mapId,
  width = 527,
  height = 600,
  showChips = true,
  imageryAttribution,
}: PropertyMapFigureProps) {
  const rings = geometryPolygons(propertyGeometry)
    .filter(([outer]) => outer?.length)
    .flatMap(windRings);
  if (rings.length === 0) {
    return <Text style={{ ...sized(9), color: c.muted }}>Geometria do imóvel indisponível.</Text>;
  }
  const frame = satellite
    ? fitPictureFrame(satellite.bbox, rings, width / height)
    : fitMercatorFrame(rings, width / height);
  const projection = figureProjection(frame, width, height);
  const property = ringsPath(rings, projection);
  const picture = satellite?.dataUrl ? satellite : undefined;
  const isLarge = width >= 400;
  const outlineWidth = isLarge ? 2 : 1.3;
  const clipId = `${mapId}-clip`;
  return (
    <View
      wrap={false}
      style={{
        width,
        height,
        borderRadius: isLarge ? 10 : 7,
        overflow: 'hidden',
        backgroundColor: picture ? '#0B1220' : '#16202E',
      }}
    >
      {picture && (
        <Picture
          src={picture.dataUrl}
          style={{ ...placePicture(picture.bbox, projection), objectFit: 'fill' }}
        />
      )}
      <Svg viewBox={`0 0 ${width} ${height}`} style={{ ...overlay, width, height }}>
        <Defs>
          <ClipPath id={clipId}>
            <Path d={property} />
          </ClipPath>
        </Defs>
        {picture ? (
          <Path
            d={`M 0 0 L ${width} 0 L ${width} ${height} L 0 ${height} Z ${property}`}
            fill="#04070E"
            fillRule="evenodd"
            fillOpacity={0.5}
          />
        ) : (
          <>
            <Grid width={width} height={height} />
            <Path d={property} fill="#243349" />
          </>
        )}
        <G clipPath={`url(#${clipId})`}>
          {features.map((feature, i) => (
            <OverlayShape key={i} feature={feature} projection={projection} />
          ))}
        </G>
        <Path
          d={property}
          fill="none"
          stroke="#0B1220"
          strokeOpacity={0.85}
          strokeWidth={2.1 * outlineWidth}
          strokeLinejoin="round"
        />
        <Path d={property} fill="none" stroke="#FFFFFF" strokeWidth={outlineWidth} strokeLinejoin="round" />
        {showChips && <ScaleBar frame={frame} width={width} height={height} />}
      </Svg>
      {showChips && (
        <MapChips frame={frame} width={width} height={height}>
          {picture ? `Imagens: ${imageryAttribution}` : 'Modo offline — sem imagem de satélite'}
        </MapChips>
      )}
    </View>
  );
}

interface OverlayShapeProps {
  feature: MapOverlayFeature;
  projection: FigureProjection;
}

function OverlayShape({ feature, projection }: OverlayShapeProps) {
  const { rings, fill, fillOpacity = 0.74, stroke, strokeWidth = 0, dashed } = feature;
  const path = ringsPath(rings, projection);
  return path ? (
    <Path
      d={path}
      fill={fill}
      fillRule="evenodd"
      fillOpacity={fillOpacity}
      {...(stroke && strokeWidth > 0 && { stroke, strokeWidth })}
      {...(dashed && { strokeDasharray: '6 3' })}
    />
  ) : null;
}

const gridColumns = 7;
const gridRows = 8;

/** Where equally spaced lines cross an edge. */
const spread = (count: number, length: number) =>
  Array.from({ length: count }, (_, i) => (length / count) * (i + 0.5));

/** Stands under the property when there is no picture. */
function Grid({ width, height }: { width: number; height: number }) {
  return (
    <>
      {spread(gridColumns, width).map((x) => (
        <GridLine key={`x${x}`} x1={x} x2={x} y1={0} y2={height} />
      ))}
      {spread(gridRows, height).map((y) => (
        <GridLine key={`y${y}`} x1={0} x2={width} y1={y} y2={y} />
      ))}
    </>
  );
}

const GridLine = (ends: { x1: number; y1: number; x2: number; y2: number }) => (
  <Line {...ends} stroke="#233044" strokeWidth={0.6} />
);

interface FrameProps {
  frame: Frame;
  width: number;
  height: number;
}

const metresPerDegree = 111_320;

/** The scale bar's length on the ground and on the page, at most a quarter of the map's width. */
function measureScale({ frame: [west, south, east, north], width }: FrameProps) {
  const frameM = (east - west) * metresPerDegree * Math.cos(toRadians((south + north) / 2));
  const metres = figureScaleLength(0.24 * frameM);
  return { metres, length: (metres / frameM) * width };
}

function ScaleBar(props: FrameProps) {
  const { length } = measureScale(props);
  const [left, right, y] = [16, 16 + length, props.height - 18];
  return (
    <>
      <Line x1={left} x2={right} y1={y} y2={y} stroke="#0B1220" strokeOpacity={0.6} strokeWidth={4} />
      <Line x1={left} x2={right} y1={y} y2={y} stroke="#FFFFFF" strokeWidth={2} />
      {[left, right].map((x) => (
        <Line key={x} x1={x} x2={x} y1={y - 4} y2={y + 4} stroke="#FFFFFF" strokeWidth={2} />
      ))}
    </>
  );
}

function MapChips(props: FrameProps & { children: string }) {
  const { frame, height, children } = props;
  const [west, south, east, north] = frame;
  const [lat, lon] = [(south + north) / 2, (west + east) / 2];
  const strong = { ...boldFace, color: c.ink };
  return (
    <>
      <MapChip place={{ left: 14, top: height - 44 }}>
        <Text style={{ ...strong, ...sized(7.5, 1.1) }}>{formatScaleLength(measureScale(props).metres)}</Text>
      </MapChip>
      <View
        style={{
          position: 'absolute',
          top: 12,
          right: 12,
          width: 30,
          height: 30,
          borderRadius: 15,
          backgroundColor: '#FFFFFF',
          alignItems: 'center',
        }}
      >
        <Svg viewBox="0 0 16 16" style={{ width: 16, height: 16, marginTop: 7 }}>
          <Polygon points="8,1.5 11,12 8,9.6 5,12" fill={c.ink} />
        </Svg>
        <Text
          style={{
            ...strong,
            ...sized(5, 1),
            position: 'absolute',
            top: 1.5,
            left: 0,
            right: 0,
            textAlign: 'center',
          }}
        >
          N
        </Text>
      </View>
      <MapChip place={{ right: 12, bottom: 10 }}>
        <Text style={{ ...sized(5.6, 1.1), color: c.muted }}>{children}</Text>
      </MapChip>
      <MapChip place={{ left: 14, top: 12 }}>
        <Text style={{ ...strong, ...sized(6.4, 1.1) }}>
          {`${Math.abs(lat).toFixed(4)}° ${lat < 0 ? 'S' : 'N'} · ${Math.abs(lon).toFixed(4)}° ${lon < 0 ? 'O' : 'L'}`}
        </Text>
      </MapChip>
    </>
  );
}
