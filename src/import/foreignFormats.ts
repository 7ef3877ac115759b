import { leastLostCharacters } from './list/listDamage';
import { ImportParseError } from './results';

const mapLayerAdvice =
  'Shapefile e GeoPackage não são lidos, nem compactados. No seu programa de mapas, salve a camada como KML (no mapa, GeoJSON também serve) e importe de novo.';
/** An archive names what it holds in plain letters. */
const hasMapLayer = (archive: string) => archive.startsWith('PK') && /\.(?:shp|gpkg)/i.test(archive);

/** Formats of other programs that surveyors send as they are, and what to do instead. */
const adviceByName: [RegExp, string][] = [
  // Also under the name of the KML that it holds.
  [
    /\.km[zl]$/i,
    'Arquivos KMZ não são lidos. No Google Earth, use "Salvar lugar como" e escolha o tipo KML.',
  ],
  [/\.xlsx?$/i, 'Planilhas do Excel não são lidas. Salve a tabela como CSV ou ODS e importe de novo.'],
  [/\.(shp|shx|dbf|gpkg)$/i, mapLayerAdvice],
  [/\.(zip|rar|7z)$/i, 'O arquivo está compactado. Extraia o levantamento e importe o que estiver dentro.'],
];

const listAdvice = 'exporte a lista de pontos como CSV ou TXT, com E e N, e importe de novo.';

export const foreignReportAdvice = `Este relatório HTML não é do LandStar e não é lido. No programa que o fez, ${listAdvice}`;

/** Formats of other programs that are text, told by how they begin, and what to do instead. */
const adviceByBeginning: [RegExp, string][] = [
  // GSI, SDR and RW5.
  [
    /^\s*(?:\*?11\d{4}[+-]\w{8}|00NM|JB,NM)/,
    `O arquivo bruto da estação total ou da coletora não é lido. No equipamento ou no programa dele, ${listAdvice}`,
  ],
  [
    /<(?:LandXML|JOBFile)[\s>]/i,
    `Arquivos LandXML e JobXML não são lidos. No programa de origem, ${listAdvice}`,
  ],
  [
    /<gpx[\s>]/i,
    'Arquivos GPX não são lidos. Abra o arquivo no Google Earth, salve como KML e importe de novo.',
  ],
  [
    /^\s*\{[\s\S]*"type"\s*:/,
    'Arquivos GeoJSON com polígonos são lidos no mapa: toque em "Desenhar no Satélite" e importe o arquivo pelas camadas. Se o seu tem pontos ou linhas, salve a camada como KML.',
  ],
];

/** What got lost of a list, which is still a text. */
const lostStretches = new RegExp(`\\0{${leastLostCharacters},}`, 'g');

/** A PDF, an archive or a picture under a text file's name. */
function isBinaryText(text: string): boolean {
  const start = text.slice(0, 4096).replace(lostStretches, '');
  const controls = start.match(/[\0-\x08\x0E-\x1F]/g)?.length ?? 0;
  return start.startsWith('%PDF-') || controls > start.length / 50;
}

/** Throws for a text that no reader can take: with what to do instead, where its format is known. */
export function refuseForeignText(text: string, fileName: string): void {
  if (isBinaryText(text)) {
    const advice = hasMapLayer(text)
      ? mapLayerAdvice
      : adviceByName.find(([name]) => name.test(fileName))?.[1];
    throw advice ? new ImportParseError('CORRUPT_FILE', advice) : new Error('no text');
  }
  const start = text.slice(0, 2048);
  const foreignText = adviceByBeginning.find(([beginning]) => beginning.test(start))?.[1];
  if (foreignText) throw new ImportParseError('NO_POINTS_FOUND', foreignText);
}
