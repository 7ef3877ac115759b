/*
 * Turns public sources into map overlays and holds what the list of layers needs around them:
 * starting values, attributions, and the wording and colour of each test status. The overlays come
 * first, and the starting records are keyed by their ids. A layer begins as `idle`, and the labels
 * and colours cover the codes that follow.
 */
import type { ConfidenceLevel } from '../../core/earth/publicFeature';
import { serviceUrl } from '../../platform/settings';
import { findPublicSource, type WmsLayerAddress } from './publicSources';

/** A government map drawn over the imagery as transparent tiles. */
export interface WmsOverlayLayer extends WmsLayerAddress {
  /** The id of its public source. */
  id: string;
  label: string;
  description: string;
  color: string;
  defaultOpacity: number;
  defaultVisible: boolean;
  /** The map offers it. The others are drawn from published data (`publicLayers`), or not at all. */
  isOnMap: boolean;
  /** The lowest zoom at which it is drawn. */
  minZoom: number;
  /**
   * Filled from the source's `confidenceLevel`; only the name differs.
   */
  confidence: ConfidenceLevel;
  sourceMode: 'wms-visual' | 'wms-feature-info';
  warning: string;
  attribution: string;
}

/** The overlay of a public source, with what differs from it. */
function overlayOf(id: string, own: Partial<WmsOverlayLayer> = {}): WmsOverlayLayer {
  // An id missing from the catalogue throws on the next lines, as the module loads.
  const source = findPublicSource(id)!;
  // Later spreads win: defaults and facts, then the source's visual layer, then `own`. For
  // `ana-hidrografia`, `isOnMap` goes from `false` to `true`. A source without a visual layer,
  // such as `ibama-embargo`, spreads nothing there, so its `own` has to bring address, reference
  // system, zoom and attribution; the types don't check this.
  return {
    id,
    label: source.label,
    description: source.description,
    color: source.color,
    defaultOpacity: source.defaultOpacity,
    defaultVisible: false,
    isOnMap: false,
    confidence: source.confidenceLevel,
    sourceMode: source.sourceMode === 'wms-visual' ? 'wms-visual' : 'wms-feature-info',
    warning: source.warning,
    ...source.visualLayerConfig!,
    ...own,
  };
}

/**
 * The order here is also that of the records built below. Overrides replace single fields: PRODES
 * gets another address and layer but keeps `EPSG:4674` and zoom 9 from its source.
 */
export const wmsOverlayLayers: readonly WmsOverlayLayer[] = [
  overlayOf('car-sicar'),
  overlayOf('sigef-incra'),
  overlayOf('ibge-municipios'),
  overlayOf('prodes-desmatamento', {
    description: 'Desmatamento consolidado por ano (PRODES / INPE)',
    warning:
      'Desmatamento PRODES/INPE (consolidado anual). Toque para ver o ANO do desmatamento. Confira na fonte oficial.',
    wmsUrl: serviceUrl('inpe', '/geoserver/prodes-brasil-nb/prodes_brasil/wms'),
    wmsLayer: 'prodes_brasil',
  }),
  overlayOf('icmbio-uc', {
    warning:
      'Unidades de Conservação federais (ICMBio). Toque para ver atributos. Confirme limites e categoria na fonte oficial.',
  }),
  overlayOf('funai-ti', {
    warning:
      'Terras Indígenas mapeadas pela FUNAI. Toque para ver atributos. Confirme a situação jurídica na fonte oficial.',
  }),
  overlayOf('ibama-embargo', {
    warning:
      'Áreas embargadas pelo IBAMA. Toque para ver o termo de embargo e o auto de infração. Confirme na fonte oficial.',
    wmsUrl: serviceUrl('ibama', '/server/services/SISCOM/embargos_a/MapServer/WMSServer'),
    wmsLayer: '0',
    wmsSrs: 'EPSG:4326',
    minZoom: 11,
    attribution: '© IBAMA / SISCOM',
  }),
  overlayOf('ana-hidrografia', { isOnMap: true }),
];

/**
 * Builds a new record at each call, so changing one doesn't reach another or the overlays.
 */
const byLayer = <Value>(read: (layer: WmsOverlayLayer) => Value): Record<string, Value> =>
  Object.fromEntries(wmsOverlayLayers.map((layer) => [layer.id, read(layer)]));

export const buildInitialWmsVisibility = () => byLayer((layer) => layer.defaultVisible);
export const buildInitialWmsOpacity = () => byLayer((layer) => layer.defaultOpacity);
/**
 * Called per layer, so no two layers share a status object.
 */
export const buildInitialWmsStatus = () =>
  byLayer((): WmsLayerStatus => ({ status: 'idle', message: 'Não testado' }));

interface ShownLayers {
  layers: readonly WmsOverlayLayer[];
  /**
   * By overlay id; an id that isn't in it counts as switched off.
   */
  visibility: Readonly<Record<string, boolean>>;
  hasBoundaries: boolean;
  hasBasemap: boolean;
}

/** Who made the reference layers that are switched on. */
export function listLayerAttributions({
  layers,
  visibility,
  hasBoundaries,
  hasBasemap,
}: ShownLayers): string[] {
  return [
    ...layers.filter(({ id }) => visibility[id]).map(({ attribution }) => attribution),
    ...(hasBoundaries ? ['© IBGE'] : []),
    ...(hasBasemap ? ['Fonte: IBGE / BC250'] : []),
  ];
}

/** What is known of a government map's service. */
export type WmsStatusCode =
  | 'idle'
  | 'testing'
  | 'available'
  | 'unavailable'
  | 'error_url'
  | 'error_layer_not_found'
  | 'error_crs_unsupported'
  | 'error_server_down'
  | 'error_invalid_response';

export interface WmsLayerStatus {
  status: WmsStatusCode;
  message: string;
  /**
   * The technical cause, such as `HTTP 404` or the layers on offer; absent when nothing more is
   * known.
   */
  detail?: string;
}

/**
 * CSS variables, so the actual colour comes from the page's styles.
 */
const red = 'var(--red)';
const amber = 'var(--amber)';

/** Before its first test a layer has no badge. */
type TestedCode = Exclude<WmsStatusCode, 'idle'>;

/**
 * The `Record` type makes the compiler ask for an entry when a code is added. `idle` is no key, so
 * callers have to rule it out before the lookup.
 */
export const wmsStatusLabels: Readonly<Record<TestedCode, string>> = {
  testing: 'Carregando',
  available: 'Visual',
  unavailable: 'Indisponível',
  error_url: 'Erro URL',
  error_layer_not_found: 'Layer ?',
  error_crs_unsupported: 'CRS ?',
  error_server_down: 'Servidor off',
  error_invalid_response: 'Resposta ?',
};

/**
 * Amber covers a running test and a layer that is merely unavailable; each `error_` code is red.
 */
export const wmsStatusColors: Readonly<Record<TestedCode, string>> = {
  testing: amber,
  available: '#4ade80',
  unavailable: amber,
  error_url: red,
  error_layer_not_found: red,
  error_crs_unsupported: red,
  error_server_down: red,
  error_invalid_response: red,
};
