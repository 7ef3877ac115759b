import { importText } from '../src/import/importFile';
import type { Measurement } from './index';

const pointCount = 100_000;

function writeLines(header: string, line: (i: number) => string): string {
  return [header, ...Array.from({ length: pointCount }, (_, i) => line(i))].join('\r\n');
}

function measure(name: string, text: string) {
  const startedAt = performance.now();
  const { points } = importText(text, 'pontos.csv');
  const value = Math.round(performance.now() - startedAt);
  if (points.length !== pointCount) throw new Error(`${name}: ${points.length} points`);
  return { name, value, unit: 'ms', limit: 2000 };
}

export async function run(): Promise<Measurement[]> {
  const plane = writeLines(
    'Ponto;Este;Norte;Cota;Código;Solução;PDOP;HRMS;VRMS',
    (i) => `P${i};${500_000 + i},125;${7_456_000 + i},5;${800 + (i % 90)},25;cerca;Fixo;1,2;0,011;0,02`,
  );
  const geographic = writeLines(
    'Ponto,Latitude,Longitude',
    (i) => `"Marco ${i}",${-15 - i / 1e6},${-48 - i / 1e6}`,
  );
  return [
    measure('Delimited text, 100,000 points', plane),
    measure('Delimited text in degrees without heights, 100,000 points', geographic),
  ];
}
