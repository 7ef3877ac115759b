/*
 * Draws the maps and charts of the PDF reports as react-pdf elements, from rows and geometries
 * that arrive ready to use. A map first settles on a frame in degrees, taken from its picture or
 * fitted around the property; outline, overlays, scale bar and coordinates all rest on that one
 * frame, so they agree with each other. The charts take their scale from the rows they are given,
 * and the year charts lay their text over the drawing at computed places. Several figures give way
 * to a short sentence when they have no data. Nothing is remembered from one figure to the next.
 */
import {
  Circle,
  ClipPath,
  Defs,
  G,
  Line,
  LinearGradient,
  Path,
  Polygon,
  Rect,
  Stop,
  Svg,
  Text,
  View,
} from '@react-pdf/renderer';
import type { ReactNode } from 'react';
import { geometryPolygons } from '../core/geometry/pieces';
import { prodesYearColor, prodesYearStrokeColor } from '../core/prodesYears';
import type { FeatureGeometry } from '../core/publicFeature';
import { Picture } from '../print/componentPdf';
import {
  arcPath,
  boldFace,
  cutToWidth,
  cutWords,
  formatFixed,
  pulsePalette,
  pulseStyles,
  sized,
} from '../print/pulseKit';
import type { MapRing, ProdesAnalysis, TypeAreaRow, YearAreaRow } from './deforestation/prodesAnalysis';
import { reportContentWidth, Swatch } from './reportBlocksPdf';

/** The figures of the deforestation and the temporal report. Sizes are points. */

const c = pulsePalette;
const baseLineColor = '#CBD5E1';

/**
 * Colours go by position in the list, and the length of this list also limits how many classes
 * ClassDonut shows.
 */
export const donutPalette = ['#DC2626', '#EA580C', '#CA8A04', '#65A30D', '#0891B2', '#7C3AED'] as const;

/** One coloured polygon on a map; inner rings cut holes. */
export interface MapOverlayFeature {
  rings: readonly MapRing[];
  fill: string;
  /**
   * 0.74 when left out, so the ground shows through.
   */
  fillOpacity?: number;
  stroke?: string;
  /**
   * An edge is drawn only if `stroke` is set and this is above 0; left out, it counts as 0.
   */
  strokeWidth?: number;
  /**
   * Breaks the edge into dashes of 6 with gaps of 3, so it shows only together with a stroke.
   */
  dashed?: boolean;
}

/** West, south, east, north in degrees. */
export type Frame = readonly [number, number, number, number];

/** A picture that covers its box from edge to edge, as web maps draw the ground. */
export interface SatelliteBackdrop {
  dataUrl: string;
  /**
   * Becomes the frame of the whole map. The picture is stretched to the figure's box, so it must
   * cover exactly these bounds in the Mercator projection, or the outlines drawn over it would not
   * meet the ground.
   */
  bbox: Frame;
}

/**
 * The radius of the Web Mercator sphere. In the fitted frame it cancels out, because each length
 * is divided by it again on the way back to degrees.
 */
const earthRadiusM = 6_378_137;
const toRadians = (degrees: number) => (degrees * Math.PI) / 180;
const toDegrees = (radians: number) => (radians * 180) / Math.PI;
/**
 * The northing on a sphere of radius 1: 0 at the equator, negative in the south, and growing
 * without bound towards the poles.
 */
const mercatorY = (lat: number) => Math.log(Math.tan(Math.PI / 4 + toRadians(lat) / 2));

/** The ground around the rings, in the shape of a figure. */
export function fitMercatorFrame(rings: readonly MapRing[], aspect: number, pad = 0.3): Frame {
  // The bounds start inside out, so that the first point replaces all four. Without a single point
  // they would stay infinite, so a caller needs at least one ring with points; PropertyMapFigure
  // returns before this call if it has none.
  let [west, south, east, north] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [lon, lat] of rings.flat()) {
    west = Math.min(west, lon!);
    east = Math.max(east, lon!);
    south = Math.min(south, lat!);
    north = Math.max(north, lat!);
  }
  // From here on in Mercator metres, because the shape of the figure has to hold on the projected
  // plane; a degree of latitude is not drawn as long as a degree of longitude.
  let [left, right] = [toRadians(west) * earthRadiusM, toRadians(east) * earthRadiusM];
  let [bottom, top] = [mercatorY(south) * earthRadiusM, mercatorY(north) * earthRadiusM];
  const [padX, padY] = [pad * (right - left), pad * (top - bottom)];
  // The margin is added on both sides before the shape is fitted: with a pad of 0.3, a width of
  // 100 becomes 160.
  [left, right, bottom, top] = [left - padX, right + padX, bottom - padY, top + padY];
  const [width, height] = [right - left, top - bottom];
  // Only the side that is too short grows, equally at both ends, so the rings stay in the middle
  // and nothing is cut off. With aspect 2, a box of 160 by 100 gets 20 more on the left and on the
  // right and becomes 200 by 100.
  if (width < aspect * height) {
    const more = (aspect * height - width) / 2;
    [left, right] = [left - more, right + more];
  } else {
    // The other case: with aspect 2, a box of 300 by 100 needs a height of 150, so 25 are added
    // above and 25 below.
    const more = (width / aspect - height) / 2;
    [bottom, top] = [bottom - more, top + more];
  }
  // The inverse of mercatorY, in degrees. At y = 0 the arctangent of 1 is 45°, and twice 45 less
  // 90 gives the equator.
  const latitudeAt = (y: number) => 2 * toDegrees(Math.atan(Math.exp(y / earthRadiusM))) - 90;
  return [
    toDegrees(left / earthRadiusM),
    latitudeAt(bottom),
    toDegrees(right / earthRadiusM),
    latitudeAt(top),
  ];
}

export interface FigureProjection {
  x: (lon: number) => number;
  /**
   * Counted from the top edge downwards, as SVG does, so north gives 0.
   */
  y: (lat: number) => number;
}

export function figureProjection([west, south, east, north]: Frame, width: number, height: number) {
  const top = mercatorY(north);
  // The tiny span stands in for 0 when the frame has no extent, since 0 / 0 would put NaN into the
  // paths. The same holds for the height below.
  const spanX = east - west || 1e-9;
  // Negative, because south lies below north. The numerator in `y` is negative as well, so the
  // quotient runs from 0 to 1: with the north edge at 0.4, the south edge at 0.2 and a point at
  // 0.3, it is -0.1 / -0.2, half the height.
  const spanY = mercatorY(south) - top || 1e-9;
  return {
    x: (lon: number) => ((lon - west) / spanX) * width,
    y: (lat: number) => ((mercatorY(lat) - top) / spanY) * height,
  };
}

/** Empty for a ring that encloses nothing. */
export function ringPath(ring: MapRing, { x, y }: FigureProjection): string {
  // Two points make only a line. ringsPath drops the empty text again.
  if (ring.length < 3) return '';
  const points = ring.map(([lon, lat]) => `${x(lon!).toFixed(2)} ${y(lat!).toFixed(2)}`);
  return `M ${points.join(' L ')} Z`;
}

/**
 * All rings go into one path, because the even-odd rule cuts holes only between rings of the same
 * path. The result is empty if no ring has three points.
 */
export function ringsPath(rings: readonly MapRing[], projection: FigureProjection): string {
  return rings
    .map((ring) => ringPath(ring, projection))
    .filter(Boolean)
    .join(' ');
}

/** The largest of 1, 2 or 5 times a power of ten that is not above the value. */
export function figureScaleLength(metres: number): number {
  // The floor of 1 keeps the logarithm away from 0 and negative numbers. Lengths below 1 m
  // therefore give 1, the one case where the result can be above the value.
  const unit = 10 ** Math.floor(Math.log10(Math.max(metres, 1)));
  // Between 1 and 10 for lengths from 1 m. For 3700 m the unit is 1000 and the count 3.7, which
  // gives 2000; for 740 m they are 100 and 7.4, which gives 500.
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

/**
 * Takes an element out of the flow and lays it in the top left corner of its box, so that picture,
 * drawing and labels share the same coordinates. What comes later lies on top.
 */
const overlay = { position: 'absolute', top: 0, left: 0 } as const;
const times = (count: number) => Array.from({ length: count }, (_, i) => i);

interface PropertyMapFigureProps {
  propertyGeometry: FeatureGeometry | null | undefined;
  /**
   * Without a picture the map draws a plain grid and says so in its corner.
   */
  satellite?: SatelliteBackdrop | null;
  /** The last one lies on top. */
  features: readonly MapOverlayFeature[];
  /** Its own in the document. */
  mapId: string;
  width?: number;
  height?: number;
  showChips?: boolean;
  /** Who made the picture. */
  imageryAttribution: string;
}

/** The property's outline on the ground, with coloured polygons as far as they lie within it. */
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
  // Only the outer ring of each polygon is kept. A hole in the property is therefore neither
  // outlined nor darkened, and overlays are not cut away there.
  const outerRings = geometryPolygons(propertyGeometry).flatMap(([outer]) => (outer?.length ? [outer] : []));
  // Also keeps an empty list from reaching fitMercatorFrame.
  if (outerRings.length === 0) {
    return <Text style={{ ...sized(9), color: c.muted }}>Geometria do imóvel indisponível.</Text>;
  }
  // The picture's own bounds come first, because it fills the box and the outline has to be
  // projected to the same ground. A fitted frame gets the shape of the figure, so that the scale
  // is equal in both directions.
  const frame = satellite?.bbox ?? fitMercatorFrame(outerRings, width / height);
  const projection = figureProjection(frame, width, height);
  const property = ringsPath(outerRings, projection);
  const hasImage = Boolean(satellite?.dataUrl);
  // Small maps get a thinner outline and tighter corners.
  const isLarge = width >= 400;
  const outlineWidth = isLarge ? 2 : 1.3;
  const clipId = `${mapId}-clip`;
  // The order of the layers matters. Over the picture lies a dark sheet of the size of the figure;
  // the property is part of the same path, so the even-odd rule leaves it clear. The overlays
  // follow, clipped to the property, and then the outline, first dark and wide, then white and
  // narrower, so that it stands out on light and dark ground. Scale bar and chips come last.
  return (
    <View
      wrap={false}
      style={{
        width,
        height,
        borderRadius: isLarge ? 10 : 7,
        overflow: 'hidden',
        backgroundColor: hasImage ? '#0B1220' : '#16202E',
      }}
    >
      {hasImage && (
        <Picture src={satellite!.dataUrl} style={{ ...overlay, width, height, objectFit: 'fill' }} />
      )}
      <Svg viewBox={`0 0 ${width} ${height}`} style={{ ...overlay, width, height }}>
        <Defs>
          <ClipPath id={clipId}>
            <Path d={property} />
          </ClipPath>
        </Defs>
        {hasImage ? (
          <Path
            d={`M 0 0 L ${width} 0 L ${width} ${height} L 0 ${height} Z ${property}`}
            fill="#04070E"
            fillRule="evenodd"
            fillOpacity={0.5}
          />
        ) : (
          <>
            {times(7).map((i) => (
              <GridLine
                key={`x${i}`}
                x1={(width / 7) * (i + 0.5)}
                x2={(width / 7) * (i + 0.5)}
                y1={0}
                y2={height}
              />
            ))}
            {times(8).map((i) => (
              <GridLine
                key={`y${i}`}
                y1={(height / 8) * (i + 0.5)}
                y2={(height / 8) * (i + 0.5)}
                x1={0}
                x2={width}
              />
            ))}
            <Path d={property} fill="#243349" />
          </>
        )}
        <G clipPath={`url(#${clipId})`}>
          {features.map((feature, i) => {
            // Uses the same projection as the outline. A feature whose rings all have fewer than
            // three points gives an empty path and is skipped.
            const path = ringsPath(feature.rings, projection);
            const { fill, fillOpacity = 0.74, stroke, strokeWidth = 0, dashed } = feature;
            return path ? (
              <Path
                key={i}
                d={path}
                fill={fill}
                fillRule="evenodd"
                fillOpacity={fillOpacity}
                {...(stroke && strokeWidth > 0 && { stroke, strokeWidth })}
                {...(dashed && { strokeDasharray: '6 3' })}
              />
            ) : null;
          })}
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
          {hasImage ? `Imagens: ${imageryAttribution}` : 'Modo offline — sem imagem de satélite'}
        </MapChips>
      )}
    </View>
  );
}

const GridLine = (ends: { x1: number; y1: number; x2: number; y2: number }) => (
  <Line {...ends} stroke="#233044" strokeWidth={0.6} />
);

/**
 * ScaleBar and MapChips both get these props and both call measureScale, so the length drawn and
 * the length written are the same.
 */
interface FrameProps {
  frame: Frame;
  width: number;
  height: number;
}

function measureScale({ frame: [west, south, east, north], width }: FrameProps) {
  // A degree of longitude is about 111,320 m at the equator and shrinks with the cosine of the
  // latitude, taken here at the middle of the frame. A frame 0.1° wide at the equator measures
  // 11,132 m.
  const frameM = (east - west) * 111_320 * Math.cos(toRadians((south + north) / 2));
  // The bar aims at 24% of the width and is rounded down to a round length. For 11,132 m that is
  // 2,671 m, rounded to 2000 m, which is about 95 points on a map 527 wide. Rounding takes away
  // less than three fifths, so from 1 m upwards the bar stays above 9.6% of the width.
  const metres = figureScaleLength(0.24 * frameM);
  return { metres, length: (metres / frameM) * width };
}

function ScaleBar(props: FrameProps) {
  const { length } = measureScale(props);
  // The bar lies 18 points above the lower edge; the chip with its length is placed at `height -
  // 44`, just above it. Move both together.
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
  // The middle of the frame, not of the property. The chip drops the sign and writes the side in
  // Portuguese, O for west and L for east: a latitude of -12.5 reads 12.5000° S.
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

/** Large areas without decimals. */
const shortHectares = (areaHa: number) => formatFixed(areaHa, areaHa >= 100 ? 0 : 1);

/** The main map leaves room on its page for the years under it, six in a row, the figures, and a note if there is one. */
export const mainMapHeight = (yearCount: number, noteHeight: number) =>
  Math.min(536, 624 - 22 * Math.ceil(yearCount / 6) - noteHeight);

/** The years with their colours and areas, newest first. */
export function YearChips({ years, columns = 5 }: { years: readonly YearAreaRow[]; columns?: number }) {
  if (years.length === 0) return null;
  // Rounded down: a hair more than the row and the last chip would fall into the next.
  const width = `${Math.floor(100_000 / columns) / 1000}%`;
  // The sorting makes a copy, so the caller's rows keep the order that other figures rely on.
  return (
    <View style={{ ...pulseStyles.row, flexWrap: 'wrap' }}>
      {years
        .toSorted((a, b) => b.year - a.year)
        .map(({ year, areaHa, color }) => (
          <View key={year} style={{ width, paddingRight: 6, paddingBottom: 5 }}>
            <View
              style={{
                ...pulseStyles.row,
                alignItems: 'center',
                gap: 4,
                backgroundColor: '#F8FAFC',
                borderWidth: 1,
                borderColor: c.hairline,
                borderRadius: 6,
                paddingHorizontal: 6,
                paddingVertical: 3.5,
              }}
            >
              <Swatch color={color} size={9} />
              <Text style={{ ...boldFace, ...sized(7.6, 1.1), color: c.ink }}>{year}</Text>
              <Text style={{ ...sized(7, 1.1), color: c.muted }}>{`${shortHectares(areaHa)} ha`}</Text>
            </View>
          </View>
        ))}
    </View>
  );
}

/**
 * Stands in for a chart without data; `room` is the margin above and below the sentence.
 */
function EmptyFigure({ size, room, children }: { size: number; room: number; children: string }) {
  return <Text style={{ ...sized(size), color: c.muted, marginVertical: room }}>{children}</Text>;
}

interface SizedProps {
  width?: number;
  height?: number;
}

/** A label on a chart, with its middle at x. */
const centered = (x: number, top: number, width: number) =>
  ({ position: 'absolute', left: x - width / 2, top, width, textAlign: 'center' }) as const;

export function YearBarsChart({
  years,
  width = reportContentWidth,
  height = 205,
}: SizedProps & { years: readonly YearAreaRow[] }) {
  if (years.length === 0) {
    return (
      <EmptyFigure size={9} room={26}>
        Nenhum polígono de desmatamento PRODES incidente sobre o imóvel.
      </EmptyFigure>
    );
  }
  // The 24 points below the baseline hold the year labels, and the 30 above the plot hold the text
  // at the top. At a height of 205 the baseline is at 181 and the highest bar is 151 tall.
  const baseline = height - 24;
  const plotHeight = baseline - 30;
  const slot = width / years.length;
  // Bars take 64% of their slot but stay between 3 and 34 points: a slot of 50 gives 32, a slot of
  // 100 gives 34 instead of 64.
  const barWidth = Math.min(34, Math.max(3, 0.64 * slot));
  const largest = Math.max(...years.map(({ areaHa }) => areaHa));
  // At least 2 points, so that a tiny area is still seen; the test keeps a series of zeros from
  // dividing by 0. With a largest year of 50 ha and a plot of 151, 5 ha stand 15.1 points tall.
  const barHeight = (areaHa: number) => Math.max(2, largest > 0 ? (areaHa / largest) * plotHeight : 0);
  const middleOf = (i: number) => (i + 0.5) * slot;
  // The first year after the cutoff, or -1 if there is none. The years have to come in ascending
  // order, or the line would not part the two groups. At 0 there is nothing to its left, so the
  // label appears without the line.
  const marker = years.findIndex(({ consolidated }) => !consolidated);
  const markerX = marker * slot;
  // Starts 30 points left of the line, but is held inside the chart: never below 0, and with 76
  // points left for the label at the right edge.
  const markerLeft = Math.min(width - 76, Math.max(0, markerX - 30));
  // Leaves at most 16 year labels. With 40 years every third is written, which makes 14.
  const labelEvery = Math.ceil(years.length / 16);
  // The text at the top left is the value of the highest grid line, the largest year. Areas over
  // the bars are written only up to 13 years, and beyond 10 years the labels shrink to two digits,
  // because the slots become too narrow.
  return (
    <View wrap={false} style={{ width, height }}>
      <Svg viewBox={`0 0 ${width} ${height}`} style={{ ...overlay, width, height }}>
        {[0.25, 0.5, 0.75, 1].map((share) => (
          <Line
            key={share}
            x1={0}
            x2={width}
            y1={baseline - share * plotHeight}
            y2={baseline - share * plotHeight}
            stroke={c.hairline}
            strokeWidth={0.6}
          />
        ))}
        <Line x1={0} x2={width} y1={baseline} y2={baseline} stroke={baseLineColor} strokeWidth={1} />
        {years.map(({ year, areaHa, color }, i) => (
          <Rect
            key={year}
            x={middleOf(i) - barWidth / 2}
            y={baseline - barHeight(areaHa)}
            width={barWidth}
            height={barHeight(areaHa)}
            rx={2}
            fill={color}
            stroke={prodesYearStrokeColor(year)}
            strokeWidth={0.5}
          />
        ))}
        {marker > 0 && (
          <Line
            x1={markerX}
            x2={markerX}
            y1={14}
            y2={baseline + 4}
            stroke={c.danger}
            strokeWidth={1.2}
            strokeDasharray="4 2.5"
          />
        )}
      </Svg>
      <Text
        style={{
          position: 'absolute',
          // Beside the date's label where that stands at the edge.
          left: marker >= 0 && markerLeft < 40 ? markerLeft + 82 : 0,
          top: 4,
          ...boldFace,
          ...sized(7, 1.1),
          color: c.muted,
        }}
      >
        {`${formatFixed(largest, largest < 10 ? 1 : 0)} ha`}
      </Text>
      {marker >= 0 && (
        <View
          style={{
            position: 'absolute',
            top: 0,
            left: markerLeft,
            paddingHorizontal: 5,
            paddingVertical: 2,
            backgroundColor: c.dangerBg,
            borderWidth: 1,
            borderColor: c.dangerBorder,
            borderRadius: 5,
          }}
        >
          <Text style={{ ...boldFace, ...sized(6.4, 1.1), color: c.danger }}>marco 22/07/2008</Text>
        </View>
      )}
      {years.length <= 13 &&
        years.map(({ year, areaHa }, i) => (
          <Text
            key={year}
            style={{
              ...centered(middleOf(i), baseline - barHeight(areaHa) - 11, slot),
              ...boldFace,
              ...sized(6.4, 1.1),
              color: c.ink,
            }}
          >
            {shortHectares(areaHa)}
          </Text>
        ))}
      {years.map(({ year }, i) =>
        i % labelEvery === 0 ? (
          <Text
            key={year}
            style={{
              ...centered(middleOf(i), baseline + 5, Math.max(slot, 24)),
              ...boldFace,
              ...sized(7, 1.1),
            }}
          >
            {years.length > 10 ? `\u2019${String(year).slice(-2)}` : String(year)}
          </Text>
        ) : null,
      )}
    </View>
  );
}

/** How much of the property was cleared up to each year. */
export function CumulativeCurve({
  analysis: { cumulative },
  ...figure
}: SizedProps & { analysis: Pick<ProdesAnalysis, 'cumulative'> }) {
  // If width and height are left out, the defaults of ShareCurve apply.
  return (
    <ShareCurve
      {...figure}
      points={cumulative}
      color={c.danger}
      unit="% do imóvel"
      tooShort="Série curta demais para curva acumulada."
    />
  );
}

interface ShareCurveProps extends SizedProps {
  /** By year. */
  points: readonly { year: number; cumulativePct: number }[];
  /**
   * For the line, the area under it and the last value; the dots take the colour of their year
   * instead.
   */
  color: string;
  /** Follows the last value. */
  unit: string;
  /** Stands in place of a curve of one point. */
  tooShort: string;
}

/** A share that grows from year to year. */
export function ShareCurve({
  points: cumulative,
  color,
  unit,
  tooShort,
  width = reportContentWidth,
  height = 132,
}: ShareCurveProps) {
  // A single point makes no line, and its place would be 0 / 0 in the division by `length - 1`
  // below.
  if (cumulative.length < 2) {
    return (
      <EmptyFigure size={8.5} room={20}>
        {tooShort}
      </EmptyFigure>
    );
  }
  const baseline = height - 18;
  const plotHeight = baseline - 14;
  // The curve is scaled to its own highest value, not to 100%. The floor of 1 prevents a division
  // by 0 and keeps tiny shares low: a highest value of 0.4% reaches only 40% of the plot.
  const top = Math.max(1, ...cumulative.map(({ cumulativePct }) => cumulativePct));
  // The points are spaced evenly by their position, so a missing year leaves no gap. They run from
  // 6 to `width - 6`, which keeps the dots inside the box. At a height of 132 the baseline is 114
  // and the plot 100, so a share of 30 under a top of 60 lies at y = 64.
  const points = cumulative.map(({ year, cumulativePct }, i) => ({
    year,
    x: 6 + (i / (cumulative.length - 1)) * (width - 12),
    y: baseline - (cumulativePct / top) * plotHeight,
  }));
  // Both exist, since shorter series have already returned.
  const [first, last] = [points[0]!, points.at(-1)!];
  // Has no opening command because it is used twice: as the open line, and closed along the
  // baseline for the filled area.
  const curve = points.map(({ x, y }) => `${x.toFixed(2)} ${y.toFixed(2)}`).join(' L ');
  const yearLabel = {
    position: 'absolute',
    top: baseline + 4,
    ...boldFace,
    ...sized(6.8, 1.1),
    color: c.muted,
  } as const;
  return (
    <View wrap={false} style={{ width, height }}>
      <Svg viewBox={`0 0 ${width} ${height}`} style={{ ...overlay, width, height }}>
        <Defs>
          {/* In page units: a gradient in shares of its box comes out lying on its side, and 0 counts as 1. */}
          <LinearGradient
            id="cumulative-fill"
            gradientUnits="userSpaceOnUse"
            x1={width / 2}
            x2={width / 2}
            y1={14}
            y2={baseline}
          >
            <Stop offset={0} stopColor={color} stopOpacity={0.28} />
            <Stop offset={1} stopColor={color} stopOpacity={0.02} />
          </LinearGradient>
        </Defs>
        <Line x1={0} x2={width} y1={14} y2={14} stroke={c.hairline} strokeWidth={0.6} />
        <Line x1={0} x2={width} y1={baseline} y2={baseline} stroke={baseLineColor} strokeWidth={1} />
        <Path
          d={`M ${curve} L ${last.x.toFixed(2)} ${baseline} L ${first.x.toFixed(2)} ${baseline} Z`}
          fill="url(#cumulative-fill)"
        />
        <Path d={`M ${curve}`} fill="none" stroke={color} strokeWidth={1.8} strokeLinejoin="round" />
        {points.map(({ year, x, y }) => (
          <Circle
            key={year}
            cx={x}
            cy={y}
            r={2.1}
            fill={prodesYearColor(year)}
            stroke="#FFFFFF"
            strokeWidth={0.7}
          />
        ))}
      </Svg>
      <Text
        style={{
          position: 'absolute',
          right: 0,
          top: Math.max(0, last.y - 14),
          ...boldFace,
          ...sized(7.5, 1.1),
          color: color,
        }}
      >
        {`${formatFixed(cumulative.at(-1)!.cumulativePct, 1)}${unit}`}
      </Text>
      <Text style={{ ...yearLabel, left: 6 }}>{first.year}</Text>
      <Text style={{ ...yearLabel, right: 6 }}>{last.year}</Text>
    </View>
  );
}

interface ConsolidationBarProps {
  consolidatedHa: number;
  postCutoffHa: number;
  width?: number;
}

/** What was cleared before and after the date of the forest code. */
export function ConsolidationBar({
  consolidatedHa,
  postCutoffHa,
  width = reportContentWidth,
}: ConsolidationBarProps) {
  const total = consolidatedHa + postCutoffHa;
  // A part with any area gets at least 3 points, so that it stays visible; one without area gets
  // none, which also avoids 0 / 0 when both are 0. In a bar of 500, 1 ha out of 1000 would be 0.5
  // and becomes 3. The two can then exceed the width slightly, and the row hides its overflow.
  const lengthOf = (areaHa: number) => (areaHa > 0 ? Math.max(3, (areaHa / total) * width) : 0);
  // The labels also serve as keys in both lists, so they must differ.
  const parts = [
    { label: 'Consolidado até 2008 — ', areaHa: consolidatedHa, color: c.ok },
    { label: 'Posterior a 2008 — ', areaHa: postCutoffHa, color: c.danger },
  ];
  return (
    <View wrap={false} style={{ width }}>
      <View
        style={{
          ...pulseStyles.row,
          width,
          height: 22,
          borderRadius: 5,
          backgroundColor: c.insetBg,
          overflow: 'hidden',
        }}
      >
        {parts.map(({ label, areaHa, color }) => (
          <View key={label} style={{ width: lengthOf(areaHa), height: 22, backgroundColor: color }} />
        ))}
      </View>
      <View style={{ ...pulseStyles.rowBetween, marginTop: 5 }}>
        {parts.map(({ label, areaHa, color }) => (
          <View key={label} style={{ ...pulseStyles.row, alignItems: 'center', gap: 4 }}>
            <Swatch color={color} size={7} />
            <Text style={{ ...sized(8) }}>
              {label}
              <Text style={{ fontWeight: 700, color }}>{`${formatFixed(areaHa)} ha`}</Text>
            </Text>
          </View>
        ))}
      </View>
    </View>
  );
}

export function TypeBars({
  types,
  width = reportContentWidth,
}: {
  types: readonly TypeAreaRow[];
  width?: number;
}) {
  if (types.length === 0) {
    return (
      <EmptyFigure size={8.5} room={16}>
        Sem registro para classificar por tipo.
      </EmptyFigure>
    );
  }
  const labelWidth = Math.round(0.37 * width);
  const valueWidth = Math.round(0.2 * width);
  // Taken as the remainder, so that the three columns add up to the width despite the rounding:
  // 500 splits into 185, 100 and 215.
  const barWidth = width - labelWidth - valueWidth;
  // Bars are measured against the largest type, not the total, so the largest fills its column.
  // The small floor avoids 0 / 0 when all areas are 0; the bars then keep their minimum of 3
  // points.
  const largest = Math.max(1e-6, ...types.map(({ areaHa }) => areaHa));
  // The label is cut to 19 points less than its column: swatch, gap and padding take 8 + 5 + 5,
  // and one is spare.
  return (
    <View style={{ width }}>
      {types.map(({ category, label, color, areaHa }) => (
        <View
          key={category}
          wrap={false}
          style={{ ...pulseStyles.row, alignItems: 'center', marginBottom: 7 }}
        >
          <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 5, width: labelWidth }}>
            <Swatch color={color} size={8} />
            <Text style={{ ...sized(8, 1.1), flex: 1, paddingRight: 5 }}>
              {cutWords(label, labelWidth - 19, { size: 8 })}
            </Text>
          </View>
          <View style={{ width: barWidth, height: 11, borderRadius: 4, backgroundColor: c.insetBg }}>
            <View
              style={{
                width: Math.max(3, (areaHa / largest) * barWidth),
                height: 11,
                borderRadius: 4,
                backgroundColor: color,
              }}
            />
          </View>
          <Text style={{ ...boldFace, ...sized(8), color: c.ink, width: valueWidth, textAlign: 'right' }}>
            {`${formatFixed(areaHa)} ha`}
          </Text>
        </View>
      ))}
    </View>
  );
}

export function AnalysisTypeBars({
  analysis,
  width,
}: {
  analysis: Pick<ProdesAnalysis, 'types'>;
  width?: number;
}) {
  // An absent width passes through as undefined, so that TypeBars uses its own default.
  return <TypeBars types={analysis.types} width={width} />;
}

/** The six largest classes. */
export function ClassDonut({
  analysis,
  size = 104,
}: {
  analysis: Pick<ProdesAnalysis, 'classes'>;
  size?: number;
}) {
  // Takes the first ones without sorting, so the classes have to arrive with the largest first.
  const slices = analysis.classes.slice(0, donutPalette.length);
  // The sum of the slices shown, not of all classes. The ring therefore closes even when classes
  // are left out, and the figure in its middle is this sum; the percentages beside it come ready
  // from the rows.
  const total = slices.reduce((sum, { areaHa }) => sum + areaHa, 0);
  if (total <= 0) {
    return (
      <EmptyFigure size={8.5} room={16}>
        Sem classe registrada.
      </EmptyFigure>
    );
  }
  // Where the next slice begins, in degrees. It moves on inside the callback, so the slices must
  // be walked in order.
  let start = 0;
  const arcs = slices.map(({ areaHa }) => {
    const [from, sweep] = [start, (areaHa / total) * 360];
    start += sweep;
    // Each arc is shortened by 1.5° at both ends to leave gaps. Slices of 75 and 25 ha run from
    // 1.5 to 268.5 and from 271.5 to 358.5. The floor of 2 keeps an arc of at least half a degree
    // for a very small slice. The radius is 8 less than half the size, because the stroke of 13
    // reaches 6.5 further out.
    return arcPath(size / 2, size / 2, size / 2 - 8, from + 1.5, from + Math.max(sweep - 1.5, 2));
  });
  // Arcs, swatches and rows are matched by index, so all three have to keep the order of `slices`.
  return (
    <View wrap={false} style={{ ...pulseStyles.row, alignItems: 'center', gap: 14 }}>
      <View style={{ width: size, height: size, alignItems: 'center', justifyContent: 'center' }}>
        <Svg viewBox={`0 0 ${size} ${size}`} style={{ ...overlay, width: size, height: size }}>
          {arcs.map((path, i) => (
            <Path key={path} d={path} fill="none" stroke={donutPalette[i]} strokeWidth={13} />
          ))}
        </Svg>
        <Text style={{ ...boldFace, ...sized(12, 1.1), color: c.ink }}>{formatFixed(total, 0)}</Text>
        <Text style={{ ...sized(6, 1.1), color: c.muted }}>ha</Text>
      </View>
      <View style={{ flex: 1, gap: 4.5 }}>
        {slices.map(({ className, pctOfDeforested }, i) => (
          <View key={className} style={pulseStyles.rowBetween}>
            <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 5 }}>
              <Swatch color={donutPalette[i]!} size={7} />
              <Text style={{ ...sized(8) }}>{cutToWidth(className, 300, { size: 8 })}</Text>
            </View>
            <Text
              style={{ ...boldFace, ...sized(8), color: c.ink }}
            >{`${formatFixed(pctOfDeforested, 1)}%`}</Text>
          </View>
        ))}
      </View>
    </View>
  );
}
