/*
 * Builds the closing block of the report as one framed box: a heading line, a rule, the statement,
 * and the columns where the technician signs. The heading and signature columns come from two
 * helpers that read the same facts and palette, and the box is unbreakable, so a statement is not
 * parted from its signature by a page break.
 */
import type { Column, Content } from 'pdfmake/interfaces';
import { box, gridLines, rule } from '../../print/blocks';
import type { SignatureImages } from '../../print/reportFacts';
import { describeTechnician, listCredentials } from '../../print/reportFacts';
import { buildSignatureColumns } from '../../print/signatureColumns';
import { defaultWidth, type PanelKitPalette, panelKitTypeScale as type } from './gnssReportLook';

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
 * Both the box's padding and the rule's length depend on it: at a width of 500 the rule gets 500 -
 * 2 * 18 - 2 = 462 points.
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
  // `auto` and `noWrap` keep this text on one line, and the title's `*` column takes the rest.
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
 * Later spreads win: technician details and the joined credentials replace fields of the same name
 * in `facts`.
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
