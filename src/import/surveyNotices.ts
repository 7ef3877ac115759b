import { parseCoordinateSystem } from '../core/systemText';
import { southernNorthing } from '../core/utmRanges';
import { outsideBrazilMessage } from './checkPointRanges';
import { brazilianZones } from './namedSystem';
import type { ImportIssue, ImportResult } from './results';

/** The reader's own warnings, and what is to be said of any survey. */
export const listWarnings = (result: ImportResult): ImportIssue[] => [
  ...result.warnings,
  ...noticeForeignZone(result),
  ...noticeSkippedRows(result),
];

const unsignedDegreesMessage =
  'Os pontos ficam fora do Brasil: confira o sinal dos graus no arquivo. Sul e oeste levam o sinal de menos (por exemplo -23,002812). Corrija a lista e importe de novo.';

/**
 * Warns of points outside Brazil's zones. Degrees that lost their minus sign lie in Arabia or the Atlantic, but their
 * metres look like those of any other zone.
 */
function noticeForeignZone({ points, coordSystem, warnings }: ImportResult): ImportIssue[] {
  const { zone = brazilianZones.first, hemisphere } = parseCoordinateSystem(coordSystem);
  const isForeign =
    zone < brazilianZones.first ||
    zone > brazilianZones.last ||
    (hemisphere === 'N' && points.some(({ n }) => n > southernNorthing));
  if (!isForeign || points.length === 0 || warnings.some(({ code }) => code === 'COORD_OUTSIDE_BRAZIL'))
    return [];
  const isOfDegrees = warnings.some(({ code }) => code === 'LAT_LON_CONVERTED');
  const message = isOfDegrees ? unsignedDegreesMessage : outsideBrazilMessage;
  return [{ code: 'COORD_OUTSIDE_BRAZIL', message, pointName: points[0]?.name }];
}

/** Rows left out of a survey must not go unnoticed, however the reader reports them. */
function noticeSkippedRows({ points, skipped }: ImportResult): ImportIssue[] {
  if (points.length === 0 || skipped.length === 0) return [];
  const shown = skipped.slice(0, 5).map(({ name }) => (String(name ?? '').trim() ? `"${name}"` : 'sem nome'));
  const others = skipped.length > shown.length ? ` e mais ${skipped.length - shown.length}` : '';
  const leftOut =
    skipped.length === 1 ? '1 registro do arquivo ficou' : `${skipped.length} registros do arquivo ficaram`;
  return [
    {
      code: 'INCOMPLETE_FILE',
      message: `${leftOut} de fora por falta de nome ou de coordenadas legíveis: ${shown.join(', ')}${others}.`,
    },
  ];
}
