import { warnOfUnmeasuredGround } from '../../../core/describeVertexSources';
import type { DocumentContext } from '../../../core/documentContext';
import { describePerimeter, joinRuns, usualPerimeterEnding } from '../../../core/memorialSentences';
import type { CoordinateSystemInfo } from '../../../core/systemText';
import { trimOrEmpty } from '../../../core/texts';
import { tellSigefHeights } from '../../../core/vertexHeights';

/** What the memorial for SIGEF says in each of its forms: typeset, line by line, as text and as a page. */

export function formatSigefCoordinateSystem(system: CoordinateSystemInfo): string {
  if (system.projection === 'UTM') {
    return [
      system.datum,
      'Projeção UTM',
      system.zoneLabel && `Zona ${system.zoneLabel}`,
      system.meridianoCentral !== undefined && `MC ${system.meridianoCentral}°`,
    ]
      .filter(Boolean)
      .join(', ');
  }
  if (system.projection === 'GEO') {
    return [system.datum, 'Coordenadas Geográficas'].filter(Boolean).join(', ');
  }
  return system.raw;
}

/** One opening sentence and one for each side. */
export function buildPerimeterDescription({ imovel, segments, vertices }: DocumentContext): string[] {
  return describePerimeter(vertices, segments, {
    propertyName: trimOrEmpty(imovel.nomeImovel),
    place: `, Município de ${trimOrEmpty(imovel.municipio)}, Estado de ${trimOrEmpty(imovel.uf)}`,
    ending: usualPerimeterEnding,
  }).map(joinRuns);
}

/** The label a SIGEF memorial prints for a vertex. */
export function getSigefVertexLabel(context: DocumentContext, index: number): string {
  return context.segments[index]?.fromLabel || context.vertices[index]?.label || `P${index + 1}`;
}

/** "Place, date." of those that are given; empty when neither is. */
export function formatPlaceAndDate(info: DocumentContext['imovel']): string {
  const parts = [trimOrEmpty(info.localLaudo), trimOrEmpty(info.dataLaudo)].filter(Boolean);
  return parts.length > 0 ? `${parts.join(', ')}.` : '';
}

/** Says where positions or heights were not measured; empty when all were. */
export function tellSigefOrigin(vertices: DocumentContext['vertices']): string {
  return (warnOfUnmeasuredGround(vertices).trim() + tellSigefHeights(vertices)).trim();
}
