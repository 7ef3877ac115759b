/*
 * Builds the coloured band that opens the report: a row with the company's mark, its names and the
 * document tags, followed by the title, an accent rule and the subtitle. Negative outer margins
 * stretch the band to the edges of the paper, and inner padding of the same size brings its text
 * back in line with the page body. Texts that are missing or empty add no line, so they leave no
 * gap.
 */
import type { Column, Content, ContentText } from 'pdfmake/interfaces';
import { box, buildMonogramTile, rule } from '../../print/blocks';
import { wrapLongWords } from '../../print/measureText';
import { isImageDataUrl } from '../../print/reportFacts';
import { defaultMargin, type PanelKitPalette, panelKitTypeScale as type } from './gnssReportLook';

/**
 * The two softer text colours are fixed and don't follow the theme, although the band behind them
 * does.
 */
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
  // With the defaults the outer margin is [-42, -32, -42, 14]. `margin` has to equal the page's
  // side margin, or the band stops short of the paper's edge or runs past it.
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
  // Anything but an image data URL falls back to the monogram. `fit` scales a logo into 46 by 46
  // points without distorting it, and the column's 52 points leave a gap beside it.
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
  // Without tags there is no third column, and the names take the whole remaining width.
  return [
    mark,
    { width: '*', margin: [12, 3, 0, 0], stack: names },
    ...(tags.length > 0 ? [{ width: 130, alignment: 'right', stack: tags } as const] : []),
  ];
}
