import { Button } from '../../ui/Button';
import { Progress } from '../../ui/Notice';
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
