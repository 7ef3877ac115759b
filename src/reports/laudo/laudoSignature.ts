/*
 * Builds the closing block of a report: a framed box with the declaration, then a right-aligned
 * date line above the technician's signature columns. The facts are handed down whole, so the
 * fields inherited from `SignatureImages` reach the column builder by spreading, while the
 * credentials are joined on the way.
 */
import type { Content } from 'pdfmake/interfaces';
import { box, gridLines } from '../../print/blocks';
import { wrapLongWords } from '../../print/measureText';
import type { SignatureImages } from '../../print/reportFacts';
import { describeTechnician, listCredentials } from '../../print/reportFacts';
import { buildSignatureColumns } from '../../print/signatureColumns';
import type { ReportColors } from './laudoLook';

export interface ReportSignatureFacts extends SignatureImages {
  declaration: string;
  dateLine: string;
  empresa: string;
  tecnico: string;
  tituloTecnico?: string;
  crea: string;
  art: string;
}

/** The end of the report: what the technician declares, and the place to sign it. */
export function buildSignatureBlock(facts: ReportSignatureFacts, colors: ReportColors): Content {
  const date: Content = {
    text: wrapLongWords(facts.dateLine),
    alignment: 'right',
    color: colors.muted,
    fontSize: 9.5,
    margin: [0, 0, 6, 16],
  };
  // The date and the signature columns form one unbreakable group, which keeps the date on the
  // same page as the place to sign. The declaration stands outside that group.
  return {
    margin: [0, 2, 0, 0],
    ...box(
      {
        stack: [
          { text: facts.declaration, style: 'decl', margin: [0, 0, 0, 16] },
          { unbreakable: true, stack: [date, buildTechnicianColumns(facts, colors)] },
        ],
      },
      [16, 16, 16, 18],
      { ...gridLines(1, colors.accent), fillColor: colors.white },
    ),
  };
}

/**
 * The facts are spread first, so the described technician, the credentials and the company win
 * over a fact of the same name.
 */
function buildTechnicianColumns(facts: ReportSignatureFacts, { ink, muted }: ReportColors): Content {
  return buildSignatureColumns(
    {
      ...facts,
      ...describeTechnician(facts.tecnico, facts.tituloTecnico),
      credentials: listCredentials(facts.crea, facts.art).join('     ·     '),
      company: facts.empresa,
    },
    {
      ink,
      muted,
      signatureFit: [210, 52],
      signingRoom: 40,
      line: { length: 210 },
      nameSize: 11.5,
      gap: 16,
      stamp: { fit: [140, 88], frameHeight: 60, hint: 'Espaço reservado para carimbo e' },
    },
  );
}
