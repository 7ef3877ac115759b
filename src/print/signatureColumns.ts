import type { Content, Style } from 'pdfmake/interfaces';
import type { PropertyInfo } from '../core/records';
import { isNonBlank } from '../core/texts';
import { emptyHeight, rule } from './blocks';
import { fitText, wrapLongWords } from './measureText';
import { describeTechnician, type SignatureImages, type Technician, writeRegistrations } from './reportFacts';

export interface SignatureFacts extends Technician, SignatureImages {
  /** In one line; may be empty. */
  credentials: string;
  company: string;
}

/** The property's technician as whoever signs its documents. */
export function describeSigner(info: PropertyInfo, company: string, images: SignatureImages): SignatureFacts {
  const technician = describeTechnician(info.tecnico, info.tituloTecnico);
  return { ...images, ...technician, credentials: writeRegistrations(info), company };
}

type Size = [width: number, height: number];

/** How one document prints the block; in points. */
interface SignatureLook {
  ink: string;
  muted: string;
  /** Of the signature's picture. */
  signatureFit: Size;
  /** Left free for a signature by hand. */
  signingRoom: number;
  line: { length: number; color?: string };
  nameSize: number;
  /** Between signature and stamp. */
  gap: number;
  stamp: StampLook;
}

interface StampLook {
  /** Of the stamp's picture. */
  fit: Size;
  /** The frame that waits for a stamp is as wide as its picture would be. */
  frameHeight: number;
  frameRadius?: number;
  /** The first of the two lines in that frame. */
  hint?: string;
}

/** Where the responsible technician signs, and beside it the stamp or the place for one. Never split. */
export function buildSignatureColumns(facts: SignatureFacts, look: SignatureLook): Content {
  const [stampWidth] = look.stamp.fit;
  return {
    unbreakable: true,
    columnGap: look.gap,
    columns: [
      { width: '*', alignment: 'center', stack: buildSignature(facts, look) },
      {
        width: stampWidth + 20,
        alignment: 'center',
        stack: buildStamp(facts.carimboDataUrl, look.stamp, look.muted),
      },
    ],
  };
}

const textSize = 8.5;
/** What the column of the signature has at least in any document. */
const narrowestColumn = 290;

function buildSignature(facts: SignatureFacts, look: SignatureLook): Content[] {
  const { ink, muted } = look;
  const { assinaturaDataUrl: signature, signedAt, credentials, isInformed } = facts;
  return [
    signature ? { image: signature, fit: look.signatureFit } : emptyHeight(look.signingRoom),
    rule(look.line.length, 0.8, look.line.color ?? ink),
    isInformed
      ? line(facts.name, look.nameSize, ink, 5, { bold: true })
      : line(facts.name, 9.5, muted, 5, { italics: true }),
    ...(isInformed ? [line(facts.title, textSize, muted)] : []),
    // In one line: a number that stands below its label is read as the next one's.
    ...(credentials
      ? [line(credentials, fitText(credentials, narrowestColumn, { size: textSize }).size, ink, 2)]
      : []),
    line(facts.company, 8, muted, 2),
    ...(signature && isNonBlank(signedAt)
      ? [line(`Assinado visualmente no Velunor em ${signedAt}.`, 7.5, muted, 4, { italics: true })]
      : []),
  ];
}

function buildStamp(stamp: string | undefined, look: StampLook, muted: string): Content[] {
  if (stamp) return [{ image: stamp, fit: look.fit }];
  const { fit, frameHeight, frameRadius = 6, hint = 'Espaço para carimbo e' } = look;
  const halfOfHint = 12;
  return [
    {
      canvas: [
        {
          type: 'rect',
          x: 0,
          y: 4,
          w: fit[0],
          h: frameHeight,
          r: frameRadius,
          dash: { length: 3 },
          lineWidth: 0.8,
          lineColor: '#b8c2cc',
        },
      ],
    },
    line(hint, 7.5, muted, -frameHeight / 2 - halfOfHint),
    line('assinatura do responsável técnico', 7.5, muted),
    // The hint was moved up into the frame. This brings the block's end back below the frame, so that the frame
    // counts for its height.
    emptyHeight(frameHeight / 2 - halfOfHint / 2),
  ];
}

function line(text: string, fontSize: number, color: string, above = 0, style: Style = {}): Content {
  return { text: wrapLongWords(text), fontSize, color, margin: [0, above, 0, 0], ...style };
}
