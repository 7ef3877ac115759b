/*
 * Lays out the page of one photograph: a numbered head, the picture on the left, a small map with
 * the point's figures on the right, and the note beneath. The caller supplies the photograph, its
 * index from 0 and the facts common to the report, with the map looked up for this point. Picture
 * data that cannot be shown gives way to a framed sentence of about the same size, so the layout
 * holds whether or not a picture is there. The page starts with its own break, which means the
 * caller adds none.
 */
import type { Content, CustomTableLayout, TableCell } from 'pdfmake/interfaces';
import { formatCoordinate } from '../core/format/format';
import { formatTextOrDash } from '../core/format/formatText';
import type { PhotoEntry, SurveyPoint } from '../core/records';
import { formatHeight } from '../core/survey/vertexHeights';
import { trimOrEmpty } from '../core/texts';
import type { SatelliteCapture } from '../platform/pictures/satelliteCapture';
import { box, gridLines, labelledValues, pairRows, rowLines, tableLook } from '../print/blocks';
import { wrapLongWords } from '../print/measureText';
import type { PlanTheme } from '../print/planThemes';
import { isImageDataUrl, pictureCredit } from '../print/reportFacts';
import type { Photograph } from './photographs';
import {
  buildPhotoAccentRule,
  buildPhotoNumberBadge,
  columnGap,
  contentWidth,
  reportNeutralColors,
} from './photoReportLook';

const sideWidth = 196;
/**
 * The photograph takes what the side column and the gap leave: `contentWidth` less 196 and 14,
 * that is, less 210.
 */
const photoSize = { width: contentWidth - sideWidth - columnGap, height: 430 };
/**
 * With the inset of 3 points on either side the map needs 190 points, which stays within the 196
 * of the side column.
 */
const mapSize = { width: 184, height: 156 };

interface PhotoPageFacts {
  /** Of all photographs. */
  count: number;
  /**
   * Absent when no picture of the ground could be had; the page then shows a placeholder and drops
   * the picture credit.
   */
  miniMap?: SatelliteCapture;
  coordinateSystem: string;
  theme: PlanTheme;
}

/** A photograph's own page; a note that is too long for it goes on over the next ones. */
export function buildPhotoReportPage(photograph: Photograph, index: number, facts: PhotoPageFacts): Content {
  const { theme } = facts;
  const { photo } = photograph;
  // A note of blanks alone becomes empty, and the whole note box is left out.
  const note = trimOrEmpty(photo.note);
  return {
    pageBreak: 'before',
    stack: [
      buildPageHead(photograph, index, facts),
      buildPhotoAccentRule(theme, contentWidth),
      {
        margin: [0, 12, 0, 0],
        columnGap,
        columns: [
          { width: photoSize.width, stack: [buildPhoto(photo, theme)] },
          { width: sideWidth, stack: buildPlaceOfPoint(photograph, facts) },
        ],
      },
      ...(note ? [buildNote(note, theme)] : []),
    ],
  };
}

/**
 * `index` counts from 0 and the print from 1: index 0 of 3 gives the badge "1" and "Fotografia 1
 * de 3".
 */
function buildPageHead({ point }: Photograph, index: number, { theme, count }: PhotoPageFacts): Content {
  return {
    margin: [0, 4, 0, 0],
    columns: [
      { width: 'auto', ...buildPhotoNumberBadge(theme, String(index + 1)) },
      { width: '*', text: wrapLongWords(`Vértice ${point.name}`), style: 'h2', margin: [8, 2, 8, 0] },
      {
        width: 110,
        text: `Fotografia ${index + 1} de ${count}`,
        color: theme.muted,
        fontSize: 9,
        alignment: 'right',
        margin: [0, 4, 0, 0],
      },
    ],
  };
}

/** Beside the photograph: where the point lies, on a small map and in numbers. */
function buildPlaceOfPoint({ point }: Photograph, facts: PhotoPageFacts): Content[] {
  const { miniMap, coordinateSystem, theme } = facts;
  // The same test as in `buildMiniMap`, so that the credit is printed just when the picture is.
  // Change both together.
  const credit = isImageDataUrl(miniMap?.dataUrl) ? `  ·  ${pictureCredit}` : '';
  return [
    buildMiniMap(miniMap, theme),
    {
      text: `Localização aproximada do ponto${credit}`,
      color: theme.muted,
      fontSize: 7,
      italics: true,
      alignment: 'center',
      margin: [0, 3, 0, 0],
    },
    buildPointTable(point, coordinateSystem, theme),
  ];
}

function buildPhoto({ dataUrl }: PhotoEntry, theme: PlanTheme): Content {
  // `listPhotographs` drops only photos without any data, so a photo in a format that the report
  // cannot show still arrives here and keeps its page, number and note.
  if (!isImageDataUrl(dataUrl)) {
    return buildPlaceholder('Fotografia não disponível para exibição.', photoSize, 9.5, theme);
  }
  // The picture is fitted 16 points narrower than its column: 7 of padding and 1 of frame line on
  // each side.
  return box(
    { image: dataUrl, fit: [photoSize.width - 16, photoSize.height], alignment: 'center' },
    [7, 8, 7, 8],
    {
      ...gridLines(1, reportNeutralColors.frame),
      fillColor: reportNeutralColors.white,
    },
  );
}

function buildMiniMap(map: SatelliteCapture | undefined, theme: PlanTheme): Content {
  const image = map?.dataUrl;
  if (!isImageDataUrl(image)) {
    return buildPlaceholder('Mapa não disponível (offline)', mapSize, 8.5, theme);
  }
  const { width, height } = mapSize;
  // A capture of other proportions than 184 by 156 is fitted whole, and the dark ground fills the
  // rest of the frame.
  return buildFrame({ image, fit: [width, height], alignment: 'center' }, mapSize, 3, {
    ...gridLines(1, reportNeutralColors.frame),
    fillColor: reportNeutralColors.mapGround,
  });
}

/** A framed sentence where a picture would stand. */
function buildPlaceholder(
  text: string,
  { width, height }: typeof photoSize,
  fontSize: number,
  { muted, softLite }: PlanTheme,
): Content {
  // The top margin brings the sentence to about mid-height: 209 points down in the photo's frame
  // of 430, 72 in the map's of 156. It reckons with a single line, so a longer text would sit
  // lower.
  const sentence: TableCell = {
    text,
    color: muted,
    fontSize,
    alignment: 'center',
    margin: [6, height / 2 - 6, 6, 0],
  };
  return buildFrame(sentence, { width: width - 1, height }, 0, {
    ...gridLines(0.8, reportNeutralColors.placeholderFrame),
    fillColor: softLite,
  });
}

/** As large as its picture would be, whatever stands in it. */
function buildFrame(
  content: TableCell,
  { width, height }: typeof photoSize,
  inset: number,
  look: CustomTableLayout,
): Content {
  // pdfmake treats `heights` as the least height of a row, so content taller than the frame would
  // stretch it.
  return {
    table: { widths: [width], heights: height, body: [[content]] },
    layout: tableLook([inset, inset, inset, inset], look),
  };
}

/**
 * One labelled value to a row, hence two columns. `formatHeight` is given the whole point, not
 * just its `h`.
 */
function buildPointTable(point: SurveyPoint, coordinateSystem: string, theme: PlanTheme): Content {
  const rows = pairRows(
    labelledValues([
      ['Vértice', point.name],
      ['E — Este (m)', formatCoordinate(point.e)],
      ['N — Norte (m)', formatCoordinate(point.n)],
      ['H — Altitude (m)', formatHeight(point)],
      ['Sistema', formatTextOrDash(coordinateSystem)],
    ]),
    1,
    { value: { color: theme.ink, fontSize: 9.2, alignment: 'right' } },
  );
  // A cell that spans two columns still needs a filler in the second place; that is the empty
  // string beside it in `body`.
  const heading: TableCell = {
    text: 'DADOS DO VÉRTICE',
    colSpan: 2,
    style: 'boxTitle',
    characterSpacing: 0.6,
  };
  return {
    margin: [0, 10, 0, 0],
    table: { dontBreakRows: true, widths: ['auto', '*'], body: [[heading, ''], ...rows] },
    layout: tableLook([6, 3.6, 6, 3.6], {
      ...rowLines(0.4, reportNeutralColors.rowLine),
      // The heading is row 0 and stays white; the vertex's name in row 1 is the first to be
      // tinted.
      fillColor: (row) => (row % 2 === 1 ? theme.softLite : reportNeutralColors.white),
    }),
  };
}

/**
 * Stands below the two columns at full width and is deliberately not `unbreakable`: a note longer
 * than a page must be able to flow on to the next.
 */
function buildNote(note: string, { ink, softLite }: PlanTheme): Content {
  return {
    margin: [0, 10, 0, 0],
    ...box(
      {
        stack: [
          {
            text: 'LEGENDA / OBSERVAÇÃO',
            style: 'boxTitle',
            characterSpacing: 0.4,
            margin: [0, 0, 0, 3],
          },
          { text: wrapLongWords(note), color: ink, fontSize: 9.5, lineHeight: 1.25 },
        ],
      },
      [10, 7, 10, 7],
      { ...gridLines(0.6, reportNeutralColors.frame), fillColor: softLite },
    ),
  };
}
