/*
 * Supplies the pieces that the themed plan sheets are put together from: the shared context,
 * document number and vertex labels, the title block, the location picture and the coordinate
 * appendix. The title block and the picture return fragments for a sheet that the caller builds,
 * taking theme and data from the context. The appendix works without that context: it resolves the
 * theme itself and returns complete pages. Sheet numbers tie both together, since the plan counts
 * as sheet 1 and the appendix continues from 2.
 */
import { nameDegreeColumns, readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import {
  formatArea,
  formatCoordinate,
  formatCoordinateSystemLabel,
  formatCreaNumber,
  formatDecimal,
  formatDistance,
  formatPlace,
  formatTextOrDash,
  missingMark,
} from '../core/format';
import type { CompanyInfo, LatLon, MemorialModel, MemorialSegment, PropertyInfo } from '../core/records';
import { isEasting } from '../core/utmCoordinates';
import { formatHeight, warnOfUnmeasuredGround } from '../core/vertexSources';
import type { LonLatBox } from '../core/webMercator';
import { isImageDataUrl, technicalSupportNotice, unnamedCompany } from '../print/companyIdentity';
import { type PlanTheme, type PlanThemeKey, resolvePlanTheme } from '../print/planThemes';
import type { ProjectionFacts } from '../print/reportFacts';
import {
  measureText,
  renderFieldValue,
  renderOutlinedText,
  renderText,
  renderTextBlock,
  renderTextWithin,
} from '../print/sheetText';
import { fitGroundPicture, renderPictureCredit } from './groundPicture';
import { computeMarkerScale, premiumPlanLayout as page, planPageHeight, planPageWidth } from './planGeometry';
import { renderBox, renderCircle, renderImage, renderLine, renderPath, renderSheetSvg } from './sheetShapes';

/** What the parts of one themed sheet share. */
export interface PlanSheetContext {
  polygon: MemorialModel;
  info: PropertyInfo;
  coordSystem: string;
  company: CompanyInfo | undefined;
  t: PlanTheme;
  projection: ProjectionFacts;
  empresa: string;
  /**
   * Printed as it stands in the title block, so a missing number must already have been replaced
   * here by its mark, as resolveDocumentNumber does.
   */
  docNum: string;
}

/**
 * A fixed pale tone for small text on the header band, whose own colour comes from the theme.
 */
export const headerNoteColor = '#cfe3ea';

/**
 * The number passed in wins over the one stored with the property. An empty string counts as
 * missing, so it falls through to the stored one and then to the dash.
 */
export function resolveDocumentNumber(info: PropertyInfo, numeroDocumento: string | undefined): string {
  return formatTextOrDash(numeroDocumento || info.numeroDocumento);
}

/**
 * Segment i must start at vertex i, since the label is taken by index. A missing segment or an
 * empty label gives the position counted from one, so the third vertex becomes P3.
 */
export function listVertexLabels({ vertices, segments }: MemorialModel): string[] {
  return vertices.map((_, i) => segments[i]?.fromLabel || `P${i + 1}`);
}

/** The band along the sheet's lower edge: property, technical data, control data and signature. */
export function renderPlanTitleBlock(
  context: PlanSheetContext,
  info: PropertyInfo,
  signatureDataUrl: string | undefined,
  stampDataUrl: string | undefined,
  folha: string,
): string {
  const { polygon, coordSystem, t, projection, docNum } = context;
  const { utm } = projection;
  const { titleBlockY: top, titleBlockHeight: height, innerWidth } = page;
  const dash = formatTextOrDash;
  const place = `${formatPlace(info)} · ${dash(info.comarca)}`;
  // The shares add up to 1 and fill the inner width. Signature and stamp stand at fixed
  // coordinates over the last column, so changing a share moves the titles and separators but not
  // them.
  const columns: { title: string; share: number; fields: [caption: string, value: string][] }[] = [
    {
      title: 'IDENTIFICAÇÃO DO IMÓVEL',
      share: 0.27,
      fields: [
        ['IMÓVEL', dash(info.nomeImovel)],
        ['PROPRIETÁRIO/CONTRATANTE', dash(info.proprietario)],
        ['MATRÍCULA', dash(info.matricula)],
        ['MUNICÍPIO / UF · COMARCA', place],
      ],
    },
    {
      title: 'DADOS TÉCNICOS',
      share: 0.22,
      fields: [
        ['SISTEMA / DATUM', dash(formatCoordinateSystemLabel(coordSystem))],
        ['FUSO UTM / MC', utm ? `${utm.zone} · MC ${utm.meridian}°` : missingMark],
        ['ÁREA', formatArea(polygon.area)],
        ['PERÍMETRO', formatDistance(polygon.perimeter)],
      ],
    },
    {
      title: 'RESP. TÉCNICO / CONTROLE',
      share: 0.17,
      fields: [
        ['CREA / CFT', dash(info.crea)],
        ['ART / TRT', dash(info.art)],
        ['DOCUMENTO Nº · FOLHA', `${docNum} · ${folha}`],
        ['DATA', dash(info.dataLaudo)],
      ],
    },
    { title: 'ASSINATURA DO RESPONSÁVEL TÉCNICO', share: 0.34, fields: [] },
  ];

  // The two texts are joined without a separator, so any space between them has to come from the
  // warning itself.
  const notice = `${warnOfUnmeasuredGround(polygon.vertices)}${technicalSupportNotice}`;
  // SVG paints in order: the background and the title band must come before the texts that stand
  // on them.
  const parts = [
    renderBox(page.margin, top, innerWidth, height, {
      fill: t.softLite,
      stroke: t.primary,
      strokeWidth: 0.8,
    }),
    renderBox(page.margin, top, innerWidth, 15, { fill: t.primary }),
  ];
  let left: number = page.margin;
  for (const { title, share, fields } of columns) {
    // The width follows the share, but the baselines below are fixed numbers. Moving the title
    // block on the page means changing them too.
    const width = innerWidth * share;
    parts.push(
      renderText(left + width / 2, 697, title, {
        size: 6,
        bold: true,
        letterSpacing: 1,
        anchor: 'middle',
        fill: '#ffffff',
      }),
    );
    // The separators end above the closing line, which runs across them.
    if (left > page.margin) {
      parts.push(renderLine(left, top, left, 815, { stroke: t.primary, strokeWidth: 0.5 }));
    }
    // Captions stand at 711, 736, 761 and 786 with each value 10 lower, so the fourth value at 796
    // still clears the end of the separators at 815. A fifth would stand at 821, beyond that end
    // and close to the closing line at 825.
    for (const [row, [caption, value]] of fields.entries()) {
      // The property's name is recognised by its caption, so renaming that caption means changing
      // it here as well, or the name loses its larger bold type.
      const isPropertyName = caption === 'IMÓVEL';
      const captionY = 711 + 25 * row;
      parts.push(
        renderText(left + 7, captionY, caption, {
          size: 6,
          bold: true,
          letterSpacing: 0.3,
          fill: t.muted,
        }),
        renderFieldValue(left + 7, captionY + 10, value, width - 14, {
          size: isPropertyName ? 9 : 7.8,
          bold: isPropertyName,
          fill: t.ink,
        }),
      );
    }
    // Advanced after drawing, so the first column still sees the margin and gets no separator at
    // its left edge.
    left += width;
  }
  return [
    ...parts,
    renderSignature(t, info, signatureDataUrl),
    renderStamp(t, stampDataUrl),
    renderTextWithin(595, 825, notice, page.innerWidth - 20, {
      size: 6,
      anchor: 'middle',
      fill: t.muted,
    }),
  ].join('');
}

/**
 * Without a usable image the space above the line stays empty for signing by hand, and the caption
 * drops the word "visual". A blank name is replaced by the general title.
 */
function renderSignature(t: PlanTheme, info: PropertyInfo, dataUrl: string | undefined): string {
  const middle = { anchor: 'middle' } as const;
  const isSigned = isImageDataUrl(dataUrl);
  return [
    isSigned ? renderImage(dataUrl, 794.92, 707, 162, 46, 'inside') : '',
    renderLine(796.92, 757, 1076, 757, { stroke: t.ink, strokeWidth: 0.8 }),
    renderTextWithin(940.46, 769, info.tecnico.trim() || 'Responsável Técnico', 290, {
      ...middle,
      size: 8.6,
      bold: true,
      fill: t.ink,
    }),
    renderText(940.46, 778, `Assinatura ${isSigned ? 'visual ' : ''}do responsável técnico`, {
      ...middle,
      size: 6,
      fill: t.muted,
    }),
  ].join('');
}

/**
 * The image is 72 wide and starts at 1094, which centres it in the 76 units that the dashed
 * placeholder takes from 1092. Either one fills the same place, so nothing around it depends on
 * the stamp.
 */
function renderStamp(t: PlanTheme, dataUrl: string | undefined): string {
  if (isImageDataUrl(dataUrl)) return renderImage(dataUrl, 1094, 707, 72, 72, 'inside');
  const word = { anchor: 'middle', size: 5.6, fill: t.muted } as const;
  return [
    renderBox(1092, 707, 76, 72, {
      fill: '#ffffff',
      stroke: t.accent,
      strokeWidth: 0.8,
      dashes: '4,3',
      radius: 9,
    }),
    renderLine(1114, 719, 1146, 719, { stroke: t.accent, strokeWidth: 0.8 }),
    renderText(1130, 741, 'CARIMBO', { ...word, size: 6.4, bold: true, letterSpacing: 0.4 }),
    renderText(1130, 753, 'do responsável', word),
    renderText(1130, 761, 'técnico', word),
  ].join('');
}

/** More dots than this would only make the outline on the small picture thicker. */
const mostDots = 200;

/**
 * Fills the window behind the picture and outlines the N, so that the white letter stays readable
 * on a bright image.
 */
const locationGround = '#16324f';

/** The satellite picture with the perimeter where it lies on the ground, in the side panel. */
export function renderLocationInset(
  imageDataUrl: string,
  extent: LonLatBox,
  { polygon, t, coordSystem }: PlanSheetContext,
  top: number,
  bottom: number,
): string {
  // The frame follows the page layout, but the picture's window, the fitted area and the north
  // mark use fixed horizontal positions. If the side panel moves, those numbers have to move with
  // it.
  const { sidePanelX: left, sidePanelWidth: width } = page;
  const height = bottom - top;
  // Runs from 866 to 1172 inside a window from 863 to 1175, which leaves 3 units on either side;
  // the height leaves the same above and below.
  const area = { x: 866, y: top + 19, width: 306, height: height - 23 };
  const { picture, points } = fitGroundPicture(extent, polygon, coordSystem, area);
  const dotScale = computeMarkerScale(points, 4);
  const arrowhead = [
    { x: 0, y: -4.5 },
    { x: -2, y: 2.5 },
    { x: 0, y: 1 },
    { x: 2, y: 2.5 },
  ];
  const pictureArea = `x="863" y="${top + 16}" width="312" height="${height - 17}" rx="3"`;
  // Inside the clip the order is ground, picture, tinted area, outline, dots and credit, each
  // painted over the one before. Up to 200 points get dots; from 201 on the outline stands alone.
  // The north mark comes after the clipped group and is not cut by it.
  return [
    renderBox(left, top, width, height, { fill: '#ffffff', stroke: t.primary, strokeWidth: 0.8, radius: 5 }),
    renderBox(left, top, width, 15, { fill: t.primary, radius: 5 }),
    renderBox(left, top + 8, width, 7, { fill: t.primary }),
    renderText(left + width / 2, top + 10.5, 'QUADRO DE LOCALIZAÇÃO', {
      size: 7.5,
      bold: true,
      letterSpacing: 0.8,
      anchor: 'middle',
      fill: '#ffffff',
    }),
    `<clipPath id="premLocClip"><rect ${pictureArea}/></clipPath>`,
    '<g clip-path="url(#premLocClip)">',
    `<rect ${pictureArea} fill="${locationGround}"/>`,
    renderImage(imageDataUrl, picture.x, picture.y, picture.width, picture.height, 'stretch'),
    renderPath(points, { fill: t.accent, fillOpacity: 0.18 }),
    renderPath(points, { stroke: '#ffe08a', strokeWidth: 1.4, roundJoins: true }),
    ...(points.length > mostDots ? [] : points).map(({ x, y }) =>
      renderCircle(x, y, 1.5 * dotScale, { fill: t.accent, stroke: '#ffffff', strokeWidth: 0.5 }),
    ),
    renderPictureCredit(left + width - 2, bottom - 1),
    '</g>',
    `<g transform="translate(1163 ${top + 34})">`,
    renderCircle(0, 0, 6.5, { fill: '#ffffff', stroke: t.primary, strokeWidth: 0.5, opacity: 0.88 }),
    renderPath(arrowhead, { fill: t.primary }),
    renderOutlinedText(
      0,
      -8.2,
      'N',
      { size: 7, bold: true, anchor: 'middle', fill: '#ffffff' },
      { color: locationGround, width: 1.2 },
    ),
    '</g>',
  ].join('');
}

/**
 * The last of 30 rows has its baseline at 104 + 22 * 29 = 742, well above the footer at 820. The
 * sheet count uses the same number, so the two agree after a change.
 */
const appendixRowsPerPage = 30;
/**
 * The type must stay monospaced: the columns are lined up with blanks, and the width of one digit
 * is taken for every letter.
 */
const appendixNumbers = { left: 104, size: 9, mono: true } as const;
/**
 * The number columns have 90 letters in all and start at 104, so a letter may be at most 504 / 90
 * = 5.6 units wide before they run into the neighbours' names.
 */
const appendixNeighbourLeft = 608;

/**
 * A column is a number of letters and not a width on the page, because a whole row is printed as
 * one text. Texts are padded on the left, which aligns them to the right; a text longer than its
 * column is not cut and pushes the rest of the row along.
 */
interface AppendixColumn {
  title: string;
  /** Its width, a gap of two included. */
  letters: number;
  textOf: (side: MemorialSegment, place: LatLon) => string;
}

function listAppendixColumns({ centroid }: MemorialModel, coordinateSystem: string): AppendixColumn[] {
  const [latitude, longitude] = nameDegreeColumns(coordinateSystem);
  // The centroid decides for the whole table. If its easting is not a plausible one, all latitudes
  // and longitudes show the missing mark, since degrees computed from such coordinates would mean
  // nothing.
  const isPlaced = isEasting(centroid.e);
  const formatDegrees = (degrees: number) => (isPlaced ? formatDecimal(degrees, 6) : missingMark);
  return [
    { title: 'E (m)', letters: 13, textOf: ({ from }) => formatCoordinate(from.e) },
    { title: 'N (m)', letters: 15, textOf: ({ from }) => formatCoordinate(from.n) },
    { title: latitude, letters: 12, textOf: (_, { lat }) => formatDegrees(lat) },
    { title: longitude, letters: 12, textOf: (_, { lon }) => formatDegrees(lon) },
    { title: 'Alt (m)', letters: 10, textOf: ({ from }) => formatHeight(from, 2) },
    { title: 'Azimute', letters: 17, textOf: ({ azimuthDMS }) => azimuthDMS },
    { title: 'Dist. (m)', letters: 11, textOf: ({ distance }) => formatDecimal(distance, 2) },
  ];
}

/** "01/03": a plan's sheet and all sheets, where an appendix lists its vertices. */
export function numberPlanSheet(number: number, vertexCount: number): string {
  // The plan itself is the one added: 60 vertices make three sheets and 61 make four, so the first
  // appendix page is "02/03" or "02/04". Without vertices the plan is "01/01".
  const count = 1 + Math.ceil(vertexCount / appendixRowsPerPage);
  return [number, count].map((part) => String(part).padStart(2, '0')).join('/');
}

/** Every vertex with plane and geographic coordinates, one SVG for every 30 vertices. */
export function renderCoordinateAppendix(
  polygon: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  companyInfo: CompanyInfo | undefined,
  themeKey: PlanThemeKey,
  options: { numeroDocumento?: string } = {},
): string[] {
  const t = resolvePlanTheme(themeKey, companyInfo?.primaryColor, companyInfo?.secondaryColor);
  // Read once here, as every row converts its vertex with the same system.
  const system = readCoordinateSystem(coordinateSystem);
  const company = companyInfo?.nomeEmpresa.trim() || unnamedCompany;
  const title = `${company} — APÊNDICE: QUADRO DE COORDENADAS`;
  const subject = `${info.nomeImovel.trim() || 'Imóvel'} · Doc. ${resolveDocumentNumber(info, options.numeroDocumento)}`;
  const titleStyle = { size: 13, bold: true, fill: '#ffffff' };
  // The title is held to 700 units, and the subject opposite gets what is left: at least 1164 - 26
  // - 700 - 30 = 408.
  const titleWidth = Math.min(measureText(title, titleStyle), 700);
  const dash = formatTextOrDash;
  const technician = `RT: ${dash(info.tecnico)} · ${formatCreaNumber(dash(info.crea))} · ART ${dash(info.art)}`;

  const labels = listVertexLabels(polygon);
  const columns = listAppendixColumns(polygon, coordinateSystem);
  // Ties the headings and the rows together: both turn letters into page units with this width.
  const letterWidth = measureText('0', appendixNumbers);
  const white = { size: 9, bold: true, fill: '#ffffff' };
  let right = appendixNumbers.left;
  // Each heading ends at the right edge of its column, found by adding up the widths in order; the
  // first ends 13 letters after 104. The result does not depend on the page, so all pages share
  // it.
  const titles = columns.map((column) => {
    const width = column.letters * letterWidth;
    right += width;
    return renderTextWithin(right, 83, column.title, width - 6, { ...white, anchor: 'end' });
  });
  // No vertices give no pages, and the caller gets an empty list.
  const pageCount = Math.ceil(labels.length / appendixRowsPerPage);

  return Array.from({ length: pageCount }, (_, pageIndex) => {
    const first = pageIndex * appendixRowsPerPage;
    const table = labels.slice(first, first + appendixRowsPerPage).map((label, k) => {
      const baseline = 104 + 22 * k;
      // Needs a segment for every vertex, in the same order: the row takes its coordinates,
      // azimuth, distance and neighbour from the segment that starts there.
      const side = polygon.segments[first + k]!;
      // All numbers of a row are one text: thousands of separate texts would need more memory than a cheap phone has.
      const place = surveyToLatLon(side.from, system);
      const row = columns.map(({ letters, textOf }) => textOf(side, place).padStart(letters)).join('');
      // Blanks at the beginning of a text are not printed, so the text itself is moved to the right.
      const numbers = row.trimStart();
      // If the first text fills 10 of its 13 letters, three blanks are dropped and the row starts
      // three letters further right, so the columns stay under their headings.
      const indent = (row.length - numbers.length) * letterWidth;
      // The second, fourth and further even rows get a stripe, painted first so that it lies
      // behind the texts.
      return [
        k % 2 ? renderBox(20, baseline - 14, 1150, 20, { fill: t.soft }) : '',
        renderTextWithin(24, baseline, label, 78, { size: 9, bold: true, fill: t.primary }),
        renderText(appendixNumbers.left + indent, baseline, numbers, { ...appendixNumbers, fill: t.ink }),
        renderTextWithin(appendixNeighbourLeft, baseline, formatTextOrDash(side.confrontante), 557, {
          size: 8,
          fill: t.ink,
        }),
      ].join('');
    });
    const footer = { size: 8, fill: t.muted };
    // Every page is a complete sheet with its own frame, headings and footer. Its number is the
    // index plus 2, so 45 vertices give "02/03" and "03/03".
    return renderSheetSvg(planPageWidth, planPageHeight, [
      renderBox(0, 0, planPageWidth, planPageHeight, { fill: '#ffffff' }),
      renderBox(5, 5, 1180, 832, { stroke: t.primary, strokeWidth: 1.4 }),
      renderBox(page.margin, page.margin, page.innerWidth, 40, { fill: t.primary }),
      renderTextWithin(26, 39, title, titleWidth, titleStyle),
      renderTextBlock(1164, 34, subject, 1164 - 26 - titleWidth - 30, 3, {
        size: 9,
        anchor: 'end',
        fill: headerNoteColor,
      }),
      renderBox(page.margin, 68, page.innerWidth, 22, { fill: t.primary }),
      renderText(24, 83, 'Vért.', white),
      ...titles,
      renderText(appendixNeighbourLeft, 83, 'Confrontante', white),
      ...table,
      renderTextWithin(26, 820, technician, 820, footer),
      renderText(
        1164,
        820,
        `Folha ${numberPlanSheet(pageIndex + 2, labels.length)} · Apêndice · documento técnico, sujeito à conferência`,
        { ...footer, anchor: 'end' },
      ),
    ]);
  });
}
