import { hasExtension } from '../../core/format/fileNames';
import type { SurveyPoint } from '../../core/records';
import { findUnreadDatum } from '../../core/systems/namedSystem';
import { isEasting } from '../../core/systems/utmZones';
import { importFormatRows } from '../formats';
import { exchangeAxes, noticeMissingHeight } from '../normalize';
import { largestEasting } from '../rawPoints';
import { type ImportIssue, ImportParseError, type TextImporter } from '../results';
import { readLandstar7Info, readLandstar7Points } from './landstarCards';
import { findFontByText, type LandstarReport, oldLayoutFonts } from './landstarHtml';
import { readLandstarInfo, readLandstarPointTable } from './landstarTable';

/** Report layouts of LandStar 7 (one table a point, or one table for all) and LandStar 8. */
export type LandstarVariant = 'LS7_OLD' | 'LS7_TABLE' | 'LS8';

export function detectLandstarVariant(document: Document): LandstarVariant {
  if (document.querySelector(oldLayoutFonts)) return 'LS7_OLD';
  if (findFontByText(document, 'Levantar')) return 'LS7_TABLE';
  if (findFontByText(document, 'Levantamento')) return 'LS8';
  return 'LS7_OLD';
}

export function parseLandstarHtml(text: string): LandstarReport {
  const document = new DOMParser().parseFromString(text, 'text/html');
  const variant = detectLandstarVariant(document);
  if (variant === 'LS7_OLD') {
    return { info: readLandstar7Info(document), ...readLandstar7Points(document), format: 'LS7' };
  }
  const heading = variant === 'LS8' ? 'Levantamento' : 'Levantar';
  return {
    info: readLandstarInfo(document),
    ...readLandstarPointTable(document, heading),
    format: variant === 'LS8' ? 'LS8' : 'LS7',
  };
}

/** No easting reaches a million metres: where all do, the collector was set to the other order of axes. */
function turnExchangedAxes(points: SurveyPoint[]): SurveyPoint[] {
  const areSwapped = points.every(({ e, n }) => e > largestEasting && isEasting(n));
  return areSwapped ? exchangeAxes(points) : points;
}

/** HTML is read as far as it goes, so only the tags tell that the rest of a report is missing. */
function findReportBreak(text: string): ImportIssue[] {
  const count = (tag: RegExp) => text.match(tag)?.length ?? 0;
  const isCut =
    count(/<table\b/gi) > count(/<\/table/gi) || (/<html\b/i.test(text) && !/<\/(html|body)/i.test(text));
  if (!isCut) return [];
  return [
    {
      code: 'INCOMPLETE_FILE',
      message:
        'O relatório termina antes do fim: podem faltar pontos. Exporte-o novamente na coletora ou confira a quantidade de pontos.',
    },
  ];
}

/**
 * Warns when the report has more points than were read. Each has one PDOP and one solution, but one damaged letter in
 * a tag makes two points one, and browsers report no error.
 */
function findLostPoints(text: string, readCount: number): ImportIssue[] {
  const labels = [/>\s*PDOP\s*</gi, />\s*(?:Solução|Solucao|Solution)\s*</gi];
  const pointCount = Math.min(...labels.map((label) => text.match(label)?.length ?? 0));
  if (pointCount <= readCount) return [];
  return [
    {
      code: 'INCOMPLETE_FILE',
      message: `O relatório tem dados de ${pointCount} pontos, mas só ${readCount} podem ser lidos: o arquivo está danificado. Exporte-o novamente na coletora.`,
    },
  ];
}

const foreignReportAdvice =
  'Este relatório HTML não é do LandStar e não é lido. No programa que o fez, exporte a lista de pontos como CSV ou TXT, com E e N, e importe de novo.';

export const landstarImporter: TextImporter = {
  id: 'landstar-html',
  label: 'LandStar 7 / 8 (HTML)',
  extensions: importFormatRows['landstar-html'].extensions,

  canParse(text, fileName) {
    if (/<font\b[^>]*\bclass\s*=\s*["']?source_1/i.test(text)) return 0.97;
    if (/>(Levantar|Levantamento)</.test(text)) return 0.95;
    if (!hasExtension(fileName, landstarImporter.extensions)) return 0;
    return /<html/i.test(text) ? 0.6 : 0.4;
  },

  parse(text) {
    const { info, points, skipped, heightless } = parseLandstarHtml(text);
    if (points.length === 0) {
      const isForeign = landstarImporter.canParse(text, '') === 0 && /<td[\s>]/i.test(text);
      throw new ImportParseError(
        'NO_POINTS_FOUND',
        isForeign ? foreignReportAdvice : 'Nenhum ponto foi encontrado no relatório LandStar.',
      );
    }
    return {
      points: turnExchangedAxes(points),
      skipped,
      warnings: [
        ...heightless.map((name) => noticeMissingHeight(name)),
        ...findReportBreak(text),
        ...findLostPoints(text, points.length + skipped.length),
      ],
      errors: [],
      info,
      detectedFormat: 'landstar-html',
      coordSystem: info.coordinateSystem,
      needsCoordinateSystem: findUnreadDatum(info.coordinateSystem) ? true : undefined,
    };
  },
};
