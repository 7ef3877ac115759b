import { countOf } from '../../core/format/format';
import { Button } from '../../ui/Button';
import { Progress } from '../../ui/Notice';
import type { ImportResult } from '../results';
import styles from './import.module.css';

export interface ChoiceOption {
  /** What the file is read again with. */
  value: string;
  name: string;
  detail: string;
}

interface ChoiceListProps {
  options: ChoiceOption[];
  isBusy: boolean;
  busyLabel: string;
  onChoose: (value: string) => void;
  onChooseAnother: () => void;
}

/** The perimeters, parcels or lots of a file, one button each. */
export function ChoiceList({ options, isBusy, busyLabel, onChoose, onChooseAnother }: ChoiceListProps) {
  return (
    <>
      {options.map(({ value, name, detail }) => (
        <Button key={value} block disabled={isBusy} className={styles.choice} onClick={() => onChoose(value)}>
          <strong>{name}</strong>
          <span className={styles.detail}>{detail}</span>
        </Button>
      ))}
      {isBusy && (
        <div className={styles.reading}>
          <Progress label={busyLabel} />
        </div>
      )}
      <Button variant="quiet" block disabled={isBusy} onClick={onChooseAnother}>
        Escolher outro arquivo
      </Button>
    </>
  );
}

interface PartQuestion {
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
