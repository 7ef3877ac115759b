interface AngleParts {
  d: number;
  m: number;
  /** With two digits before the decimals. */
  s: string;
}

/** An angle from 0 on. Seconds that would print as 60 carry on into the minutes, and 60 minutes into the degrees. */
export function splitDms(degrees: number, decimals: number): AngleParts {
  const wholeDegrees = Math.floor(degrees);
  const exactMinutes = (degrees - wholeDegrees) * 60;
  const wholeMinutes = Math.floor(exactMinutes);
  const exactSeconds = (exactMinutes - wholeMinutes) * 60;
  const carries = exactSeconds >= 60 - 0.5 * 10 ** -decimals;
  const minutes = carries ? wholeMinutes + 1 : wholeMinutes;
  return {
    d: minutes === 60 ? wholeDegrees + 1 : wholeDegrees,
    m: minutes % 60,
    s: (carries ? 0 : exactSeconds).toFixed(decimals).padStart(decimals > 0 ? decimals + 3 : 2, '0'),
  };
}
