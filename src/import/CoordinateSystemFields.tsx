import { SelectField } from '../ui/Field';
import styles from './ImportScreen.module.css';

export interface CoordinateSystemChoice {
  datum: string;
  zone: string;
  hemisphere: string;
  /** The fields show a suggestion that nobody has confirmed. */
  isGuess?: true;
}

export const noCoordinateSystem: CoordinateSystemChoice = { datum: '', zone: '', hemisphere: '' };

/** The coordinate-system text, once datum, zone and hemisphere are all chosen. */
export function chosenCoordinateSystem({
  datum,
  zone,
  hemisphere,
}: CoordinateSystemChoice): string | undefined {
  return datum && zone && hemisphere ? `${datum} / UTM zone ${zone}${hemisphere}` : undefined;
}

const asOptions = (values: readonly string[]) => values.map((value) => ({ value, label: value }));

const datums = ['SIRGAS 2000', 'WGS 84', 'SAD 69'];
const zoneOptions = asOptions(Array.from({ length: 60 }, (_, i) => String(i + 1)));
const hemisphereOptions = [
  { value: 'S', label: 'Sul' },
  { value: 'N', label: 'Norte' },
];

interface CoordinateSystemFieldsProps {
  choice: CoordinateSystemChoice;
  /** Whoever changes one field has seen the others. */
  onChange: (choice: CoordinateSystemChoice) => void;
  /** What each field shows while nothing is chosen. */
  placeholders?: CoordinateSystemChoice;
  disabled?: boolean;
}

const defaultPlaceholders = { datum: 'Selecionar…', zone: 'Selecionar…', hemisphere: 'Selecionar…' };

export function CoordinateSystemFields({
  choice,
  onChange,
  placeholders = defaultPlaceholders,
  disabled,
}: CoordinateSystemFieldsProps) {
  const fields = [
    // A file may name another one that its coordinates stay in.
    [
      'datum',
      'Datum',
      asOptions(datums.includes(choice.datum) || !choice.datum ? datums : [...datums, choice.datum]),
    ],
    ['zone', 'Fuso UTM', zoneOptions],
    ['hemisphere', 'Hemisfério', hemisphereOptions],
  ] as const;
  return (
    <div className={styles.systemFields}>
      {fields.map(([key, label, options]) => (
        <SelectField
          key={key}
          label={label}
          value={choice[key]}
          options={[{ value: '', label: placeholders[key] }, ...options]}
          onChange={(value) => onChange({ ...choice, [key]: value, isGuess: undefined })}
          disabled={disabled}
        />
      ))}
    </div>
  );
}

/** Datums whose degrees are the same place. */
const datumsOfDegrees = asOptions(['SIRGAS 2000', 'WGS 84']);

export function DatumField({ choice, onChange }: Pick<CoordinateSystemFieldsProps, 'choice' | 'onChange'>) {
  return (
    <SelectField
      label="Datum"
      value={choice.datum}
      options={datumsOfDegrees}
      onChange={(datum) => onChange({ ...choice, datum })}
    />
  );
}
