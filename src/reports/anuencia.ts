/*
 * Builds the pdfmake definition of an upright A4 form: cover, facts of the property, purpose, one
 * card per neighbour and the technician's signature. The sides are grouped by neighbour, and
 * watercourse groups get a plain list instead of cards. Before a card is drawn, its texts are
 * measured to estimate its lines, which decides whether it is kept whole or may run over pages
 * under a repeated head. The stack around the first card relies on the same estimate, so the two
 * must agree. Colours are picked once from the theme and passed to the builders.
 */
import type { Content, Margins, TableCell, TDocumentDefinitions } from 'pdfmake/interfaces';
import type { DocumentContext, DocumentSegment, DocumentVertex } from '../core/documentContext';
import {
  formatAreaBothUnits,
  formatDistance,
  formatPlace,
  formatSegmentLine,
  formatTextOrDash,
  isNonBlank,
  notInformedText,
  replaceZoneWithFuso,
} from '../core/format';
import { describeVertexSources, maySpeakOfSurvey } from '../core/vertexSources';
import {
  barred,
  box,
  buildMonogramTile,
  codeRuns,
  labelledValues,
  pairRows,
  room,
  rule,
  ruled,
  tableLook,
  wrapLongWords,
  wrapRuns,
} from '../print/blocks';
import { isImageDataUrl, technicalSupportNotice } from '../print/companyIdentity';
import {
  a4PortraitSize,
  buildBackground,
  buildPageFooter,
  buildRunningHeader,
  computeContentWidth,
  createOrphanControl,
  leaveLetterheadRoom,
} from '../print/pageUtils';
import { type PlanThemeKey, resolvePlanTheme } from '../print/planThemes';
import {
  type DocumentRenderOptions,
  formatDateTime,
  nameCompany,
  pickReportImages,
} from '../print/reportFacts';
import { measureText } from '../print/sheetText';
import { buildSignatureColumns, describeSigner, type SignatureFacts } from '../print/signatureColumns';
import { tintWithWhite } from '../print/tintWithWhite';
import { type ConfrontanteGroup, groupConfrontantes, isWatercourse } from './confrontanteGroups';

/** A4, upright, in points. */
export const anuenciaPage = { ...a4PortraitSize, margin: 44, contentWidth: computeContentWidth(44) } as const;

/**
 * About 507 points remain between the two side margins of 44. The rules, the header, the footer
 * and the line estimate for the cards depend on this width.
 */
const { margin: marginX, contentWidth } = anuenciaPage;

type AnuenciaColors = ReturnType<typeof pickColors>;

/**
 * The four tints are mixed from primary, so a company's own colour also reaches the thin rules,
 * the frames, the striped rows and the small text on dark bands.
 */
function pickColors({ empresa }: DocumentContext, themeKey: PlanThemeKey) {
  const { primary, accent, ink, muted } = resolvePlanTheme(
    themeKey,
    empresa.primaryColor,
    empresa.secondaryColor,
  );
  return {
    primary,
    accent,
    ink,
    muted,
    hairline: tintWithWhite(primary, 0.72),
    frame: tintWithWhite(primary, 0.5),
    zebra: tintWithWhite(primary, 0.95),
    light: tintWithWhite(primary, 0.85),
  };
}

/** A form on which each neighbour signs for the boundary shared with the property. */
export function buildAnuenciaDocDefinition(
  context: DocumentContext,
  themeKey: PlanThemeKey,
  options: DocumentRenderOptions = {},
): TDocumentDefinitions {
  const { imovel, empresa } = context;
  const colors = pickColors(context, themeKey);
  const { primary, accent, ink, muted, light } = colors;
  const company = nameCompany(empresa);
  const images = pickReportImages(empresa, options);
  return {
    pageSize: 'A4',
    pageMargins: leaveLetterheadRoom([marginX, 72, marginX, 64], images.letterhead),
    language: 'pt-BR',
    info: { title: `Anuência de Confrontantes — ${formatTextOrDash(imovel.nomeImovel)}`, author: company },
    defaultStyle: { font: 'Arial', fontSize: 9.5, color: ink, lineHeight: 1.15 },
    styles: {
      eyebrow: { fontSize: 8, bold: true, color: accent, characterSpacing: 1.4 },
      heroTitle: { fontSize: 21, bold: true, color: primary },
      heroSub: { fontSize: 10.5, color: muted },
      h2: { fontSize: 12, bold: true, color: primary, characterSpacing: 0.2 },
      kvL: { fontSize: 7.4, bold: true, color: muted, characterSpacing: 0.3, noWrap: true },
      kvV: { fontSize: 9.5, color: ink },
      cardTag: { fontSize: 9, bold: true, color: '#ffffff', characterSpacing: 1 },
      cardMeta: { fontSize: 8, color: light },
      fieldCap: { fontSize: 7.4, color: muted },
      note: { fontSize: 9, color: ink, lineHeight: 1.3 },
    },
    pageBreakBefore: createOrphanControl(),
    // The bands are listed from back to front: the 6-point accent block lies over the left end of
    // the primary band. The last strip ends at 52 + 2.5 = 54.5 points, above the content's basic
    // top margin of 72. With an image as letterhead the running header is left out, so its texts
    // do not print over the artwork.
    background: () =>
      buildBackground(images.letterhead, [
        { h: 52, color: primary },
        { w: 6, h: 52, color: accent },
        { y: 52, h: 2.5, color: accent },
      ]),
    header: isImageDataUrl(images.letterhead) ? undefined : () => buildHeader(company, colors),
    // Drawn on letterhead pages too, unlike the header. The time in its lowest line comes from the
    // context and not from the clock, so it is the same on each page.
    footer: (page, pageCount) =>
      buildPageFooter(
        {
          marginX,
          width: contentWidth,
          rule: { thickness: 0.6, color: colors.hairline },
          gap: 4,
          color: muted,
          left: company,
          middle: 'Termo de Anuência de Confrontantes · sujeito à conferência',
          below: {
            text: `Documento gerado em ${formatDateTime(context.generatedAt)}`,
            fontSize: 6.8,
            color: tintWithWhite(muted, 0.15),
            alignment: 'center',
            margin: [0, 2, 0, 0],
          },
        },
        page,
        pageCount,
      ),
    content: [
      ...buildCover(context, company, images.logo, colors),
      buildHeading('1', 'Identificação do Imóvel', colors),
      buildIdentification(context, colors),
      buildHeading('2', 'Finalidade e Anuência', colors),
      buildPurpose(context.vertices, colors),
      ...buildCards(context.segments, colors),
      {
        unbreakable: true,
        stack: [
          buildHeading('4', 'Responsável Técnico', colors),
          buildClosing(describeSigner(imovel, company, images, options.signedAt), colors),
        ],
      },
    ],
  };
}

/**
 * The second line is pulled up by 2.5 points to sit close under the running header. It repeats
 * marginX because pdfmake places header content from the edge of the paper, not from the page
 * margin.
 */
function buildHeader(company: string, { primary, light }: AnuenciaColors): Content {
  return {
    stack: [
      buildRunningHeader(
        marginX,
        15,
        contentWidth,
        { text: company, size: 11, color: '#ffffff' },
        { text: 'TERMO DE ANUÊNCIA DE CONFRONTANTES', size: 8, color: light, letterSpacing: 0.6 },
      ),
      {
        text: 'Modelo para coleta e assinatura',
        color: tintWithWhite(primary, 0.7),
        fontSize: 6.8,
        alignment: 'right',
        margin: [marginX, -2.5, marginX, 0],
      },
    ],
  };
}

/**
 * The logo and the monogram tile that replaces it take the same 66-point column, so the titles
 * start at the same place either way.
 */
function buildCover(
  { imovel }: DocumentContext,
  company: string,
  logo: string | undefined,
  { primary, accent, hairline }: AnuenciaColors,
): Content[] {
  const barWidth = 58;
  // The thick bar runs from 0 to 58 and the thin line from 66 to the right edge of the content. At
  // y 1.5 the line meets the middle of the bar, which is 3 points high.
  const ruleStart = barWidth + 8;
  return [
    {
      margin: [0, 2, 0, 0],
      columns: [
        logo
          ? { width: 66, image: logo, fit: [58, 58] }
          : {
              width: 66,
              ...buildMonogramTile(company, {
                side: 54,
                fontSize: 21,
                above: 15,
                color: '#ffffff',
                fillColor: primary,
                outline: { width: 1.2, color: accent },
              }),
            },
        {
          width: '*',
          margin: [14, 0, 0, 0],
          stack: [
            {
              text: wrapLongWords(`MODELO PARA COLETA DE ANUÊNCIA  ·  ${company.toLocaleUpperCase('pt-BR')}`),
              style: 'eyebrow',
            },
            { text: 'Termo de Anuência de Confrontantes', style: 'heroTitle', margin: [0, 3, 0, 0] },
            {
              text: wrapLongWords(`${formatTextOrDash(imovel.nomeImovel)}  —  ${formatPlace(imovel)}`),
              style: 'heroSub',
              margin: [0, 3, 0, 0],
            },
          ],
        },
      ],
    },
    {
      margin: [0, 12, 0, 4],
      canvas: [
        { type: 'rect', x: 0, y: 0, w: barWidth, h: 3, color: accent, lineWidth: 0 },
        {
          type: 'line',
          x1: ruleStart,
          y1: 1.5,
          x2: contentWidth,
          y2: 1.5,
          lineWidth: 0.8,
          lineColor: hairline,
        },
      ],
    },
  ];
}

/**
 * Section numbers are given by hand: 1, 2 and 4 where the document is put together, 3 in the cards
 * section. Inserting a section means renumbering in both places.
 */
function buildHeading(number: string, title: string, { accent }: AnuenciaColors): Content {
  return {
    unbreakable: true,
    headlineLevel: 1,
    margin: [0, 16, 0, 8],
    stack: [
      {
        columnGap: 8,
        columns: [
          {
            width: 16,
            ...box(
              { text: number, color: '#ffffff', bold: true, fontSize: 9, alignment: 'center' },
              [0, 2.5, 0, 2.5],
              { fillColor: accent },
            ),
          },
          { width: '*', text: title, style: 'h2' },
        ],
      },
      rule(contentWidth, 0.9, accent, [0, 3, 0, 0]),
    ],
  };
}

function buildIdentification(context: DocumentContext, { frame, hairline, zebra }: AnuenciaColors): Content {
  const { imovel, coordSystem } = context;
  const items = labelledValues([
    ['Imóvel', formatTextOrDash(imovel.nomeImovel)],
    ['Matrícula', formatTextOrDash(imovel.matricula)],
    ['Proprietário', formatTextOrDash(imovel.proprietario)],
    ['CPF / CNPJ', formatTextOrDash(imovel.cpfCnpj)],
    ['Município / UF', formatPlace(imovel)],
    ['Comarca', formatTextOrDash(imovel.comarca)],
    ['Área', formatAreaBothUnits(context.area)],
    ['Perímetro', formatDistance(context.perimeter)],
    ['Sistema', isNonBlank(coordSystem.raw) ? replaceZoneWithFuso(coordSystem.raw) : notInformedText],
    ['Datum', formatTextOrDash(coordSystem.datum)],
  ]);
  const body = pairRows(items, 2);
  const isOuter = (line: number) => line === 0 || line === body.length;
  return {
    margin: [0, 2, 0, 0],
    table: { dontBreakRows: true, widths: ['auto', '*', 'auto', '*'], body },
    layout: tableLook([9, 4.6, 9, 4.6], {
      fillColor: (row) => (row % 2 === 1 ? zebra : '#ffffff'),
      hLineWidth: (line) => (isOuter(line) ? 0.9 : 0.4),
      hLineColor: (line) => (isOuter(line) ? frame : hairline),
    }),
  };
}

/**
 * When the vertices do not allow speaking of a survey, a bold sentence on the origin of the
 * coordinates ends the first paragraph. It starts with a space because it continues the same text;
 * otherwise an empty string goes in its place.
 */
function buildPurpose(
  vertices: readonly DocumentVertex[],
  { primary, accent, muted }: AnuenciaColors,
): Content {
  // A neighbour must know before signing that nobody measured the line.
  const origin = maySpeakOfSurvey(vertices)
    ? ''
    : ` As coordenadas dos vértices foram ${describeVertexSources(
        vertices,
        vertices.map(({ label }) => label),
      )}.`;
  return {
    unbreakable: true,
    margin: [0, 2, 0, 0],
    ...box(
      {
        stack: [
          {
            style: 'note',
            alignment: 'justify',
            text: [
              'Este documento é um ',
              { text: 'modelo para coleta da anuência', bold: true, color: primary },
              ' dos confrontantes do imóvel acima identificado. Cada confrontante, ao preencher e assinar o quadro correspondente, declara conhecer e concordar com a linha divisória que separa o seu imóvel do imóvel objeto deste documento, conforme representada na planta e no memorial descritivo que integram esta documentação.',
              { text: codeRuns(origin), bold: true },
            ],
          },
          {
            text: 'A anuência de cada confrontante refere-se exclusivamente ao(s) trecho(s) de divisa indicado(s) em seu quadro. Os campos em branco (nome, CPF/CNPJ, matrícula, assinatura e data) devem ser preenchidos no ato da assinatura.',
            color: muted,
            fontSize: 8.5,
            italics: true,
            lineHeight: 1.25,
            margin: [0, 6, 0, 0],
          },
        ],
      },
      [12, 9, 12, 9],
      { ...barred(5, accent), fillColor: tintWithWhite(accent, 0.9) },
    ),
  };
}

/** The third section; its title stays with the first card. */
function buildCards(sides: readonly DocumentSegment[], colors: AnuenciaColors): Content[] {
  const { muted } = colors;
  // The cards are numbered after the watercourses are taken out. With neighbour A, a river and
  // neighbour B, the cards are 01 and 02, with no gap for the river.
  const all = groupConfrontantes(sides);
  const groups = all.filter((group) => !isWatercourse(group));
  const waters = all.filter(isWatercourse);
  // The first card is taken out of the list because it shares a stack with the section's title.
  // When nobody has to sign, it is undefined and a note stands in its place.
  const [first, ...more] = groups.map((group, i) => buildAnuenciaCard(group, i + 1, colors));
  const note = (text: string): Content => ({ text, color: muted, fontSize: 9, italics: true });
  // The stack may be unbreakable only if the first card fits on a page, since a block that cannot
  // be split has no room anywhere when it is taller than that. The test passes 1, the number with
  // which the card tests itself. Without groups there is just a short note to keep with the title.
  return [
    {
      unbreakable: !groups[0] || fitsOnPage(groups[0], 1),
      stack: [
        buildHeading('3', 'Quadros de Anuência dos Confrontantes', colors),
        { text: countGroups(groups), color: muted, fontSize: 8.5, margin: [0, 0, 0, 10] },
        first ??
          note(
            waters.length > 0
              ? 'Todas as divisas são cursos d’água.'
              : 'Nenhum segmento de divisa disponível — os quadros de anuência serão gerados quando o perímetro tiver segmentos.',
          ),
      ],
    },
    ...more,
    ...(waters.length > 0 ? [buildWaters(waters, colors)] : []),
  ];
}

/** Boundaries that nobody signs for. */
function buildWaters(waters: readonly ConfrontanteGroup[], { ink, muted }: AnuenciaColors): Content {
  // Needs at least one watercourse, which the caller checks: with an empty list, first would be
  // undefined inside the stack.
  const heading: Content = {
    text: 'Divisas com cursos d’água, sem confrontante que assine por elas:',
    bold: true,
    color: muted,
    fontSize: 8.5,
  };
  const [first, ...others] = waters.map(
    ({ nome, segmentos, extensao }): Content => ({
      text: [
        ...wrapRuns(nome, { bold: true }),
        { text: `  ·  ${segmentos.length} trecho(s), ${formatDistance(extensao)}` },
      ],
      color: ink,
      fontSize: 9,
      margin: [0, 3, 0, 0],
    }),
  );
  // The heading stays with what follows it.
  return { margin: [0, 2, 0, 12], stack: [{ unbreakable: true, stack: [heading, first!] }, ...others] };
}

/**
 * Receives only the groups that sign, so watercourses are not counted. Of four groups with three
 * informed, the text gives 4, 3 and 1; the last part is left out when it would be 0.
 */
function countGroups(groups: readonly ConfrontanteGroup[]): string {
  if (groups.length === 0) return 'Não há divisas com confrontantes que assinem.';
  const informed = groups.filter(({ informado }) => informado).length;
  const uninformed = groups.length - informed;
  return (
    `${groups.length} quadro(s) de anuência  ·  ${informed} confrontante(s) informado(s)` +
    (uninformed > 0 ? `  ·  ${uninformed} trecho(s) sem confrontante informado` : '')
  );
}

/**
 * Whether a card fits on a page with a letterhead, the first one below its section's title. A longer one goes on,
 * under its repeated head, on the next.
 */
const fitsOnPage = (group: ConfrontanteGroup, number: number) =>
  countLines(group) <= (number === 1 ? 33 : 39);

/** The lines that the neighbour's name and the sides take. */
function countLines({ nome, segmentos }: ConfrontanteGroup): number {
  // The 28 stands for the 14-point margins on both sides of the card's body, which leaves about
  // 479 points. This width and the font sizes below mirror those with which the card is drawn, so
  // a change there belongs here too.
  const width = contentWidth - 28;
  const captionWidth = 100;
  const gap = 25;
  const nameWidth = captionWidth + measureText(nome, { size: 10.5, bold: true });
  // The caption shares the first line with the name and is counted in; the extra 1 is the line on
  // which the sides begin. A name 400 points wide gives 500 / 479, which rounds up to 2, and so 3
  // lines.
  let lines = Math.ceil(nameWidth / width) + 1;
  let filled = captionWidth;
  for (const side of segmentos) {
    const sideWidth = measureText(formatSegmentLine(side), { size: 8.5 });
    // A side that does not fit in the rest of a line moves on to the next. With sides of 180
    // points, the first brings filled to 100 + 180 + 25 = 305; since 305 + 180 exceeds 479, the
    // second opens a new line and leaves 205 filled.
    if (filled + sideWidth > width) {
      lines += Math.ceil(sideWidth / width);
      filled = 0;
    }
    // After a side longer than a line, filled exceeds the width, so the next side is counted from
    // a fresh line.
    filled += sideWidth + gap;
  }
  return lines;
}

/** A long name is shortened in the head, which repeats on every page; the card has the whole name. */
const shortenName = (name: string) => (name.length > 300 ? `${name.slice(0, 299)}…` : name);

/** Characters; a side's line up to this length fits into a line of the card and is never broken. */
const longestWholeSide = 90;

/** The place for one neighbour's data and signature. */
export function buildAnuenciaCard(group: ConfrontanteGroup, number: number, colors: AnuenciaColors): Content {
  const { primary, ink, muted, frame } = colors;
  const { nome, informado, segmentos, extensao } = group;
  // Must stay the same test as the one in the cards section, so that the first card and the stack
  // around it are breakable or unbreakable together.
  const isWhole = fitsOnPage(group, number);
  // At least two digits: 3 becomes 03, while 120 stays 120.
  const tag = `CONFRONTANTE ${String(number).padStart(2, '0')}`;
  const head: TableCell = {
    fillColor: primary,
    margin: [14, 7, 14, 7],
    columns: [
      // The page that is signed names the neighbour too.
      { width: '*', text: isWhole ? tag : `${tag} — ${shortenName(nome)}`, style: 'cardTag' },
      {
        width: '*',
        text: `Extensão total: ${formatDistance(extensao)}  ·  ${segmentos.length} trecho(s)`,
        style: 'cardMeta',
        alignment: 'right',
      },
    ],
  };
  const caption = (text: string) => ({ text, bold: true, color: muted, fontSize: 8.5 });
  // A side of up to 90 characters is one run with noWrap, so lines break between sides and not
  // inside them; longer ones go through wrapRuns. The declaration and the fields form an
  // unbreakable stack, so on a card that runs over pages the signature stays with the statement
  // that it confirms.
  const body: TableCell = {
    fillColor: '#ffffff',
    margin: [14, 12, 14, 14],
    stack: [
      {
        text: [
          caption('Nome do confrontante:  '),
          ...wrapRuns(
            nome,
            informado
              ? { bold: true, color: ink, fontSize: 10.5 }
              : { italics: true, color: muted, fontSize: 9.5 },
          ),
        ],
      },
      {
        margin: [0, 5, 0, 0],
        lineHeight: 1.2,
        text: [
          caption('Trecho(s) de divisa:  '),
          ...segmentos
            .map(formatSegmentLine)
            .flatMap((side, i) => [
              { text: i > 0 ? '    ·    ' : '', color: ink, fontSize: 8.5 },
              ...(side.length <= longestWholeSide
                ? [{ text: side, color: ink, fontSize: 8.5, noWrap: true }]
                : wrapRuns(side, { color: ink, fontSize: 8.5 })),
            ]),
        ],
      },
      {
        unbreakable: true,
        stack: [
          {
            text: 'Declaro, na condição de confrontante do imóvel acima identificado, conhecer e concordar com a linha divisória correspondente ao(s) trecho(s) indicado(s).',
            color: muted,
            fontSize: 8,
            italics: true,
            lineHeight: 1.25,
            margin: [0, 8, 0, 0],
          },
          buildFieldRow(14, 27, [
            signingLine(226, 'CPF / CNPJ', colors),
            signingLine(226, 'Matrícula / imóvel do confrontante', colors),
          ]),
          buildFieldRow(16, 27, [
            signingLine(296, 'Assinatura do(a) confrontante', colors),
            dateField(156, 'Data da assinatura (dia / mês / ano)', colors),
          ]),
        ],
      },
    ],
  };
  // Head and body are two rows of one table because pdfmake repeats the rows counted by headerRows
  // on each page that the table reaches. A card too long for one page must therefore stay
  // breakable.
  return {
    unbreakable: isWhole,
    margin: [0, 0, 0, 12],
    table: { headerRows: 1, widths: ['*'], body: [[head], [body]] },
    layout: tableLook([0, 0, 0, 0], {
      ...ruled(1, frame),
      hLineWidth: (line) => (line === 1 ? 0.7 : 1),
    }),
  };
}

interface Field {
  width: number;
  stack: Content[];
}

/**
 * Widths and gap together must stay within the box around the row. In a card, 226 + 27 + 226 and
 * 296 + 27 + 156 both make 479, which just fills it, so widening one field means narrowing
 * another.
 */
function buildFieldRow(above: number, columnGap: number, columns: Field[]): Content {
  return { unbreakable: true, margin: [0, above, 0, 0], columnGap, columns };
}

/**
 * The blank 12-point line is the room to write in. The rule is 6 points shorter than its column,
 * so a field of 226 gets a line of 220 and does not run up to the column's edge.
 */
function signingLine(width: number, caption: string, { frame }: AnuenciaColors): Field {
  return {
    width,
    stack: [
      { text: ' ', fontSize: 12 },
      rule(width - 6, 0.7, frame),
      { text: caption, style: 'fieldCap', margin: [0, 3, 0, 0] },
    ],
  };
}

function dateField(width: number, caption: string, { muted }: AnuenciaColors): Field {
  // A pattern that is copied for each of its two places, because pdfmake writes layout data into
  // the nodes it receives.
  const slash = { text: '  /  ', color: tintWithWhite(muted, 0.3) };
  return {
    width,
    stack: [
      {
        fontSize: 10,
        color: muted,
        noWrap: true,
        margin: [0, 4, 0, 2],
        text: ['______', { ...slash }, '______', { ...slash }, '__________'],
      },
      { text: caption, style: 'fieldCap' },
    ],
  };
}

/**
 * Place, date and signature form an unbreakable stack. The caller also puts this box and its
 * heading into one, so the whole section moves to the next page when the rest of the current one
 * is too short.
 */
function buildClosing(signer: SignatureFacts, colors: AnuenciaColors): Content {
  const { accent, ink, muted } = colors;
  return {
    margin: [0, 4, 0, 0],
    ...box(
      {
        stack: [
          {
            text: `${technicalSupportNotice} Este termo destina-se à coleta da anuência dos confrontantes; as assinaturas dos confrontantes devem ser colhidas nos respectivos quadros acima.`,
            color: ink,
            fontSize: 9,
            lineHeight: 1.25,
            margin: [0, 0, 0, 10],
          },
          {
            unbreakable: true,
            stack: [
              { text: 'LOCAL E DATA', style: 'kvL', margin: [0, 0, 0, 4] as Margins },
              buildFieldRow(0, 22, [
                signingLine(210, 'Local', colors),
                dateField(150, 'Data (dia / mês / ano)', colors),
              ]),
              room(16),
              buildSignatureColumns(signer, {
                ink,
                muted,
                signatureFit: [210, 48],
                signingRoom: 26,
                line: { length: 260 },
                nameSize: 11,
                nameAbove: 5,
                credentialsAbove: 3,
                gap: 16,
                stamp: { width: 150, fit: [130, 92], frame: { width: 130, height: 88, radius: 6 } },
              }),
            ],
          },
        ],
      },
      [14, 12, 14, 14],
      { ...ruled(1, accent), fillColor: '#ffffff' },
    ),
  };
}
