/*
 * Describes the public map services and the user's own file as plain data: where each is reached,
 * how it answers, what it may be used for, and how far it can be relied on. The catalogue is built
 * once, while the module loads. Its helpers complete service paths with `serviceUrl` and take
 * label, colour and field labels of some entries from `publicLayers`, so that both registries name
 * the same areas alike. An entry is found by its id, and its `confidenceLevel` is the key to the
 * general text and badge colours in `confidenceTexts`.
 */
import type { ConfidenceLevel, ExternalLink } from '../core/publicFeature';
import { type ServiceName, serviceUrl } from '../platform/settings';
import { findPublicLayer } from './publicLayers';

/** How a source answers: with pictures alone, with the attributes under a point, or from the user's own file. */
type SourceMode = 'wms-visual' | 'wms-feature-info' | 'api-vector' | 'wfs-vector' | 'imported-vector';

/**
 * One layer of a WMS server. The drawn layer and the further layers asked at a tap share this
 * shape, so one source can spread over several servers' paths, as PRODES does with a path for each
 * biome.
 */
export interface WmsLayerAddress {
  wmsUrl: string;
  wmsLayer: string;
  /**
   * The coordinate system that a request names, and in which its box must be given. Entries
   * differ: EPSG:4326 and EPSG:4674 count in degrees, EPSG:3857 in metres, so one box can't be
   * sent to all of them unchanged.
   */
  wmsSrs: string;
}

/**
 * Which optional parts are filled follows from `sourceMode`, though the type doesn't enforce it.
 * Both WMS modes carry `visualLayerConfig`, `wms-feature-info` adds `featureInfoConfig`, and
 * `api-vector` carries `arcgisQueryConfig` instead. The `wfs-vector` and `imported-vector` entries
 * have no address, so test for the part before using it.
 */
export interface PublicSource {
  /**
   * Must be unique in the catalogue. For entries made with `publishedLayer` it must also be the id
   * of a layer in `publicLayers`.
   */
  id: string;
  label: string;
  description: string;
  sourceMode: SourceMode;
  confidenceLevel: ConfidenceLevel;
  color: string;
  /**
   * A fraction from 0, invisible, to 1, opaque; the entries range from 0.5 to 0.75, so the map
   * below shows through.
   */
  defaultOpacity: number;
  /** A tap on the map may ask it. */
  supportsClick: boolean;
  /** Its features may become a project. */
  supportsGeometry: boolean;
  /**
   * Speaks of this one source, beside the general text of its confidence level. For `funai-ti` it
   * asks to confirm the legal situation, while the text for `reference` only says not to use the
   * layer as an official perimeter.
   */
  warning: string;
  /**
   * A `pending-source` entry has texts and a colour but no address, and its `supportsClick` is
   * false: there is nothing to ask yet.
   */
  status: 'active' | 'pending-source';
  /** The service's own pictures. Its zoom counts only while `wmsOverlays` puts them on the map. */
  visualLayerConfig?: WmsLayerAddress & { minZoom: number; attribution: string };
  /** Further layers, asked after the visual one. */
  featureInfoLayers?: readonly WmsLayerAddress[];
  /**
   * The MIME type in which the answer about a point is requested. The entries that have it ask for
   * JSON, which can be read attribute by attribute.
   */
  featureInfoConfig?: { outputFormat: string };
  /** Attribute to the label shown for it. */
  displayFields?: Readonly<Record<string, string>>;
  /**
   * `layerUrl` points at a single layer, not at the service above it. In ArcGIS, `outFields` is a
   * list of attribute names separated by commas, or `*` for all of them.
   */
  arcgisQueryConfig?: { layerUrl: string; outFields: string };
  externalLinks?: readonly ExternalLink[];
}

/**
 * Turns a biome into its PRODES address: `cerrado` gives the path
 * `/geoserver/prodes-cerrado-nb/ows`. Layer name and coordinate system are the same for the biomes
 * passed here. The Amazon is written out in its entry because its layer has another name,
 * `yearly_deforestation_biome`.
 */
const biomeLayer = (biome: string): WmsLayerAddress => ({
  wmsUrl: serviceUrl('inpe', `/geoserver/prodes-${biome}-nb/ows`),
  wmsLayer: 'yearly_deforestation',
  wmsSrs: 'EPSG:4674',
});

/**
 * Builds a `visualLayerConfig` from arguments in a fixed order. `path`, `wmsLayer` and `wmsSrs`
 * are all strings, so the compiler doesn't notice when two of them are swapped. `minZoom` follows
 * the size of what is drawn: 7 for municipalities, 12 for single properties.
 */
const visualLayer = (
  service: ServiceName,
  path: string,
  wmsLayer: string,
  wmsSrs: string,
  minZoom: number,
  attribution: string,
) => ({ wmsUrl: serviceUrl(service, path), wmsLayer, wmsSrs, minZoom, attribution });

/**
 * Exported so that other modules can use the same address as the `ibama-embargo` entry. The number
 * at the end selects one layer of the ArcGIS FeatureServer.
 */
export const ibamaEmbargoLayerUrl = serviceUrl(
  'ibama',
  '/server/rest/services/SISCOM/embargos_a/FeatureServer/8',
);

/** What the map says of the same areas when it draws them from published data. */
function publishedLayer(id: string) {
  // The id has to exist in `publicLayers`. Taking fields from `undefined` would throw while the
  // catalogue is being built, so a mistyped id stops the whole module from loading instead of
  // failing at a later tap.
  const { label, color, attributeLabels } = findPublicLayer(id)!;
  // The entries spread this first, so a label or colour written further down in an entry would win
  // over the published one.
  return { id, label, color, displayFields: attributeLabels };
}

/**
 * Shared by the two entries whose status is `pending-source`.
 */
const untestedWarning =
  'Fonte WFS não validada. Endpoint, CRS e campos precisam ser confirmados antes de ativar.';

/** The services themselves, in the order in which a tap asks them. What the map draws stands in `publicLayers`. */
export const publicSourceCatalog: readonly PublicSource[] = [
  {
    id: 'car-sicar',
    label: 'CAR / SICAR',
    description: 'Cadastro Ambiental Rural — imóvel declarado',
    sourceMode: 'wms-visual',
    confidenceLevel: 'declaratory',
    color: '#22c55e',
    defaultOpacity: 0.55,
    supportsClick: false,
    supportsGeometry: false,
    warning: 'Camada declaratória ambiental. Apenas visual — não fornece geometria para documentos.',
    status: 'active',
    visualLayerConfig: visualLayer(
      'car',
      '/geoserver/wms',
      'SICAR:AREA_IMOVEL',
      'EPSG:4326',
      12,
      '© MMA / SICAR',
    ),
  },
  {
    id: 'sigef-incra',
    label: 'SIGEF / INCRA',
    description: 'Imóveis certificados — referência cadastral',
    sourceMode: 'wms-visual',
    confidenceLevel: 'certified',
    color: '#f97316',
    defaultOpacity: 0.6,
    supportsClick: false,
    supportsGeometry: false,
    warning: 'Apenas visual — referência cadastral. Para geometria vetorial, aguarde fonte WFS validada.',
    status: 'active',
    visualLayerConfig: visualLayer(
      'sigef',
      '/geo/wms/',
      'sigef:parcela_certificada',
      'EPSG:4326',
      12,
      '© INCRA / SIGEF',
    ),
  },
  {
    id: 'ibge-municipios',
    label: 'Municípios / IBGE',
    description: 'Limites municipais e estaduais',
    sourceMode: 'wms-visual',
    confidenceLevel: 'reference',
    color: '#8b5cf6',
    defaultOpacity: 0.5,
    supportsClick: false,
    supportsGeometry: false,
    warning: 'Limite administrativo de referência. Não é limite fundiário.',
    status: 'active',
    visualLayerConfig: visualLayer(
      'ibgeMaps',
      '/geoserver/wms',
      'CGEO:municipio_2022',
      'EPSG:3857',
      7,
      '© IBGE',
    ),
  },
  {
    id: 'ana-hidrografia',
    label: 'Hidrografia / ANA',
    description: "Rede hidrográfica e corpos d'água",
    sourceMode: 'wms-visual',
    confidenceLevel: 'reference',
    color: '#0ea5e9',
    defaultOpacity: 0.65,
    supportsClick: false,
    supportsGeometry: false,
    warning: 'Referência hidrográfica. Verifique APP e distâncias no levantamento.',
    status: 'active',
    visualLayerConfig: visualLayer(
      'ana',
      '/geo/wms',
      'snirh:trecho_drenagem',
      'EPSG:4326',
      10,
      '© ANA / SNIRH',
    ),
  },
  {
    ...publishedLayer('prodes-desmatamento'),
    description: 'Desmatamento PRODES/INPE — polígono anual com o ano',
    sourceMode: 'wms-feature-info',
    confidenceLevel: 'reference',
    defaultOpacity: 0.55,
    supportsClick: true,
    supportsGeometry: false,
    warning:
      'Desmatamento mapeado pelo PRODES/INPE (consolidado anual). Confira ano/escala na fonte oficial.',
    status: 'active',
    visualLayerConfig: visualLayer(
      'inpe',
      '/geoserver/prodes-amazon-nb/ows',
      'yearly_deforestation_biome',
      'EPSG:4674',
      9,
      '© INPE / PRODES',
    ),
    featureInfoLayers: ['cerrado', 'caatinga', 'pampa', 'pantanal'].map(biomeLayer),
    featureInfoConfig: { outputFormat: 'application/json' },
  },
  {
    ...publishedLayer('icmbio-uc'),
    description: 'Unidades de Conservação federais (ICMBio)',
    sourceMode: 'wms-feature-info',
    confidenceLevel: 'reference',
    defaultOpacity: 0.55,
    supportsClick: true,
    supportsGeometry: false,
    warning: 'Unidade de Conservação federal (ICMBio). Confirme limites e categoria na fonte oficial.',
    status: 'active',
    visualLayerConfig: visualLayer(
      'inde',
      '/geoserver/ICMBio/wms',
      'ICMBio:limiteucsfederais_a',
      'EPSG:4326',
      10,
      '© ICMBio / INDE',
    ),
    featureInfoConfig: { outputFormat: 'application/json' },
  },
  {
    ...publishedLayer('funai-ti'),
    description: 'Terras Indígenas — polígonos (FUNAI / CMR)',
    sourceMode: 'wms-feature-info',
    confidenceLevel: 'reference',
    defaultOpacity: 0.55,
    supportsClick: true,
    supportsGeometry: false,
    warning: 'Terra Indígena (FUNAI). Confirme a situação jurídica na fonte oficial.',
    status: 'active',
    visualLayerConfig: visualLayer(
      'funai',
      '/geoserver/ows',
      'CMR-PUBLICO:lim_terra_indigena_a',
      'EPSG:4326',
      10,
      '© FUNAI / CMR',
    ),
    featureInfoConfig: { outputFormat: 'application/json' },
  },
  {
    ...publishedLayer('ibama-embargo'),
    description: 'Áreas embargadas pelo IBAMA (TAD / auto de infração)',
    sourceMode: 'api-vector',
    confidenceLevel: 'reference',
    defaultOpacity: 0.55,
    supportsClick: true,
    supportsGeometry: false,
    warning: 'Área embargada pelo IBAMA. Dados públicos de fiscalização — confirme na consulta oficial.',
    status: 'active',
    arcgisQueryConfig: { layerUrl: ibamaEmbargoLayerUrl, outFields: '*' },
    externalLinks: [
      {
        label: 'Consultar áreas embargadas (IBAMA)',
        url: 'https://servicos.ibama.gov.br/ctf/publico/areasembargadas/',
      },
    ],
  },
  {
    id: 'sigef-wfs-future',
    label: 'SIGEF WFS (pendente)',
    description: 'Geometria vetorial certificada INCRA/SIGEF — endpoint não validado',
    sourceMode: 'wfs-vector',
    confidenceLevel: 'certified',
    color: '#fb923c',
    defaultOpacity: 0.7,
    supportsClick: false,
    supportsGeometry: false,
    warning: untestedWarning,
    status: 'pending-source',
  },
  {
    id: 'car-wfs-future',
    label: 'CAR WFS (pendente)',
    description: 'Geometria vetorial declaratória CAR/SICAR — endpoint não validado',
    sourceMode: 'wfs-vector',
    confidenceLevel: 'declaratory',
    color: '#4ade80',
    defaultOpacity: 0.6,
    supportsClick: false,
    supportsGeometry: false,
    warning: untestedWarning,
    status: 'pending-source',
  },
  {
    id: 'imported-vector',
    label: 'Arquivo importado',
    description: 'GeoJSON ou KML importado pelo usuário',
    sourceMode: 'imported-vector',
    confidenceLevel: 'user',
    color: '#c4b5fd',
    defaultOpacity: 0.75,
    supportsClick: true,
    supportsGeometry: true,
    warning: 'Arquivo fornecido pelo usuário. Confiabilidade depende da fonte original.',
    status: 'active',
  },
];

/**
 * Searches in catalogue order and returns the first match, so the second of two equal ids could
 * not be reached. An unknown id gives `undefined`, which the caller has to handle.
 */
export function findPublicSource(id: string): PublicSource | undefined {
  return publicSourceCatalog.find((source) => source.id === id);
}

interface ConfidenceText {
  label: string;
  badgeColor: string;
  /**
   * The same colour as `badgeColor` at a tenth of its opacity: `#4ade80` is 74, 222, 128, hence
   * `rgba(74,222,128,0.10)`. The two are written separately, so change them together.
   */
  badgeBackground: string;
  text: string;
}

/**
 * Keyed by the whole `ConfidenceLevel` type: a level added there doesn't compile until it has its
 * texts here. That covers levels no catalogue entry carries, such as `estimated`.
 */
export const confidenceTexts: Readonly<Record<ConfidenceLevel, ConfidenceText>> = {
  certified: {
    label: 'Certificado',
    badgeColor: '#4ade80',
    badgeBackground: 'rgba(74,222,128,0.10)',
    text: 'Geometria de fonte pública/certificada. Confira a situação atual e a responsabilidade técnica.',
  },
  declaratory: {
    label: 'Declaratório',
    badgeColor: '#fbbf24',
    badgeBackground: 'rgba(251,191,36,0.10)',
    text: 'Geometria declaratória. Não substitui levantamento GNSS/RTK.',
  },
  reference: {
    label: 'Referência',
    badgeColor: '#93c5fd',
    badgeBackground: 'rgba(147,197,253,0.10)',
    text: 'Camada de referência. Não usar como perímetro oficial.',
  },
  user: {
    label: 'Arquivo do usuário',
    badgeColor: '#c4b5fd',
    badgeBackground: 'rgba(196,181,253,0.10)',
    text: 'Arquivo fornecido pelo usuário. Confiabilidade depende da fonte.',
  },
  estimated: {
    label: 'Estimativa',
    badgeColor: '#f87171',
    badgeBackground: 'rgba(248,113,113,0.10)',
    text: 'Estimativa geométrica. Use apenas como croqui inicial.',
  },
};
