import type { SVGProps } from 'react';
import { type CountUpOptions, useCountUp } from './useCountUp';

interface CountUpTextProps extends SVGProps<SVGTextElement> {
  countTo: number;
  count: CountUpOptions;
  numberFormat: Intl.NumberFormat;
  /** Written after the number. */
  unit?: string;
}

/** A running number; it alone is drawn anew while it runs. */
export function CountUpText({ countTo, count, numberFormat, unit = '', ...text }: CountUpTextProps) {
  const value = useCountUp(countTo, count);
  return (
    <text {...text}>
      {numberFormat.format(value)}
      {unit}
    </text>
  );
}
