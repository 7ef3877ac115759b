import { type SVGProps, useEffect, useState } from 'react';
import { prefersReducedMotion } from '../../ui/prefersReducedMotion';

export interface CountUpOptions {
  from?: number;
  durationMs?: number;
  delayMs?: number;
}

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

/** A number that runs to its target and slows down before it; who prefers no motion sees the target at once. */
export function useCountUp(
  target: number,
  { from = 0, durationMs = 1400, delayMs = 300 }: CountUpOptions = {},
): number {
  const [value, setValue] = useState(() => (prefersReducedMotion() ? target : from));
  useEffect(() => {
    if (prefersReducedMotion()) {
      setValue(target);
      return;
    }
    let start: number | undefined;
    const step = (now: number) => {
      start ??= now;
      const elapsed = now - start - delayMs;
      if (elapsed >= durationMs) {
        setValue(target);
        return;
      }
      if (elapsed >= 0) setValue(from + (target - from) * (1 - (1 - elapsed / durationMs) ** 3));
      frame = requestAnimationFrame(step);
    };
    let frame = requestAnimationFrame(step);
    return () => cancelAnimationFrame(frame);
  }, [target, from, durationMs, delayMs]);
  return value;
}
