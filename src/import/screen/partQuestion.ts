/*
 * Turns an import result that stopped at several perimeters into the texts and options of one
 * question, for ODS spreadsheets and SIGEF PDFs. A result with neither flag gives undefined, even
 * if it waits for a CAD parcel.
 */
import { countOf } from '../../core/format';
import type { ImportResult } from '../results';
import type { ChoiceOption } from './ChoiceList';

interface PartQuestion {
  /**
   * `useImport` knows the same names as keys of its import options, so this and the picked
   * option's `value` fit the arguments of `importChoice`.
   */
  choice: 'odsSheet' | 'pdfParcel';
  subtitle: string;
  title: string;
  text: string;
  busyLabel: string;
  options: ChoiceOption[];
}

/** Which part of a file the user wants, if it has several perimeters. */
export function findPartQuestion(result: ImportResult): PartQuestion | undefined {
  if (result.needsOdsSheetSelection) {
    // The sheet's name is also what identifies it when the file is read again.
    return {
      choice: 'odsSheet',
      subtitle: 'Escolha o perímetro que será importado',
      title: 'A planilha possui mais de um perímetro preenchido',
      text: 'Cada perímetro será aberto como um projeto separado. Selecione qual deseja usar agora.',
      busyLabel: 'Lendo perímetro…',
      options: result.odsSheetOptions.map(({ name, pointCount, layout }) => ({
        value: name,
        name,
        detail: `${countOf(pointCount, 'vértice')} · ${layout === 'sigef' ? 'Modelo SIGEF' : 'Planilha de pontos'}`,
      })),
    };
  }
  if (result.needsPdfParcelSelection) {
    // Here the parcel's id goes back to the reader; its name is only displayed.
    return {
      choice: 'pdfParcel',
      subtitle: 'Escolha a parcela que será importada',
      title: 'O PDF SIGEF possui mais de uma parcela',
      text: 'Cada parcela será aberta como um projeto separado. Selecione qual deseja usar agora.',
      busyLabel: 'Lendo parcela…',
      options: result.pdfParcelOptions.map(({ id, name, pointCount }) => ({
        value: id,
        name,
        detail: `${countOf(pointCount, 'vértice')} · Memorial SIGEF`,
      })),
    };
  }
  return undefined;
}
