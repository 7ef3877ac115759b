/*
 * Reads what a WMS service says of itself and tells what keeps it from drawing a layer. The body
 * should be checked with `holdsWmsException` before it is parsed: an exception parses into empty
 * lists, which `findCapabilityFault` would report as a missing layer.
 */
import type { WmsLayerAddress } from './publicSources';
import type { WmsLayerStatus } from './wmsStatus';

export interface WmsCapabilities {
  layerNames: string[];
  /**
   * Gathered from all layers, so a system counts as supported if any layer names it.
   */
  referenceSystems: string[];
}

/** Reads the document as plain text: many services send XML that no parser takes. */
export function parseWmsCapabilities(text: string): WmsCapabilities {
  const listTexts = (pattern: RegExp) => [
    ...new Set([...text.matchAll(pattern)].map(([, inner]) => inner!.trim())),
  ];
  return {
    layerNames: listTexts(/<Name(?:\s[^>]*)?>([^<]*)<\/Name>/g).filter(
      (name) => name && !name.startsWith('OGC:') && name !== 'WMS' && name !== 'WFS',
    ),
    referenceSystems: listTexts(/<(?:SRS|CRS)>([^<]*)<\/(?:SRS|CRS)>/g),
  };
}

function matchWmsLayerName(wanted: string, names: readonly string[]): string | undefined {
  const lower = wanted.toLowerCase();
  // A name without a colon is used whole.
  const short = (wanted.split(':')[1] ?? wanted).toLowerCase();
  return (
    names.find((name) => name === wanted) ??
    names.find((name) => name.toLowerCase() === lower) ??
    names.find((name) => name.toLowerCase().includes(short))
  );
}

export function holdsWmsException(body: string): boolean {
  // A search for the bare words also finds prefixed tags such as `<ogc:ServiceException>`.
  return body.includes('ServiceException') || body.includes('ExceptionText');
}

export function readWmsExceptionText(body: string): string {
  const match = /<(?:\w+:)?(ServiceException|ExceptionText)(?:\s[^>]*)?>([\s\S]*?)<\/(?:\w+:)?\1>/.exec(body);
  // An exception with no text, or one the pattern can't find, still gives a message, so the result
  // is never empty.
  return match?.[2]?.trim() || 'Erro WMS desconhecido';
}

/** Why the service can't draw the layer, by what it says of itself. */
export function findCapabilityFault(
  { wmsLayer, wmsSrs }: WmsLayerAddress,
  { layerNames, referenceSystems }: WmsCapabilities,
): WmsLayerStatus | undefined {
  if (!matchWmsLayerName(wmsLayer, layerNames)) {
    return {
      status: 'error_layer_not_found',
      message: `Layer "${wmsLayer}" não encontrada`,
      detail: layerNames.length
        ? `Disponíveis: ${layerNames.slice(0, 5).join(', ')}`
        : 'Nenhuma layer listada',
    };
  }
  // Compared without regard to case; an empty list is no fault, as the next line lets it pass.
  const isSupported = referenceSystems.some((name) => name.toUpperCase() === wmsSrs.toUpperCase());
  if (referenceSystems.length === 0 || isSupported) return undefined;
  return {
    status: 'error_crs_unsupported',
    message: `CRS ${wmsSrs} não suportado pelo servidor`,
    detail: `Suportados: ${referenceSystems.slice(0, 4).join(', ')}`,
  };
}
