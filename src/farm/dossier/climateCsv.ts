import type { ClimateSummary } from '../sources/climate';

/** With the comma that the user's spreadsheet takes for a number's. */
export function buildClimateCsv({ dias }: ClimateSummary): string {
  const figure = (value: number | null) => value?.toFixed(1).replace('.', ',') ?? '';
  const rows = dias.map(({ date, tMax, tMin, chuvaMm }) =>
    [date, figure(tMax), figure(tMin), figure(chuvaMm)].join(';'),
  );
  return `${['Data;Temp. Máxima (°C);Temp. Mínima (°C);Chuva (mm)', ...rows].join('\n')}\n`;
}
