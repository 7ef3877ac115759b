import { importText } from '../src/import/importFile';
import type { Measurement } from './index';
import { measureTime } from './measuring/measureTime';

const pointCount = 100_000;

function writeLines(header: string, line: (i: number) => string): string {
  return [header, ...Array.from({ length: pointCount }, (_, i) => line(i))].join('\r\n');
}

async function measureImport(name: string, text: string): Promise<Measurement> {
  const { ms, answer } = await measureTime(() => importText(text, 'pontos.csv'));
  const { length } = answer.points;
  if (length !== pointCount) throw new Error(`${name}: ${length} points`);
  return { name, value: ms, unit: 'ms', limit: 2000 };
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
    await measureImport('Delimited text, 100,000 points', plane),
    await measureImport('Delimited text in degrees without heights, 100,000 points', geographic),
  ];
}
