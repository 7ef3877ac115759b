import type { Content } from 'pdfmake/interfaces';
import type { MemorialModel } from '../core/records';
import { tableLook } from '../print/blocks';
import { isImageDataUrl } from '../print/companyIdentity';
import type { PlanTheme } from '../print/planThemes';
import { fitText } from '../print/sheetText';
import { pictureCredit } from './groundPicture';
import { computeMarkerScale, computeNiceStep } from './planGeometry';

const pointsPerMetreOfPaper = 2834.6;

/** The location sketch: a ready picture, else the polygon drawn north up with its scale bar. */
export function buildCroqui(
  model: MemorialModel,
  width: number,
  height: number,
  theme: PlanTheme,
  pictureDataUrl?: string,
): Content {
  const small = { fontSize: 6, italics: true, color: theme.muted };
  const band: Content = {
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
    layout: tableLook([0, 3, 0, 3], { fillColor: theme.primary }),
  };
  if (isImageDataUrl(pictureDataUrl)) {
    return {
      stack: [
        band,
        { image: pictureDataUrl, width, height },
        {
          text: `${pictureCredit}, ilustrativa  ·  polígono = divisa do imóvel  ·  croqui sem valor de medição.`,
          ...small,
          margin: [0, 3, 0, 0],
        },
      ],
    };
  }
  const eastings = model.vertices.map((vertex) => vertex.e);
  const northings = model.vertices.map((vertex) => vertex.n);
  const minE = minimum(eastings);
  const minN = minimum(northings);
  const spanE = maximum(eastings) - minE || 1;
  const spanN = maximum(northings) - minN || 1;
  const innerWidth = width - 28;
  const innerHeight = height - 42;
  const pointsPerMetre = Math.min(innerWidth / spanE, innerHeight / spanN);
  const points = model.vertices.map((vertex) => ({
    x: 14 + (innerWidth - spanE * pointsPerMetre) / 2 + (vertex.e - minE) * pointsPerMetre,
    y: height - 26 - (innerHeight - spanN * pointsPerMetre) / 2 - (vertex.n - minN) * pointsPerMetre,
  }));
  const dotRadius = 1.8 * computeMarkerScale(points, 5);
  const usualBarM = computeNiceStep(spanE / 3);
  // On a narrow strip a bar of a third of its width would be too short to see.
  const barM = usualBarM * pointsPerMetre >= 15 ? usualBarM : computeNiceStep(40 / pointsPerMetre);
  const bar = Math.min(barM * pointsPerMetre, 0.8 * innerWidth);
  const scale = Math.max(50, Math.round(pointsPerMetreOfPaper / pointsPerMetre / 50) * 50);
  const scaleCaption = `Escala aprox. 1:${scale}  ·  barra = ${barM} m  ·  norte de quadrícula (UTM)`;
  const arrowX = width - 20;
  const line = (x1: number, y1: number, x2: number, y2: number, lineWidth: number) =>
    ({ type: 'line', x1, y1, x2, y2, lineWidth, lineColor: theme.ink }) as const;
  return {
    stack: [
      band,
      {
        canvas: [
          {
            type: 'rect',
            x: 0,
            y: 0,
            w: width,
            h: height,
            color: '#ffffff',
            lineWidth: 0.8,
            lineColor: '#cdd7df',
          },
          ...(points.length > 1
            ? [
                {
                  type: 'polyline' as const,
                  points,
                  closePath: true,
                  color: theme.soft,
                  lineWidth: 1.6,
                  lineColor: theme.primary,
                },
              ]
            : []),
          ...points.map(({ x, y }) => ({
            type: 'ellipse' as const,
            x,
            y,
            r1: dotRadius,
            r2: dotRadius,
            color: theme.accent,
            lineWidth: 0,
          })),
          line(arrowX, 32, arrowX, 16, 1.2),
          {
            type: 'polyline',
            points: [
              { x: arrowX - 3, y: 20 },
              { x: arrowX, y: 13 },
              { x: arrowX + 3, y: 20 },
            ],
            closePath: true,
            color: theme.ink,
            lineWidth: 0,
          },
          line(arrowX - 15, 11, arrowX - 15, 3, 1),
          line(arrowX - 15, 3, arrowX - 9, 11, 1),
          line(arrowX - 9, 11, arrowX - 9, 3, 1),
          { type: 'rect', x: 14, y: height - 15, w: bar / 2, h: 3, color: theme.primary, lineWidth: 0 },
          {
            type: 'rect',
            x: 14 + bar / 2,
            y: height - 15,
            w: bar / 2,
            h: 3,
            color: '#ffffff',
            lineWidth: 0.5,
            lineColor: theme.primary,
          },
          { type: 'rect', x: 14, y: height - 15, w: bar, h: 3, lineWidth: 0.5, lineColor: theme.primary },
        ],
      },
      {
        text: scaleCaption,
        fontSize: fitText(scaleCaption, width, { size: 6.4 }).size,
        noWrap: true,
        color: theme.muted,
        margin: [0, 3, 0, 0],
      },
      {
        text: 'Polígono = divisa do imóvel  ·  pontos = vértices  ·  croqui sem valor de medição.',
        ...small,
        margin: [0, 1, 0, 0],
      },
    ],
  };
}

const minimum = (values: number[]) => values.reduce((least, value) => Math.min(least, value), Infinity);
const maximum = (values: number[]) => values.reduce((most, value) => Math.max(most, value), -Infinity);
