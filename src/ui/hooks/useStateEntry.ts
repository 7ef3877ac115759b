import { useState } from 'react';
import { toStateAbbreviation } from '../../core/ibgeStates';

/**
 * For a field that takes a state, by its two letters or its name. The name is known once it is whole: the field shows
 * what is typed until it is left, while its owner always has two letters.
 */
export function useStateEntry(abbreviation: string, onChange: (abbreviation: string) => void) {
  const [typed, setTyped] = useState<string>();
  return {
    value: typed ?? abbreviation,
    onChange: (text: string) => {
      setTyped(text.toUpperCase());
      onChange(toStateAbbreviation(text));
    },
    onBlur: () => setTyped(undefined),
  };
}
