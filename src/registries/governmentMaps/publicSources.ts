/*
 * Catalogues the Brazilian map services that can be drawn or asked, each as one record of display
 * facts joined to the way it is reached. The `sourceMode` tag decides which config an entry must
 * carry, so code that checks it knows whether it holds a picture, a WMS that answers for a point,
 * an ArcGIS layer or nothing to ask. Entries that are also drawn from published data take label,
 * colour and attribute labels from `publicLayers`, so that both show the same. The list is built
 * once as the module loads, and `findPublicSource` looks it up by id.
 */
import type { ConfidenceLevel, ExternalLink } from '../../core/earth/publicFeature';
import { serviceUrl } from '../../platform/settings';
import { findPublicLayer } from '../publicLayers';

export interface WmsLayerAddress {
  /**
   * The address without the WMS parameters. It may already hold a query, since `addQuery` then
   * goes on with `&` instead of `?`.
   */
  wmsUrl: string;
  /**
   * Sent as written in `LAYERS`. When the service is tested, the part after the colon can be
   * enough for a match: `trecho_drenagem` for `snirh:trecho_drenagem`.
   */
  wmsLayer: string;
  /**
   * Also decides the units of the requested box: metres for `EPSG:3857`, degrees for anything
   * else. Another system in metres would need a case of its own in `describeTileBox`.
   */
  wmsSrs: string;
}

/** A service's own pictures. Their zoom counts only while `wmsOverlays` puts them on the map. */
interface VisualLayer extends WmsLayerAddress {
  minZoom: number;
  /**
   * Listed on the map by `listLayerAttributions` while the overlay is switched on.
   */
  attribution: string;
}

interface SourceFacts {
  /**
   * Has to be unique, as a lookup returns the first match. It also begins the id of each feature
   * built from the source, and `wmsOverlays` refers to it by literal text.
   */
  id: string;
  label: string;
  description: string;
  confidenceLevel: ConfidenceLevel;
  color: string;
  /**
   * A fraction of 1; the entries below lie between 0.5 and 0.75.
   */
  defaultOpacity: number;
  /** Its features may become a project. */
  supportsGeometry: boolean;
  /**
   * Shown text, in Portuguese. It goes into every feature built from the source, and into the
   * overlay unless that brings its own wording.
   */
  warning: string;
  /**
   * Optional here so that it can be read from a source of any mode. The two WMS variants below
   * make it required again through the intersection in `PublicSource`.
   */
  visualLayerConfig?: VisualLayer;
  /** Attribute to the label shown for it. */
  displayFields?: Readonly<Record<string, string>>;
  /**
   * Read-only because the catalogue is shared; `buildSourceFeature` gives each feature its own
   * copy of the list.
   */
  externalLinks?: readonly ExternalLink[];
}

/**
 * Drawn and no more: the variant has no config for asking about a point.
 */
interface PictureSource {
  sourceMode: 'wms-visual';
  visualLayerConfig: VisualLayer;
}

/** A map service that tells the attributes of what lies under a point. */
export interface FeatureInfoSource {
  sourceMode: 'wms-feature-info';
  visualLayerConfig: VisualLayer;
  /** Further layers, asked after the visual one. */
  featureInfoLayers?: readonly WmsLayerAddress[];
  featureInfoConfig: { outputFormat: string };
}

/** A database that can be asked by place. */
export interface ArcgisSource {
  sourceMode: 'api-vector';
  /**
   * `*` in `outFields` is the ArcGIS way to ask for every field, so choosing what may be shown is
   * left to the step that builds the feature.
   */
  arcgisQueryConfig: { layerUrl: string; outFields: string };
}

/** Nobody is asked: the service is still to be tried, or it is the user's own file. */
interface SilentSource {
  sourceMode: 'wfs-vector' | 'imported-vector';
}

/**
 * The facts are common and the union adds the part that differs. A check such as
 * `source.sourceMode === 'api-vector'` narrows the type, after which `arcgisQueryConfig` can be
 * read without an assertion. A new mode needs a variant here before an entry can use it.
 */
export type PublicSource = SourceFacts & (PictureSource | FeatureInfoSource | ArcgisSource | SilentSource);

/**
 * The biome picks the workspace in the path, so the layer name stays the same: `cerrado` gives
 * `/geoserver/prodes-cerrado-nb/ows`. The Amazon isn't built here, because its layer has another
 * name and already stands as the visual layer of the PRODES entry.
 */
const biomeLayer = (biome: string): WmsLayerAddress => ({
  wmsUrl: serviceUrl('inpe', `/geoserver/prodes-${biome}-nb/ows`),
  wmsLayer: 'yearly_deforestation',
  wmsSrs: 'EPSG:4674',
});

/**
 * The vector layer that the `ibama-embargo` entry queries. The picture of the same areas has its
 * own path in `wmsOverlays`, so a move of the service touches both.
 */
export const ibamaEmbargoLayerUrl = serviceUrl(
  'ibama',
  '/server/rest/services/SISCOM/embargos_a/FeatureServer/8',
);

/** What the map says of the same areas when it draws them from published data. */
function publishedLayer(id: string) {
  // The assertion makes a wrong id fail early: if the lookup gives `undefined`, the destructuring
  // throws while the module loads, not at the first tap.
  const { label, color, attributeLabels } = findPublicLayer(id)!;
  // `attributeLabels` is renamed to `displayFields`, which limits what a feature shows:
  // `buildSourceFeature` then takes just these attributes, under these labels, and doesn't fall
  // back to its general choice of public ones.
  return { id, label, color, displayFields: attributeLabels };
}

/**
 * Shared by the two `wfs-vector` entries, which have no address to ask yet.
 */
const untestedWarning =
  'Fonte WFS não validada. Endpoint, CRS e campos precisam ser confirmados antes de ativar.';

/**
 * `as const` keeps `sourceMode` the literal `'wms-visual'`; widened to `string` it would no longer
 * fit the union. Entries spread this first, so a field they write themselves wins.
 */
const pictureOnly = {
  sourceMode: 'wms-visual',
  supportsGeometry: false,
} as const;

/** Its attributes can be asked for, and its outline is none to build on. */
const clickableReference = {
  confidenceLevel: 'reference',
  defaultOpacity: 0.55,
  supportsGeometry: false,
} as const;

/** The services themselves, in the order in which a tap asks them. What the map draws stands in `publicLayers`. */
export const publicSourceCatalog: readonly PublicSource[] = [
  {
    ...pictureOnly,
    id: 'car-sicar',
    label: 'CAR / SICAR',
    description: 'Cadastro Ambiental Rural — imóvel declarado',
    confidenceLevel: 'declaratory',
    color: '#22c55e',
    defaultOpacity: 0.55,
    warning: 'Camada declaratória ambiental. Apenas visual — não fornece geometria para documentos.',
    visualLayerConfig: {
      wmsUrl: serviceUrl('car', '/geoserver/wms'),
      wmsLayer: 'SICAR:AREA_IMOVEL',
      wmsSrs: 'EPSG:4326',
      minZoom: 12,
      attribution: '© MMA / SICAR',
    },
  },
  {
    ...pictureOnly,
    id: 'sigef-incra',
    label: 'SIGEF / INCRA',
    description: 'Imóveis certificados — referência cadastral',
    confidenceLevel: 'certified',
    color: '#f97316',
    defaultOpacity: 0.6,
    warning: 'Apenas visual — referência cadastral. Para geometria vetorial, aguarde fonte WFS validada.',
    visualLayerConfig: {
      wmsUrl: serviceUrl('sigef', '/geo/wms/'),
      wmsLayer: 'sigef:parcela_certificada',
      wmsSrs: 'EPSG:4326',
      minZoom: 12,
      attribution: '© INCRA / SIGEF',
    },
  },
  {
    ...pictureOnly,
    id: 'ibge-municipios',
    label: 'Municípios / IBGE',
    description: 'Limites municipais e estaduais',
    confidenceLevel: 'reference',
    color: '#8b5cf6',
    defaultOpacity: 0.5,
    warning: 'Limite administrativo de referência. Não é limite fundiário.',
    visualLayerConfig: {
      wmsUrl: serviceUrl('ibgeMaps', '/geoserver/wms'),
      wmsLayer: 'CGEO:municipio_2022',
      wmsSrs: 'EPSG:3857',
      minZoom: 7,
      attribution: '© IBGE',
    },
  },
  {
    ...pictureOnly,
    id: 'ana-hidrografia',
    label: 'Hidrografia / ANA',
    description: "Rede hidrográfica e corpos d'água",
    confidenceLevel: 'reference',
    color: '#0ea5e9',
    defaultOpacity: 0.65,
    warning: 'Referência hidrográfica. Verifique APP e distâncias no levantamento.',
    visualLayerConfig: {
      wmsUrl: serviceUrl('ana', '/geo/wms'),
      wmsLayer: 'snirh:trecho_drenagem',
      wmsSrs: 'EPSG:4326',
      minZoom: 10,
      attribution: '© ANA / SNIRH',
    },
  },
  {
    ...clickableReference,
    ...publishedLayer('prodes-desmatamento'),
    description: 'Desmatamento PRODES/INPE — polígono anual com o ano',
    sourceMode: 'wms-feature-info',
    warning:
      'Desmatamento mapeado pelo PRODES/INPE (consolidado anual). Confira ano/escala na fonte oficial.',
    visualLayerConfig: {
      wmsUrl: serviceUrl('inpe', '/geoserver/prodes-amazon-nb/ows'),
      wmsLayer: 'yearly_deforestation_biome',
      wmsSrs: 'EPSG:4674',
      minZoom: 9,
      attribution: '© INPE / PRODES',
    },
    featureInfoLayers: ['cerrado', 'caatinga', 'pampa', 'pantanal'].map(biomeLayer),
    featureInfoConfig: { outputFormat: 'application/json' },
  },
  {
    ...clickableReference,
    ...publishedLayer('icmbio-uc'),
    description: 'Unidades de Conservação federais (ICMBio)',
    sourceMode: 'wms-feature-info',
    warning: 'Unidade de Conservação federal (ICMBio). Confirme limites e categoria na fonte oficial.',
    visualLayerConfig: {
      wmsUrl: serviceUrl('inde', '/geoserver/ICMBio/wms'),
      wmsLayer: 'ICMBio:limiteucsfederais_a',
      wmsSrs: 'EPSG:4326',
      minZoom: 10,
      attribution: '© ICMBio / INDE',
    },
    featureInfoConfig: { outputFormat: 'application/json' },
  },
  {
    ...clickableReference,
    ...publishedLayer('funai-ti'),
    description: 'Terras Indígenas — polígonos (FUNAI / CMR)',
    sourceMode: 'wms-feature-info',
    warning: 'Terra Indígena (FUNAI). Confirme a situação jurídica na fonte oficial.',
    visualLayerConfig: {
      wmsUrl: serviceUrl('funai', '/geoserver/ows'),
      wmsLayer: 'CMR-PUBLICO:lim_terra_indigena_a',
      wmsSrs: 'EPSG:4326',
      minZoom: 10,
      attribution: '© FUNAI / CMR',
    },
    featureInfoConfig: { outputFormat: 'application/json' },
  },
  {
    ...clickableReference,
    ...publishedLayer('ibama-embargo'),
    description: 'Áreas embargadas pelo IBAMA (TAD / auto de infração)',
    sourceMode: 'api-vector',
    warning: 'Área embargada pelo IBAMA. Dados públicos de fiscalização — confirme na consulta oficial.',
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
    supportsGeometry: false,
    warning: untestedWarning,
  },
  {
    id: 'car-wfs-future',
    label: 'CAR WFS (pendente)',
    description: 'Geometria vetorial declaratória CAR/SICAR — endpoint não validado',
    sourceMode: 'wfs-vector',
    confidenceLevel: 'declaratory',
    color: '#4ade80',
    defaultOpacity: 0.6,
    supportsGeometry: false,
    warning: untestedWarning,
  },
  {
    id: 'imported-vector',
    label: 'Arquivo importado',
    description: 'GeoJSON ou KML importado pelo usuário',
    sourceMode: 'imported-vector',
    confidenceLevel: 'user',
    color: '#c4b5fd',
    defaultOpacity: 0.75,
    supportsGeometry: true,
    warning: 'Arquivo fornecido pelo usuário. Confiabilidade depende da fonte original.',
  },
];

/**
 * Gives `undefined` for an id that isn't in the catalogue, so callers with an id from elsewhere
 * have to handle that.
 */
export function findPublicSource(id: string): PublicSource | undefined {
  return publicSourceCatalog.find((source) => source.id === id);
}
