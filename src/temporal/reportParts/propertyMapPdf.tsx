import { ClipPath, Defs, G, Line, Path, Svg, Text, View } from '@react-pdf/renderer';
import type { FeatureGeometry, LonLatRing } from '../../core/earth/publicFeature';
import { geometryPolygons } from '../../core/geometry/polygonRings';
import { signedRingArea } from '../../core/geometry/ring';
import { prodesYearColor, prodesYearStrokeColor } from '../../core/prodesYears';
import type { LonLatBox } from '../../core/records';
import { Picture } from '../../print/pdf/componentPdf';
import { pulsePalette, sized } from '../../print/pulseKit';
import {
  type FigureProjection,
  figureProjection,
  fitMercatorFrame,
  fitPictureFrame,
  ringsPath,
} from './mapFrame';
import { MapChips, mapLineColors, ScaleBar } from './mapLabelsPdf';
import { overlay, type SizedProps } from './reportBlocksPdf';

/** The maps of the reports: a satellite picture, the property's outline and the polygons on it. Sizes are in points. */

const c = pulsePalette;

const groundColors = {
  underPicture: '#0B1220',
  plain: '#16202E',
  grid: '#233044',
  property: '#243349',
  /** Over the picture outside the property. */
  shade: '#04070E',
} as const;

/** One coloured polygon on a map; inner rings cut holes. */
export interface MapOverlayFeature {
  rings: readonly LonLatRing[];
  fill: string;
  fillOpacity?: number;
  stroke?: string;
  strokeWidth?: number;
  dashed?: boolean;
}

/** A polygon in the colour of its year. */
export const paintYear = (
  { year, rings }: { year: number; rings: readonly LonLatRing[] },
  look: Pick<MapOverlayFeature, 'fillOpacity' | 'strokeWidth'>,
): MapOverlayFeature => ({
  rings,
  fill: prodesYearColor(year),
  stroke: prodesYearStrokeColor(year),
  ...look,
});

/** A satellite picture in the Mercator projection, with the box that it covers. */
export interface SatelliteBackdrop {
  dataUrl: string;
  bbox: LonLatBox;
}

interface PropertyMapFigureProps extends SizedProps {
  propertyGeometry: FeatureGeometry;
  satellite?: SatelliteBackdrop | null;
  /** The polygons, the last one on top. */
  features: readonly MapOverlayFeature[];
  /** Different for each map of a document. */
  mapId: string;
  /** With a scale, the place on earth, an arrow to the north and the picture's maker. */
  showChips?: boolean;
  /** Who made the picture. */
  imageryAttribution: string;
}

/** From this width on a figure is the page's main map, with a stronger outline. */
const largeFigureWidth = 400;

/** A map of the property, with coloured polygons that are clipped to its outline. */
export function PropertyMapFigure({
  propertyGeometry,
  satellite,
  features,
  mapId,
  width,
  height,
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
  const isLarge = width >= largeFigureWidth;
  const size = { width, height };
  return (
    <View
      wrap={false}
      style={{
        ...size,
        borderRadius: isLarge ? 10 : 7,
        overflow: 'hidden',
        backgroundColor: satellite ? groundColors.underPicture : groundColors.plain,
      }}
    >
      {satellite && (
        <Picture
          src={satellite.dataUrl}
          style={{ ...placePicture(satellite.bbox, projection), objectFit: 'fill' }}
        />
      )}
      <Svg viewBox={`0 0 ${width} ${height}`} style={{ ...overlay, ...size }}>
        {satellite ? <Shade property={property} {...size} /> : <PlainGround property={property} {...size} />}
        <ClippedFeatures
          id={`${mapId}-clip`}
          property={property}
          features={features}
          projection={projection}
        />
        <Outline property={property} width={isLarge ? 2 : 1.3} />
        {showChips && <ScaleBar frame={frame} {...size} />}
      </Svg>
      {showChips && (
        <MapChips frame={frame} {...size}>
          {satellite ? `Imagens: ${imageryAttribution}` : 'Modo offline — sem imagem de satélite'}
        </MapChips>
      )}
    </View>
  );
}

/** Lets outer rings run one way and holes the other, since a clip path knows no other way to leave out holes. */
function windRings(polygon: readonly LonLatRing[]): LonLatRing[] {
  const runsLeft = (ring: LonLatRing) => signedRingArea(ring.map(([x, y]) => ({ x, y }))) > 0;
  return polygon.map((ring, place) => (runsLeft(ring) === (place === 0) ? ring : ring.toReversed()));
}

/** The place of a satellite picture in a figure; it may reach beyond the figure's edges. */
export function placePicture([west, south, east, north]: LonLatBox, { x, y }: FigureProjection) {
  const [left, top] = [x(west), y(north)];
  return { position: 'absolute', left, top, width: x(east) - left, height: y(south) - top } as const;
}

interface GroundProps extends SizedProps {
  /** The property's outline as an SVG path. */
  property: string;
}

/** Darkens the picture around the property. */
const Shade = ({ property, width, height }: GroundProps) => (
  <Path
    d={`M 0 0 L ${width} 0 L ${width} ${height} L 0 ${height} Z ${property}`}
    fill={groundColors.shade}
    fillRule="evenodd"
    fillOpacity={0.5}
  />
);

const gridColumns = 7;
const gridRows = 8;

/** Stands in the place of a missing picture. */
const PlainGround = ({ property, width, height }: GroundProps) => (
  <>
    {spread(gridColumns, width).map((x) => (
      <GridLine key={`x${x}`} x1={x} x2={x} y1={0} y2={height} />
    ))}
    {spread(gridRows, height).map((y) => (
      <GridLine key={`y${y}`} x1={0} x2={width} y1={y} y2={y} />
    ))}
    <Path d={property} fill={groundColors.property} />
  </>
);

/** Where equally spaced lines cross an edge. */
const spread = (count: number, length: number) =>
  Array.from({ length: count }, (_, i) => (length / count) * (i + 0.5));

const GridLine = (ends: { x1: number; y1: number; x2: number; y2: number }) => (
  <Line {...ends} stroke={groundColors.grid} strokeWidth={0.6} />
);

interface ClippedFeaturesProps {
  /** The name of the clip path, which is the document's only one of that name. */
  id: string;
  property: string;
  features: readonly MapOverlayFeature[];
  projection: FigureProjection;
}

const ClippedFeatures = ({ id, property, features, projection }: ClippedFeaturesProps) => (
  <>
    <Defs>
      <ClipPath id={id}>
        <Path d={property} />
      </ClipPath>
    </Defs>
    <G clipPath={`url(#${id})`}>
      {features.map((feature, i) => (
        <OverlayShape key={i} feature={feature} projection={projection} />
      ))}
    </G>
  </>
);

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

/** A white line with a dark edge, which is seen on any ground. */
const Outline = ({ property, width }: { property: string; width: number }) => (
  <>
    <Path
      d={property}
      fill="none"
      stroke={mapLineColors.edge}
      strokeOpacity={0.85}
      strokeWidth={2.1 * width}
      strokeLinejoin="round"
    />
    <Path d={property} fill="none" stroke={mapLineColors.line} strokeWidth={width} strokeLinejoin="round" />
  </>
);
