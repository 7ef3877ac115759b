/*
 * Builds the memorial's closing section as one block for the PDF layout engine: a heading, then a
 * bordered box holding the declaration, the place and date, and a row with the signature on the
 * left and the stamp on the right. buildClosing assembles the box and leaves the two outer columns
 * of that row to buildSignature and buildStamp. Each of these tests its own picture and, if it is
 * not an image data URL, leaves a space or a drawn frame for signing or stamping on paper.
 */
import type { Content, Margins } from 'pdfmake/interfaces';
import { signingPlace } from '../core/formatText';
import type { PropertyInfo } from '../core/records';
import { box, codeRuns, room, rule, ruled } from '../print/blocks';
import { isImageDataUrl, technicalSupportNotice } from '../print/companyIdentity';
import { fitText } from '../print/measureText';
import type { PlanTheme } from '../print/planThemes';
import { describeSigning, writeRegistrations } from '../print/signatureColumns';
import { buildSectionHeading } from './memorialSections';

/** What the closing shows of whoever answers for the memorial. */
interface ClosingImages {
  signature?: string;
  stamp?: string;
  /**
   * Printed only under a signature picture that is itself drawn; without one this value is
   * ignored.
   */
  signedAt?: string;
}

/** The last section: the declaration, place and date, signature and stamp. */
export function buildClosing(
  info: PropertyInfo,
  declaration: string,
  companyName: string,
  theme: PlanTheme,
  images: ClosingImages,
): Content {
  const content: Content[] = [
    { text: codeRuns(`${declaration} ${technicalSupportNotice}`), style: 'decl', margin: [0, 0, 0, 14] },
    {
      text: `${signingPlace(info)}, ${info.dataLaudo || '______'}`,
      alignment: 'right',
      color: theme.muted,
      fontSize: 9.5,
      margin: [0, 0, 4, 12],
    },
    {
      columns: [
        {
          width: signatureWidth,
          stack: buildSignature(info, companyName, theme, images),
          alignment: 'center',
        },
        { width: '*', text: '' },
        { width: 150, stack: buildStamp(images.stamp, theme) },
      ],
      columnGap: 10,
    },
  ];
  // Unbreakable, so that the heading, the declaration and the signature move to the next page
  // together instead of being split.
  return {
    unbreakable: true,
    stack: [
      buildSectionHeading('Encerramento e Responsabilidade Técnica', theme),
      {
        margin: [0, 6, 0, 0],
        ...box({ stack: content }, [10, 12, 10, 14], { ...ruled(1, theme.accent), fillColor: '#ffffff' }),
      },
    ],
  };
}

/** The signature's line is 220 points long and centred in this width, like everything around it. */
const signatureWidth = 290;

function buildSignature(
  info: PropertyInfo,
  companyName: string,
  theme: PlanTheme,
  { signature, signedAt }: ClosingImages,
): Content[] {
  // One test governs both the picture and the signing note further down, so the note cannot appear
  // under a line left blank for a pen.
  const signed = isImageDataUrl(signature);
  // Held in a variable because the same string is measured and then printed: noWrap relies on the
  // font size having been fitted to exactly this text.
  const registrations = writeRegistrations(info);
  return [
    signed ? { image: signature, fit: [200, 50], alignment: 'center' } : room(26),
    rule(220, 0.8, theme.ink),
    {
      text: info.tecnico || '[RESPONSÁVEL TÉCNICO]',
      bold: true,
      fontSize: 11,
      color: theme.ink,
      margin: [0, 5, 0, 0],
    },
    { text: info.tituloTecnico || 'Responsável Técnico', color: theme.muted, fontSize: 8.5 },
    {
      text: registrations,
      color: theme.ink,
      fontSize: fitText(registrations, signatureWidth, { size: 8.5 }).size,
      noWrap: true,
      margin: [0, 2, 0, 0],
    },
    { text: companyName, color: theme.muted, fontSize: 8, margin: [0, 2, 0, 0] },
    ...(signed && signedAt
      ? [
          {
            text: describeSigning(signedAt),
            color: theme.muted,
            italics: true,
            fontSize: 7.5,
            margin: [0, 4, 0, 0] as Margins,
          },
        ]
      : []),
  ];
}

/** The dashed frame for a stamp, and the hint of two lines that stands in its middle. */
const stampFrame = { top: 4, height: 92 };
const hintHeight = 18;
/**
 * How far the hint is pulled up from the canvas's lower edge: 92 / 2 + 12 = 58. The canvas ends at
 * 4 + 92 = 96, so the text starts at 38 and, being 18 high, ends at 56, around the frame's middle
 * at 50.
 */
const hintRise = stampFrame.height / 2 + 12;

function buildStamp(stamp: string | undefined, theme: PlanTheme): Content[] {
  if (isImageDataUrl(stamp)) return [{ image: stamp, fit: [130, 96], alignment: 'center' }];
  const hint = { alignment: 'center', color: theme.muted, fontSize: 7.5 } as const;
  // The order matters: the frame takes up its height first, the negative top margin then lifts the
  // hint back into it, and the closing room of 58 - 18 = 40 brings the end of the block from 56
  // down to 96 again.
  return [
    {
      canvas: [
        {
          type: 'rect',
          x: 8,
          y: stampFrame.top,
          w: 130,
          h: stampFrame.height,
          r: 6,
          dash: { length: 3 },
          lineWidth: 0.8,
          lineColor: '#b8c2cc',
        },
      ],
    },
    { text: 'Espaço para carimbo e', ...hint, margin: [0, -hintRise, 4, 0] },
    { text: 'assinatura do responsável técnico', ...hint, margin: [0, 0, 4, 0] },
    // The hint was drawn upwards, into the frame: the block must still end below the frame.
    room(hintRise - hintHeight),
  ];
}
