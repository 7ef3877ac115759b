import { type ComponentProps, useRef } from 'react';

interface RangeInputProps
  extends Omit<ComponentProps<'input'>, 'type' | 'value' | 'onChange' | `onPointer${string}`> {
  value: number;
  onChange: (value: number) => void;
}

/** A finger that moved so far to the side means the slider. */
const dragPx = 6;

/**
 * A slider in something that scrolls. Browsers set it as soon as a finger comes down on it, also one that only wants to
 * scroll: it changes once the finger goes to the side or is lifted, and not when the browser takes the touch over.
 */
export function RangeInput({ value, onChange, style, ...rest }: RangeInputProps) {
  const press = useRef<{ x: number; wanted?: number }>(undefined);
  const decide = () => {
    const wanted = press.current?.wanted;
    press.current = undefined;
    if (wanted !== undefined) onChange(wanted);
  };
  return (
    <input
      {...rest}
      type="range"
      style={{ ...style, touchAction: 'pan-y' }}
      value={value}
      onPointerDown={({ pointerType, clientX }) => {
        press.current = pointerType === 'mouse' ? undefined : { x: clientX };
      }}
      onPointerMove={({ clientX }) => {
        if (press.current && Math.abs(clientX - press.current.x) > dragPx) decide();
      }}
      onPointerUp={decide}
      onPointerCancel={() => {
        press.current = undefined;
      }}
      onChange={({ target }) => {
        const wanted = Number(target.value);
        if (press.current) press.current.wanted = wanted;
        else onChange(wanted);
      }}
    />
  );
}
