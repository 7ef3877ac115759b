import { type CSSProperties, useState } from 'react';
import { parseTypedNumber } from '../../../core/typedNumber';

interface NumberInputProps {
  label: string;
  value: number;
  onChange: (value: number) => void;
  /** What an empty field stands for; without it an emptied field changes nothing. */
  emptyValue?: number;
  /** A point parts thousands here, as in the areas on the panel: 20.000 is twenty thousand. */
  isGrouped?: boolean;
  placeholder?: string;
  style?: CSSProperties;
}

const groupedPattern = /^\d{1,3}(\.\d{3})+$/;

const readNumber = (text: string, isGrouped: boolean) =>
  isGrouped && groupedPattern.test(text.trim()) ? Number(text.replaceAll('.', '')) : parseTypedNumber(text);

/** A field for a number with decimal comma. While it is typed in, it keeps the text as it stands. */
export function NumberInput({
  label,
  value,
  onChange,
  emptyValue,
  isGrouped = false,
  placeholder,
  style,
}: NumberInputProps) {
  const [typed, setTyped] = useState<string>();
  const text = typed ?? (value === emptyValue ? '' : String(value).replace('.', ','));
  return (
    <label style={style}>
      {label}
      <input
        inputMode="decimal"
        autoComplete="off"
        placeholder={placeholder}
        value={text}
        onChange={({ target }) => {
          setTyped(target.value);
          const number = target.value.trim() ? readNumber(target.value, isGrouped) : emptyValue;
          if (number !== undefined && Number.isFinite(number)) onChange(number);
        }}
        onBlur={() => setTyped(undefined)}
      />
    </label>
  );
}
