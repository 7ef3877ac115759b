import type { SurveySystem } from '../core/coordinateSystem';
import { SelectField } from '../ui/Field';
import styles from './ImportScreen.module.css';

export interface CoordinateSystemChoice {
  datum: string;
  zone: string;
  hemisphere: string;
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

/** What a survey counts as until the user says otherwise: its zone, in the datum that it names. */
export function suggestCoordinateSystem({ datum, zone, hemisphere }: SurveySystem): CoordinateSystemChoice {
  return { datum: datum || 'SIRGAS 2000', zone: String(Number.parseInt(zone, 10)), hemisphere };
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
          onChange={(value) => onChange({ ...choice, [key]: value })}
          disabled={disabled}
        />
      ))}
    </div>
  );
}
