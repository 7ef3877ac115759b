import { defaultSupportEmail } from './contacts';

/**
 * The settings of a build. Each can be given as an environment variable of the build (see .env.example);
 * the defaults serve a local run, where one address answers for the program, the backend and the map services.
 */
const env = import.meta.env as Record<string, string | undefined>;
const origin = typeof location === 'undefined' ? 'http://localhost:4173' : location.origin;

function address(value: string): string {
  return value.startsWith('/') ? origin + value : value;
}

/**
 * The outside services by name, each with the address of its host; paths belong to the code that asks.
 * A local run asks the stand-in world instead, which answers for `nominatim` at "<world>/nominatim" and so on.
 */
const serviceHosts = {
  /** OpenStreetMap's place search: /search */
  nominatim: 'https://nominatim.openstreetmap.org',
  /** Terrain heights in the Terrarium encoding: /elevation-tiles-prod/terrarium/… */
  terrain: 'https://s3.amazonaws.com',
  /** Maps of the rural environmental registry: /geoserver/wms */
  car: 'https://geoserver.car.gov.br',
  /** Maps of certified parcels: /geo/wms/ */
  sigef: 'https://sigef.incra.gov.br',
  /** IBGE's maps: /geoserver/wms */
  ibgeMaps: 'https://geoservicos.ibge.gov.br',
  /** IBGE's boundaries and names of places: /api/v3/malhas, /api/v1/localidades */
  ibgeData: 'https://servicodados.ibge.gov.br',
  /** Rivers of the national water agency: /geo/wms */
  ana: 'https://www.snirh.gov.br',
  /** Deforestation and fires: /geoserver/…, /queimadas/geoserver/ows */
  inpe: 'https://terrabrasilis.dpi.inpe.br',
  /** Federal conservation units: /geoserver/ICMBio/wms */
  inde: 'https://geoservicos.inde.gov.br',
  /** Indigenous lands: /geoserver/ows */
  funai: 'https://cmr.funai.gov.br',
  /** Embargoed areas: /server/rest/services/SISCOM/…, /server/services/SISCOM/… */
  ibama: 'https://pamgia.ibama.gov.br',
  /** Mining processes: /arcgis/rest/services/SIGMINE/… */
  anm: 'https://geo.anm.gov.br',
  /** Daily weather: /api/temporal/daily/point */
  nasaPower: 'https://power.larc.nasa.gov',
  /** Soil texture and class: /soilgrids/v2.0/… */
  soilGrids: 'https://rest.isric.org',
  /** Agricultural aptitude: /geoserver/ows */
  embrapa: 'https://geoinfo.dados.embrapa.br',
  /** Vegetation index in time: /bdc/wtss/v4/… */
  brazilDataCube: 'https://data.inpe.br',
  /** Validated deforestation alerts: /api/v2/graphql */
  mapbiomas: 'https://plataforma.alerta.mapbiomas.org',
  /** List of the old imagery's releases: /config.maptiles.arcgis.com/waybackconfig.json */
  waybackCatalogue: 'https://s3-us-west-2.amazonaws.com',
  /** Who supplied a release: /sharing/rest/content/items */
  arcgisItems: 'https://www.arcgis.com',
  /** Landsat mosaics of single years: /wmts/epsg3857/best */
  gibs: 'https://gibs.earthdata.nasa.gov',
} as const;

type ServiceName = keyof typeof serviceHosts;

/** "none" asks the real services. */
const standInWorldUrl =
  env.VITE_STAND_IN_WORLD_URL === 'none' ? '' : address(env.VITE_STAND_IN_WORLD_URL || '/world');

/**
 * Addresses of this build, written "nominatim=https://… ibama/server/rest/…/8=https://…": of a host, or of one path where
 * a service has moved it. The longest name comes first.
 */
const ownAddresses = (env.VITE_SERVICE_HOSTS ?? '')
  .split(/\s+/)
  .filter((entry) => entry.includes('='))
  .map((entry) => [entry.slice(0, entry.indexOf('=')), entry.slice(entry.indexOf('=') + 1)] as const)
  .sort(([a], [b]) => b.length - a.length);

/** The address of a service's resource; the path begins with "/". */
export function serviceUrl(name: ServiceName, path: string): string {
  const asked = name + path;
  const own = ownAddresses.find(
    ([from]) => asked === from || asked.startsWith(/\/$/.test(from) ? from : `${from}/`),
  );
  if (own) return own[1] + asked.slice(own[0].length);
  return (standInWorldUrl ? `${standInWorldUrl}/${name}` : serviceHosts[name]) + path;
}

export const settings = {
  /** Base address of the accounts and projects backend; empty when the build is made with "none". */
  backendUrl: env.VITE_BACKEND_URL === 'none' ? '' : address(env.VITE_BACKEND_URL || '/backend'),
  backendPublicKey: env.VITE_BACKEND_PUBLIC_KEY || 'local-public-key',
  /** Base address and access token of the satellite tile vendor. */
  satelliteTileBaseUrl: address(
    env.VITE_SATELLITE_TILE_BASE_URL ||
      (standInWorldUrl ? `${standInWorldUrl}/satellite` : 'https://api.mapbox.com'),
  ),
  satelliteTileAccessToken: env.VITE_SATELLITE_TILE_ACCESS_TOKEN || 'local-tiles',
  staticMapBaseUrl: address(env.VITE_STATIC_MAP_BASE_URL || `${standInWorldUrl}/staticMap`),
  /** Base address of the published registry data. */
  publishedDataBaseUrl: address(env.VITE_PUBLISHED_DATA_BASE_URL || `${standInWorldUrl}/publishedData`),
  /** Icon of the vertices in exported KML files, as a globe viewer loads it. */
  kmlVertexIconUrl:
    env.VITE_KML_VERTEX_ICON_URL || 'https://maps.google.com/mapfiles/kml/paddle/blu-circle.png',
  /** Base address of the academy's media files, ending in "/"; empty while there are none. */
  academyMediaBaseUrl: env.VITE_ACADEMY_MEDIA_BASE_URL || '',
  /** Address that counts one page view of the web application each time it is asked for; empty for none. */
  pageCounterUrl: env.VITE_PAGE_COUNTER_URL || '',
  /** The program's own address, used in account e-mails. */
  siteUrl: address(env.VITE_SITE_URL || '/'),
  /** Base address of the public web pages (privacy, account deletion). */
  publicSiteUrl: address(env.VITE_PUBLIC_SITE_URL || '/'),
  supportEmail: env.VITE_SUPPORT_EMAIL || defaultSupportEmail,
  /** Support line, country code first, digits only. */
  supportPhone: env.VITE_SUPPORT_PHONE || '5500000000000',
  /** Base address of the chat service that the support number belongs to. */
  supportChatBaseUrl: env.VITE_SUPPORT_CHAT_BASE_URL || 'https://wa.me',
} as const;

export const appVersion = '2.12.3';
