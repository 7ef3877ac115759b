/*
 * Makes the memorial's location sketch: a title band, then either a ready picture or a drawing of
 * the survey's polygon with north arrow and scale bar. For the drawing, the survey's extent is
 * fitted into the space inside the frame, and the resulting points per metre then drive the
 * vertices, the scale bar and the printed scale alike. Canvas coordinates start at the frame's
 * upper left corner with y growing downwards, and shapes are painted in list order.
 */
import type { CanvasElement, Content } from 'pdfmake/interfaces';
import { formatDecimal } from '../../core/format/format';
import { computeNiceStep } from '../../core/numbers';
import type { MemorialModel } from '../../core/records';
import { isOnGlobe } from '../../core/systems/coordinateSystem';
import { box } from '../../print/blocks';
import { fitText } from '../../print/measureText';
import { mmToPoints } from '../../print/paper';
import type { PlanTheme } from '../../print/planThemes';
import { isImageDataUrl, pictureCredit } from '../../print/reportFacts';
import {
  computeMarkerScale,
  fitScale,
  formatStep,
  measureExtent,
  middleOf,
  type PagePoint,
  projectExtent,
  type ScaleBar,
  type SurveyExtent,
} from '../plans/planGeometry';

/** The location sketch: a ready picture, else the polygon drawn north up with its scale bar. */
export function buildCroqui(
  model: MemorialModel,
  coordinateSystem: string,
  width: number,
  height: number,
  theme: PlanTheme,
  pictureDataUrl?: string,
): Content {
  // Without a picture, or with a text that isn't an image's data URL, the polygon is drawn
  // instead. A picture is set to exactly this width and height, whatever its own proportions.
  const sketch = isImageDataUrl(pictureDataUrl)
    ? [
        { image: pictureDataUrl, width, height },
        buildSmallPrint(
          `${pictureCredit}, ilustrativa  ·  polígono = divisa do imóvel  ·  croqui sem valor de medição.`,
          theme,
          3,
        ),
      ]
    : buildSketch(model, coordinateSystem, width, height, theme);
  return { stack: [buildBand(theme), ...sketch] };
}

function buildBand({ primary }: PlanTheme): Content {
  const title = {
    text: 'CROQUI DE LOCALIZAÇÃO',
    color: '#ffffff',
    bold: true,
    fontSize: 7,
    characterSpacing: 1,
    alignment: 'center',
  } as const;
  return box(title, [0, 3, 0, 3], { fillColor: primary });
}

function buildSmallPrint(text: string, { muted }: PlanTheme, above: number): Content {
  return { text, fontSize: 6, italics: true, color: muted, margin: [0, above, 0, 0] };
}

/**
 * About 2834.6; divided by the points per metre of ground it gives the scale's denominator.
 */
const pointsPerPaperMetre = mmToPoints(1000);
const margin = 14;
/** Below the polygon, for the scale bar. */
const footHeight = 26;

function buildSketch(
  model: MemorialModel,
  coordinateSystem: string,
  width: number,
  height: number,
  theme: PlanTheme,
): Content[] {
  // The free area for the polygon. In a sketch 200 points high it starts at y 16 and is 200 - 14 -
  // 2 - 26 = 158 high, which keeps the last 26 points for the scale bar.
  const ground = {
    x: margin,
    y: margin + 2,
    width: width - 2 * margin,
    height: height - margin - 2 - footHeight,
  };
  const extent = measureExtent(model.vertices);
  const pointsPerMetre = fitScale(extent, ground.width, ground.height);
  // The extent is projected around the middle of the free area, so a property narrower than the
  // area is centred in it.
  const points = model.vertices.map(projectExtent(extent, pointsPerMetre, middleOf(ground)).toSheet);
  const scaleBar = chooseScaleBar(extent, pointsPerMetre);
  // Rounded to steps of 50: at 0.5 points per metre 5669 becomes 5650. A very small plot at 120
  // points per metre gives 23.6, which would round to 0, hence the least value of 50.
  const denominator = Math.max(50, Math.round(pointsPerPaperMetre / pointsPerMetre / 50) * 50);
  // North is the grid's, not the true one, and the caption says which grid: UTM, or the survey's
  // own.
  const grid = isOnGlobe(model, coordinateSystem) ? 'quadrícula (UTM)' : 'quadrícula local';
  const caption = `Escala aprox. 1:${formatDecimal(denominator, 0)}  ·  barra = ${formatStep(scaleBar.stepM)} m  ·  norte de ${grid}`;
  const frame = { type: 'rect', x: 0, y: 0, w: width, h: height } as const;
  // The white frame has to come first, or it would cover the polygon.
  return [
    {
      canvas: [
        { ...frame, color: '#ffffff', lineWidth: 0.8, lineColor: '#cdd7df' },
        ...drawPolygon(points, theme),
        ...drawNorthArrow(width - 20, theme.ink),
        ...drawScaleBar(margin, height - 15, scaleBar.length, theme.primary),
      ],
    },
    {
      text: caption,
      fontSize: fitText(caption, width, { size: 6.4 }).size,
      noWrap: true,
      color: theme.muted,
      margin: [0, 3, 0, 0],
    },
    buildSmallPrint(
      'Polígono = divisa do imóvel  ·  pontos = vértices  ·  croqui sem valor de medição.',
      theme,
      1,
    ),
  ];
}

/** A third of the property's width, or on a narrow strip, where that would be too short to see, 40 points. */
function chooseScaleBar({ spanE }: SurveyExtent, pointsPerMetre: number): ScaleBar {
  // At 0.5 points per metre a property 300 m wide gets a step near 100 m, about 50 points, and
  // keeps it. A strip 12 m wide would get some 4 m, or 2 points, so the step is taken from 40 /
  // 0.5 = 80 m instead.
  const usualM = computeNiceStep(spanE / 3);
  const stepM = usualM * pointsPerMetre >= 15 ? usualM : computeNiceStep(40 / pointsPerMetre);
  // The length follows from the rounded step, so the bar agrees with the metres in the caption.
  return { stepM, length: stepM * pointsPerMetre };
}

function drawPolygon(points: PagePoint[], { soft, primary, accent }: PlanTheme): CanvasElement[] {
  // The marker scale adapts the dots to the drawn points, so 1.8 is the radius before scaling.
  const radius = 1.8 * computeMarkerScale(points, 5);
  const dot = { type: 'ellipse', r1: radius, r2: radius, color: accent, lineWidth: 0 } as const;
  const outline: CanvasElement = {
    type: 'polyline',
    points,
    closePath: true,
    color: soft,
    lineWidth: 1.6,
    lineColor: primary,
  };
  // A single vertex is drawn as a dot without an outline, and no vertices give no shapes. The dots
  // come last to lie on top of the line.
  return [...(points.length > 1 ? [outline] : []), ...points.map(({ x, y }) => ({ ...dot, x, y }))];
}

/** An arrow at the top of the sketch, with an N beside it. */
function drawNorthArrow(x: number, color: string): CanvasElement[] {
  const line = (x1: number, y1: number, x2: number, y2: number, lineWidth: number): CanvasElement => ({
    type: 'line',
    x1,
    y1,
    x2,
    y2,
    lineWidth,
    lineColor: color,
  });
  // The shaft ends at y 16, inside the tip that spans 13 to 20, so no gap shows between them.
  const tip = [
    { x: x - 3, y: 20 },
    { x, y: 13 },
    { x: x + 3, y: 20 },
  ];
  // The N is drawn as three strokes, because a canvas holds shapes but no text.
  const [letterLeft, letterRight] = [x - 15, x - 9];
  return [
    line(x, 32, x, 16, 1.2),
    { type: 'polyline', points: tip, closePath: true, color, lineWidth: 0 },
    line(letterLeft, 11, letterLeft, 3, 1),
    line(letterLeft, 3, letterRight, 11, 1),
    line(letterRight, 11, letterRight, 3, 1),
  ];
}

function drawScaleBar(x: number, y: number, length: number, color: string): CanvasElement[] {
  const half = { type: 'rect', y, w: length / 2, h: 3 } as const;
  // A filled half, a white half, then a frame without fill around both, which gives the bar one
  // even outline. Its middle thus marks half the step.
  return [
    { ...half, x, color, lineWidth: 0 },
    { ...half, x: x + length / 2, color: '#ffffff', lineWidth: 0.5, lineColor: color },
    { type: 'rect', x, y, w: length, h: 3, lineWidth: 0.5, lineColor: color },
  ];
}
