import type { Content, Style } from 'pdfmake/interfaces';
import { formatTextOrDash } from '../core/formatText';
import type { PropertyInfo } from '../core/records';
import { isNonBlank, trimOrEmpty } from '../core/texts';
import { room, rule } from './blocks';
import { isImageDataUrl } from './companyIdentity';
import type { ReportImages } from './reportFacts';

interface Technician {
  /** The signer's name, or what is printed when there is none. */
  name: string;
  isInformed: boolean;
  title: string;
}

export interface SignatureFacts extends Technician {
  /** In one line; may be empty. */
  credentials: string;
  company: string;
  signature?: string;
  stamp?: string;
  signedAt?: string;
}

export function describeTechnician(name: string | undefined, title: string | undefined): Technician {
  return {
    name: trimOrEmpty(name) || 'Responsável técnico não informado',
    isInformed: isNonBlank(name),
    title: trimOrEmpty(title) || 'Responsável Técnico',
  };
}

/** Both registrations in one line, a missing one as a dash. */
export function writeRegistrations({ crea, art }: Pick<PropertyInfo, 'crea' | 'art'>): string {
  return `CREA/CFT: ${formatTextOrDash(crea)}    ·    ART/TRT: ${formatTextOrDash(art)}`;
}

/** The property's technician as whoever signs its documents. */
export function describeSigner(
  info: PropertyInfo,
  company: string,
  { signature, stamp, signedAt }: ReportImages,
): SignatureFacts {
  return {
    ...describeTechnician(info.tecnico, info.tituloTecnico),
    credentials: writeRegistrations(info),
    company,
    signature,
    stamp,
    signedAt,
  };
}

/** The registrations that are given. */
export function listCredentials(crea: string, art: string, separator = ': '): string[] {
  return [
    ['CREA/CFT', trimOrEmpty(crea)],
    ['ART/TRT', trimOrEmpty(art)],
  ].flatMap(([label, number]) => (number ? [`${label}${separator}${number}`] : []));
}

/** Sizes in points, which a document may replace. */
const usualLook = {
  missingNameSize: 9.5,
  textSize: 8.5,
  titleAbove: 0,
  credentialsAbove: 2,
  companyAbove: 2,
};

interface SignatureLook extends Partial<typeof usualLook> {
  ink: string;
  muted: string;
  signatureFit: [width: number, height: number];
  /** Left free for a signature by hand. */
  signingRoom: number;
  line: { length: number; thickness?: number; color?: string };
  nameSize: number;
  nameAbove: number;
  gap: number;
  stamp: {
    width: number;
    fit: [width: number, height: number];
    /** The frame that waits for a stamp. */
    frame: { width: number; height: number; radius: number; thickness?: number; color?: string };
    /** The first of the two lines in that frame. */
    hint?: string;
  };
}

/** Where the responsible technician signs, and beside it the stamp or the place for one. Never split. */
export function buildSignatureColumns(facts: SignatureFacts, look: SignatureLook): Content {
  return {
    unbreakable: true,
    columnGap: look.gap,
    columns: [
      { width: '*', alignment: 'center', stack: buildSignature(facts, look) },
      { width: look.stamp.width, alignment: 'center', stack: buildStamp(facts.stamp, look) },
    ],
  };
}

/** Stands under a signature that was drawn on the device. */
export const describeSigning = (signedAt: string) => `Assinado visualmente no Velunor em ${signedAt}.`;

function buildSignature(facts: SignatureFacts, look: SignatureLook): Content[] {
  const { ink, muted, nameAbove, textSize, missingNameSize, titleAbove, credentialsAbove, companyAbove } = {
    ...usualLook,
    ...look,
  };
  const { length, thickness = 0.8, color = ink } = look.line;
  const { signature, signedAt, isInformed } = facts;
  const isSigned = isImageDataUrl(signature);
  return [
    isSigned ? { image: signature, fit: look.signatureFit } : room(look.signingRoom),
    rule(length, thickness, color),
    isInformed
      ? line(facts.name, look.nameSize, ink, nameAbove, { bold: true })
      : line(facts.name, missingNameSize, muted, nameAbove, { italics: true }),
    ...(isInformed ? [line(facts.title, textSize, muted, titleAbove)] : []),
    ...(facts.credentials ? [line(facts.credentials, textSize, ink, credentialsAbove)] : []),
    line(facts.company, 8, muted, companyAbove),
    ...(isSigned && isNonBlank(signedAt)
      ? [line(describeSigning(signedAt), 7.5, muted, 4, { italics: true })]
      : []),
  ];
}

function buildStamp(stamp: string | undefined, { muted, stamp: look }: SignatureLook): Content[] {
  if (isImageDataUrl(stamp)) return [{ image: stamp, fit: look.fit }];
  const { width, height, radius, thickness = 0.8, color = '#b8c2cc' } = look.frame;
  const halfOfHint = 12;
  return [
    {
      canvas: [
        {
          type: 'rect',
          x: 0,
          y: 4,
          w: width,
          h: height,
          r: radius,
          dash: { length: 3 },
          lineWidth: thickness,
          lineColor: color,
        },
      ],
    },
    line(look.hint ?? 'Espaço para carimbo e', 7.5, muted, -height / 2 - halfOfHint),
    line('assinatura do responsável técnico', 7.5, muted),
    // The hint was moved up into the frame. This brings the block's end back below the frame, so that the frame
    // counts for its height.
    room(height / 2 - halfOfHint / 2),
  ];
}

function line(text: string, fontSize: number, color: string, above = 0, style: Style = {}): Content {
  return { text, fontSize, color, margin: [0, above, 0, 0], ...style };
}
