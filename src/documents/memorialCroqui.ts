/*
 * Produces the location sketch under a titled band, either from a ready picture or by drawing the
 * property's vertices as vector shapes. drawSketch finds the extent of the coordinates, derives
 * one scale for both axes and maps each vertex into the frame. The outline, dots, scale bar and
 * printed scale all follow from that one number, so they must be computed after it. Both variants
 * end with a small print saying that the sketch has no value for measuring.
 */
import type { CanvasElement, Content } from 'pdfmake/interfaces';
import type { MemorialModel } from '../core/records';
import { tableLook } from '../print/blocks';
import { isImageDataUrl } from '../print/companyIdentity';
import type { PlanTheme } from '../print/planThemes';
import { fitText } from '../print/sheetText';
import { pictureCredit } from './groundPicture';
import { computeMarkerScale, computeNiceStep, type PagePoint } from './planGeometry';

/**
 * Points in a metre of paper: 72 to the inch and 0.0254 m to the inch give 72 / 0.0254, about
 * 2834.6.
 */
const pointsPerMetreOfPaper = 2834.6;

/** The location sketch: a ready picture, else the polygon drawn north up with its scale bar. */
export function buildCroqui(
  model: MemorialModel,
  width: number,
  height: number,
  theme: PlanTheme,
  pictureDataUrl?: string,
): Content {
  // Width and height are both set, so the picture fills exactly the area the drawing would take;
  // it should come in those proportions, or it is stretched.
  const sketch = isImageDataUrl(pictureDataUrl)
    ? [
        { image: pictureDataUrl, width, height },
        buildSmallPrint(
          `${pictureCredit}, ilustrativa  ·  polígono = divisa do imóvel  ·  croqui sem valor de medição.`,
          theme,
          3,
        ),
      ]
    : drawSketch(model, width, height, theme);
  return { stack: [buildBand(theme), ...sketch] };
}

/**
 * The space above differs by caller: 3 directly below a picture, 1 where the scale caption already
 * stands between.
 */
function buildSmallPrint(text: string, { muted }: PlanTheme, above: number): Content {
  return { text, fontSize: 6, italics: true, color: muted, margin: [0, above, 0, 0] };
}

function buildBand({ primary }: PlanTheme): Content {
  return {
    table: {
      widths: ['*'],
      body: [
        [
          {
            text: 'CROQUI DE LOCALIZAÇÃO',
            color: '#ffffff',
            bold: true,
            fontSize: 7,
            characterSpacing: 1,
            alignment: 'center',
          },
        ],
      ],
    },
    layout: tableLook([0, 3, 0, 3], { fillColor: primary }),
  };
}

function drawSketch(model: MemorialModel, width: number, height: number, theme: PlanTheme): Content[] {
  const eastings = model.vertices.map((vertex) => vertex.e);
  const northings = model.vertices.map((vertex) => vertex.n);
  const minE = minimum(eastings);
  const minN = minimum(northings);
  // A span of 0, as with a single vertex or vertices in a straight north-south line, becomes 1 so
  // that the scale below does not divide by zero.
  const spanE = maximum(eastings) - minE || 1;
  const spanN = maximum(northings) - minN || 1;
  // Leaves 14 free at each side and, of the 42 in height, 26 at the bottom for the scale bar and
  // 16 at the top.
  const innerWidth = width - 28;
  const innerHeight = height - 42;
  // The smaller ratio serves both axes, which keeps the shape true. With an inner area of 200 by
  // 200 and a property of 100 m by 50 m, the ratios are 2 and 4, so 2 points stand for a metre.
  const pointsPerMetre = Math.min(innerWidth / spanE, innerHeight / spanN);
  // The axis with room to spare is centred by half of it. Northings are subtracted because the
  // canvas counts y downwards: in a frame 242 high, the 50 m above give 242 - 26 - 50 = 166 for
  // the southernmost vertex and 66 for the northernmost.
  const points = model.vertices.map((vertex) => ({
    x: 14 + (innerWidth - spanE * pointsPerMetre) / 2 + (vertex.e - minE) * pointsPerMetre,
    y: height - 26 - (innerHeight - spanN * pointsPerMetre) / 2 - (vertex.n - minN) * pointsPerMetre,
  }));
  const dotRadius = 1.8 * computeMarkerScale(points, 5);
  const usualBarM = computeNiceStep(spanE / 3);
  // On a narrow strip a bar of a third of its width would be too short to see.
  const barM = usualBarM * pointsPerMetre >= 15 ? usualBarM : computeNiceStep(40 / pointsPerMetre);
  const bar = Math.min(barM * pointsPerMetre, 0.8 * innerWidth);
  // Rounded to the nearest 50 and never below 50. At 2 points per metre, 2834.6 / 2 = 1417.3 is
  // printed as 1:1400.
  const scale = Math.max(50, Math.round(pointsPerMetreOfPaper / pointsPerMetre / 50) * 50);
  const scaleCaption = `Escala aprox. 1:${scale}  ·  barra = ${barM} m  ·  norte de quadrícula (UTM)`;
  const frame = { type: 'rect', x: 0, y: 0, w: width, h: height } as const;
  const dot = { type: 'ellipse', r1: dotRadius, r2: dotRadius, color: theme.accent, lineWidth: 0 } as const;
  return [
    {
      canvas: [
        { ...frame, color: '#ffffff', lineWidth: 0.8, lineColor: '#cdd7df' },
        ...(points.length > 1 ? [drawOutline(points, theme)] : []),
        ...points.map(({ x, y }) => ({ ...dot, x, y })),
        ...drawNorthArrow(width - 20, theme.ink),
        ...drawScaleBar(14, height - 15, bar, theme.primary),
      ],
    },
    {
      text: scaleCaption,
      fontSize: fitText(scaleCaption, width, { size: 6.4 }).size,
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

/**
 * closePath joins the last vertex to the first, so the list need not repeat its starting point.
 */
function drawOutline(points: PagePoint[], { soft, primary }: PlanTheme): CanvasElement {
  return { type: 'polyline', points, closePath: true, color: soft, lineWidth: 1.6, lineColor: primary };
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
  const tip = [
    { x: x - 3, y: 20 },
    { x, y: 13 },
    { x: x + 3, y: 20 },
  ];
  // The shaft runs up to y = 16, inside the tip whose base is at 20, so no gap shows between them.
  // The N is three strokes rather than text, as a canvas holds only shapes.
  return [
    line(x, 32, x, 16, 1.2),
    { type: 'polyline', points: tip, closePath: true, color, lineWidth: 0 },
    line(x - 15, 11, x - 15, 3, 1),
    line(x - 15, 3, x - 9, 11, 1),
    line(x - 9, 11, x - 9, 3, 1),
  ];
}

function drawScaleBar(x: number, y: number, length: number, color: string): CanvasElement[] {
  const half = { type: 'rect', y, w: length / 2, h: 3 } as const;
  // Left half filled, right half white, and the outline last so that it runs unbroken around both.
  return [
    { ...half, x, color, lineWidth: 0 },
    { ...half, x: x + length / 2, color: '#ffffff', lineWidth: 0.5, lineColor: color },
    { type: 'rect', x, y, w: length, h: 3, lineWidth: 0.5, lineColor: color },
  ];
}

/**
 * A reduce copes with a list of any length, whereas spreading a very long one into Math.min can
 * exceed the engine's limit on arguments.
 */
const minimum = (values: number[]) => values.reduce((least, value) => Math.min(least, value), Infinity);
const maximum = (values: number[]) => values.reduce((most, value) => Math.max(most, value), -Infinity);
