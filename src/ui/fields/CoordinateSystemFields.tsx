import { agreesWithSirgas, nameUtmSystem, offeredDatums } from '../../core/systems/systemText';
import styles from './CoordinateSystemFields.module.css';
import { SelectField } from './Field';

type FieldTexts = Record<'datum' | 'zone' | 'hemisphere', string>;

/** What stands in the fields: blank where nothing is chosen. */
export interface CoordinateSystemChoice extends FieldTexts {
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
  return datum && zone && hemisphere ? nameUtmSystem(datum, zone + hemisphere) : undefined;
}

const asOptions = (values: readonly string[]) => values.map((value) => ({ value, label: value }));

const zoneOptions = asOptions(Array.from({ length: 60 }, (_, i) => String(i + 1)));
const hemisphereOptions = [
  { value: 'S', label: 'Sul' },
  { value: 'N', label: 'Norte' },
];

export interface CoordinateSystemFieldsProps {
  choice: CoordinateSystemChoice;
  /** Whoever changes one field has seen the others. */
  onChange: (choice: CoordinateSystemChoice) => void;
  /** What each field shows while nothing is chosen. */
  placeholders?: FieldTexts;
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
    { key: 'datum', label: 'Datum', options: listDatums(choice.datum) },
    { key: 'zone', label: 'Fuso UTM', options: zoneOptions },
    { key: 'hemisphere', label: 'Hemisfério', options: hemisphereOptions },
  ] as const;
  return (
    <div className={styles.fields}>
      {fields.map(({ key, label, options }) => (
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
const datumsOfDegrees = asOptions(offeredDatums.filter(agreesWithSirgas));

/** A file may name another one that its coordinates stay in. */
function listDatums(chosen: string) {
  return asOptions(!chosen || offeredDatums.includes(chosen) ? offeredDatums : [...offeredDatums, chosen]);
}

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
