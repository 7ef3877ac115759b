/*
 * Builds the coloured band that opens the report, with the company's identity above the title, an
 * accent rule and an optional subtitle. `coverBand` stacks these in a filled box and leaves the
 * top row to a helper that chooses between logo and monogram and adds the right column for the
 * tags. Optional texts that are absent or empty leave no node behind, so they take up no room.
 */
import type { Content, Margins } from 'pdfmake/interfaces';
import { box, buildMonogramTile, rule } from '../print/blocks';
import { isImageDataUrl } from '../print/companyIdentity';
import { wrapLongWords } from '../print/longWords';
import { defaultMargin, type PanelKitPalette, panelKitTypeScale as type } from './gnssReportLook';

const coverMetaColor = '#c9d8e2';

interface CoverBandFacts {
  company: string;
  companyMeta?: string;
  logoDataUrl?: string;
  title: string;
  subtitle?: string;
  tagRight?: string;
  tagRightAccent?: string;
}

/**
 * `above` is the top margin in points: 2 under the company name, 9 under the accent rule.
 */
function buildCoverText(value: string, fontSize: number, color: string, above: number): Content {
  return { text: wrapLongWords(value), fontSize, color, margin: [0, above, 0, 0] };
}

/** Logo or initials, the company, and on the right what kind of document it is. */
function buildCoverIdentity(palette: PanelKitPalette, facts: CoverBandFacts): Content {
  const { company, companyMeta, logoDataUrl, tagRight, tagRightAccent } = facts;
  const tags: Content[] = [
    ...(tagRight ? [{ text: tagRight, color: coverMetaColor, fontSize: 6.8, characterSpacing: 1.6 }] : []),
    ...(tagRightAccent
      ? [
          {
            text: tagRightAccent,
            color: palette.accent,
            bold: true,
            fontSize: 10,
            margin: [0, 3, 0, 0] as Margins,
          },
        ]
      : []),
  ];
  // Widths are fixed for the mark (52 or 48) and the tags (130); the company's `*` column takes
  // what is left, including those 130 points when there are no tags.
  return {
    columns: [
      isImageDataUrl(logoDataUrl)
        ? { width: 52, image: logoDataUrl, fit: [46, 46] }
        : {
            width: 48,
            ...buildMonogramTile(company, {
              side: 44,
              fontSize: 17,
              above: 11,
              color: palette.primary,
              fillColor: palette.surface,
            }),
          },
      {
        width: '*',
        margin: [12, 3, 0, 0],
        stack: [
          {
            text: wrapLongWords(company),
            color: palette.onPrimary,
            bold: true,
            fontSize: 13,
            characterSpacing: 0.2,
          },
          ...(companyMeta ? [buildCoverText(companyMeta, type.small, coverMetaColor, 2)] : []),
        ],
      },
      ...(tags.length > 0 ? [{ width: 130, alignment: 'right' as const, stack: tags }] : []),
    ],
  };
}

/** A band from edge to edge of a page whose side margins are `margin`, `rise` points into its top margin. */
export function coverBand(
  palette: PanelKitPalette,
  facts: CoverBandFacts,
  { margin = defaultMargin, rise = 32 } = {},
): Content {
  // With the defaults the margin is [-42, -32, -42, 14], which cancels the page's side margins and
  // lifts the band; the inset of 42 on either side puts the text back on the body's edge. This
  // works only if `margin` is the page's real side margin.
  return {
    margin: [-margin, -rise, -margin, 14],
    ...box(
      {
        stack: [
          buildCoverIdentity(palette, facts),
          {
            text: facts.title,
            color: palette.onPrimary,
            bold: true,
            fontSize: type.display,
            characterSpacing: 0.3,
            margin: [0, 16, 0, 0],
          },
          rule(160, 2.6, palette.accent, [0, 7, 0, 0]),
          ...(facts.subtitle ? [buildCoverText(facts.subtitle, type.h3, '#dbe7ef', 9)] : []),
        ],
      },
      [margin, 24, margin, 22],
      { fillColor: palette.primary },
    ),
  };
}
