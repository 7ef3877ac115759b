/*
 * Builds the pdfmake pieces that frame the report: footer, running header, page background, orphan
 * control, cover band and signing block. The footer, header and background builders take their
 * settings once and return a function that gives the content of a page when it is called later.
 * The cover band and the signing block are plain content for the flow of the document. Colours
 * come in with a palette, while margins and widths fall back to shared defaults.
 */
import type { Column, Content, ContentText } from 'pdfmake/interfaces';
import { box, buildMonogramTile, gridLines, rule } from '../../print/blocks';
import { wrapLongWords } from '../../print/measureText';
import {
  buildBackground,
  buildPageFooter,
  buildRunningHeader,
  createOrphanControl,
} from '../../print/pageFurniture';
import { getPageHeight, type PageOrientation, pageSizes } from '../../print/paper';
import {
  describeTechnician,
  isImageDataUrl,
  listCredentials,
  type SignatureImages,
} from '../../print/reportFacts';
import { buildSignatureColumns } from '../../print/signatureColumns';
import {
  defaultMargin,
  defaultWidth,
  type PanelKitPalette,
  panelPageMargins,
  panelKitTypeScale as type,
} from './gnssReportBlocks';

/** What stands on every page of the GNSS report, the band that it begins with, and the place to sign it. */

interface PanelFooterFacts {
  company: string;
  docLabel: string;
  dateLabel: string;
  note?: string;
}

/**
 * Margin and width have separate defaults: passing another margin leaves the width as it was, so a
 * caller who changes one normally passes both.
 */
export function pageFooter(
  { accent, muted }: PanelKitPalette,
  { company, docLabel, dateLabel, note }: PanelFooterFacts,
  { margin = defaultMargin, width = defaultWidth } = {},
): (page: number, pageCount: number) => Content {
  const look = {
    marginX: margin,
    width,
    rule: { thickness: 0.8, color: accent },
    gap: 4,
    color: muted,
    left: company,
    middle: `${docLabel} · ${dateLabel}`,
    middleFont: { size: 7.5 },
  };
  const buildNote = (text: string): Content => ({
    text,
    fontSize: 6.8,
    italics: true,
    color: muted,
    alignment: 'center',
    margin: [0, 2, 0, 0],
  });
  return (page, pageCount) =>
    buildPageFooter({ ...look, below: note ? buildNote(note) : undefined }, page, pageCount);
}

/** None on the first page, which has its cover band. */
export function pageHeader(
  { primary, muted, soft }: PanelKitPalette,
  { company, docLabel }: { company: string; docLabel: string },
  { margin = defaultMargin, width = defaultWidth } = {},
): (page: number) => Content | undefined {
  // Builds a new node per call, so that pages don't share one object, which pdfmake writes layout
  // data into.
  const buildHeader = (): Content => ({
    stack: [
      buildRunningHeader(
        { marginX: margin, top: 16, width },
        { text: company, size: type.small, color: primary },
        { text: docLabel, size: 7.5, color: muted, letterSpacing: 0.6 },
      ),
      rule(width, 0.6, soft, [margin, 5, margin, 0]),
    ],
  });
  return (page) => (page === 1 ? undefined : buildHeader());
}

/** The letterhead, or a bar down the left edge. */
export function buildPageBackground(
  { primary }: PanelKitPalette,
  orientation: PageOrientation = 'portrait',
  letterhead?: string,
): () => Content {
  // The bar is as high as the page in the chosen orientation, so the orientation passed here has
  // to be the document's own.
  const bar = { w: 5, h: getPageHeight(orientation), color: primary };
  return () => buildBackground(letterhead, [bar], pageSizes[orientation]);
}

/** Points that a heading needs below its start, or it moves to the next page. */
const headingReserve = 110;

export function createPageOrphanControl({ orientation = 'portrait' as PageOrientation } = {}) {
  // A page 842 points high leaves 842 - 46 - 54 = 742 usable points, and (742 - 110) / 742 gives a
  // ratio of about 0.85. The figures hold only for pages laid out with `panelPageMargins`.
  const usable = getPageHeight(orientation) - panelPageMargins.top - panelPageMargins.bottom;
  return createOrphanControl({ orphanRatio: (usable - headingReserve) / usable });
}

const metaColor = '#c9d8e2';
const subtitleColor = '#dbe7ef';
const monogram = { side: 44, fontSize: 17, above: 11 };

interface CoverBandFacts {
  company: string;
  companyMeta?: string;
  logoDataUrl?: string;
  title: string;
  subtitle?: string;
  tagRight?: string;
  tagRightAccent?: string;
}

/** A line of the cover; nothing where it has no text. */
const buildLine = (text: string | undefined, look: Omit<ContentText, 'text'>): Content[] =>
  text ? [{ text: wrapLongWords(text), ...look }] : [];

/** A band from edge to edge of a page whose side margins are `margin`, `rise` points into its top margin. */
export function coverBand(
  palette: PanelKitPalette,
  facts: CoverBandFacts,
  { margin = defaultMargin, rise = 32 } = {},
): Content {
  const { primary, onPrimary, accent } = palette;
  // An empty title or a missing subtitle adds nothing to the stack, while the accent rule stays in
  // either case.
  const stack: Content[] = [
    { columns: listIdentityColumns(palette, facts) },
    ...buildLine(facts.title, {
      color: onPrimary,
      bold: true,
      fontSize: type.display,
      characterSpacing: 0.3,
      margin: [0, 16, 0, 0],
    }),
    rule(160, 2.6, accent, [0, 7, 0, 0]),
    ...buildLine(facts.subtitle, { color: subtitleColor, fontSize: type.h3, margin: [0, 9, 0, 0] }),
  ];
  // Negative margins undo the page's own: with 42 and 32 the band starts 42 points further left
  // and 32 higher, and ends 42 further right. The inner inset of 42 then brings the text back in
  // line with the body, so `margin` must equal the page's side margin.
  return {
    margin: [-margin, -rise, -margin, 14],
    ...box({ stack }, [margin, 24, margin, 22], { fillColor: primary }),
  };
}

/** Logo or initials, the company, and on the right what kind of document it is. */
function listIdentityColumns(
  { primary, surface, onPrimary, accent }: PanelKitPalette,
  { company, companyMeta, logoDataUrl, tagRight, tagRightAccent }: CoverBandFacts,
): Column[] {
  // Where `isImageDataUrl` refuses the logo, a 44 point monogram tile made from the company name
  // stands in a column of 48.
  const mark: Column = isImageDataUrl(logoDataUrl)
    ? { width: 52, image: logoDataUrl, fit: [46, 46] }
    : { width: 48, ...buildMonogramTile(company, { ...monogram, color: primary, fillColor: surface }) };
  const names = [
    ...buildLine(company, { color: onPrimary, bold: true, fontSize: 13, characterSpacing: 0.2 }),
    ...buildLine(companyMeta, { color: metaColor, fontSize: type.small, margin: [0, 2, 0, 0] }),
  ];
  const tags = [
    ...buildLine(tagRight, { color: metaColor, fontSize: 6.8, characterSpacing: 1.6 }),
    ...buildLine(tagRightAccent, { color: accent, bold: true, fontSize: 10, margin: [0, 3, 0, 0] }),
  ];
  // Without tags the right column is left out, so the names, with width `*`, take its 130 points
  // too.
  return [
    mark,
    { width: '*', margin: [12, 3, 0, 0], stack: names },
    ...(tags.length > 0 ? [{ width: 130, alignment: 'right', stack: tags } as const] : []),
  ];
}

interface StatementSignatureFacts extends SignatureImages {
  title: string;
  metaRight?: string;
  statement: string;
  rtName: string;
  rtTitle?: string;
  crea: string;
  art: string;
  company: string;
}

/**
 * Used for the box's side padding and for the length of the rule inside it, so both change
 * together. With a width of 500 the rule is 500 - 36 - 2 = 462 points long.
 */
const sideInset = 18;
const frameLines = 2;

/** The end of the report: what the technician states, and the place to sign it. */
export function statementSignatureBlock(
  palette: PanelKitPalette,
  facts: StatementSignatureFacts,
  { width = defaultWidth } = {},
): Content {
  const { accent, ink, soft, surface } = palette;
  const statement: Content = {
    text: facts.statement,
    color: ink,
    fontSize: type.body,
    lineHeight: 1.3,
    margin: [0, 9, 0, 16],
  };
  // Unbreakable, so the statement and the place to sign it move to the next page together.
  return {
    unbreakable: true,
    margin: [0, 18, 0, 0],
    ...box(
      {
        stack: [
          { columns: listHeadings(facts, palette) },
          rule(width - 2 * sideInset - frameLines, 0.8, soft, [0, 7, 0, 0]),
          statement,
          buildTechnicianColumns(facts, palette),
        ],
      },
      [sideInset, 16, sideInset, 18],
      { ...gridLines(1.2, accent), fillColor: surface },
    ),
  };
}

function listHeadings(
  { title, metaRight }: StatementSignatureFacts,
  { primary, muted }: PanelKitPalette,
): Column[] {
  const headings: Column[] = [
    { width: '*', text: title, color: primary, bold: true, fontSize: type.h3, characterSpacing: 0.4 },
  ];
  if (metaRight) {
    headings.push({
      width: 'auto',
      text: metaRight,
      color: muted,
      fontSize: type.small,
      alignment: 'right',
      noWrap: true,
      margin: [0, 2, 0, 0],
    });
  }
  return headings;
}

/**
 * Spread order matters: company and signature images come from `facts`, then what
 * `describeTechnician` returns and the joined credentials override fields of the same name.
 */
function buildTechnicianColumns(facts: StatementSignatureFacts, { ink, muted }: PanelKitPalette): Content {
  return buildSignatureColumns(
    {
      ...facts,
      ...describeTechnician(facts.rtName, facts.rtTitle),
      credentials: listCredentials(facts.crea, facts.art, ' ').join('     ·     '),
    },
    {
      ink,
      muted,
      signatureFit: [210, 46],
      signingRoom: 38,
      line: { length: 232 },
      nameSize: 10.5,
      gap: 20,
      stamp: { fit: [132, 92], frameHeight: 86 },
    },
  );
}
