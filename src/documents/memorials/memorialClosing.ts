/*
 * Builds the memorial's closing section as one block: the numbered heading, then a framed box with
 * declaration, place and date, and the signature columns. A signer without a given name is passed
 * on as a copy with the placeholder for a name, so the caller's facts stay unchanged.
 */
import type { Content } from 'pdfmake/interfaces';
import { signingPlaceAndDate } from '../../core/formatText';
import { memorialPlaceholders } from '../../core/memorialPlaceholders';
import type { PropertyInfo } from '../../core/records';
import { box, gridLines } from '../../print/blocks';
import { codeRuns } from '../../print/measureText';
import type { PlanTheme } from '../../print/planThemes';
import { technicalSupportNotice } from '../../print/reportFacts';
import { buildSignatureColumns, type SignatureFacts } from '../../print/signatureColumns';
import { buildSectionHeading } from './memorialSections';

/** The last section: the declaration, place and date, signature and stamp. */
export function buildClosing(
  info: PropertyInfo,
  declaration: string,
  signer: SignatureFacts,
  theme: PlanTheme,
): Content {
  const { accent, ink, muted } = theme;
  // The place to fill a name in is printed like a name.
  const named = signer.isInformed
    ? signer
    : { ...signer, name: memorialPlaceholders.technician, isInformed: true };
  // In printed order. The support notice is joined to the declaration before codeRuns splits the
  // text, so both run on as one paragraph.
  const content: Content[] = [
    { text: codeRuns(`${declaration} ${technicalSupportNotice}`), style: 'decl', margin: [0, 0, 0, 14] },
    {
      text: signingPlaceAndDate(info),
      alignment: 'right',
      color: muted,
      fontSize: 9.5,
      margin: [0, 0, 4, 12],
    },
    buildSignatureColumns(named, {
      ink,
      muted,
      signatureFit: [200, 50],
      signingRoom: 26,
      line: { length: 220 },
      nameSize: 11,
      gap: 10,
      stamp: { fit: [130, 96], frameHeight: 92 },
    }),
  ];
  // Heading, declaration and signature move to the next page together, so a signature never stands
  // apart from what it signs.
  return {
    unbreakable: true,
    stack: [
      buildSectionHeading('Encerramento e Responsabilidade Técnica', theme),
      {
        margin: [0, 6, 0, 0],
        ...box({ stack: content }, [10, 12, 10, 14], { ...gridLines(1, accent), fillColor: '#ffffff' }),
      },
    ],
  };
}
