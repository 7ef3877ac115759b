/**
 * The settings of a build. Each can be given as an environment variable of the build (see .env.example);
 * the defaults serve a local run, where one address answers for the program, the backend and the map services.
 */
const env = import.meta.env as Record<string, string | undefined>;
const origin = typeof location === 'undefined' ? 'http://localhost:4173' : location.origin;

function address(value: string): string {
  return value.startsWith('/') ? origin + value : value;
}

export const settings = {
  /** Base address of the accounts and projects backend; empty when the build is made with "none". */
  backendUrl: env.VITE_BACKEND_URL === 'none' ? '' : address(env.VITE_BACKEND_URL || '/backend'),
  backendPublicKey: env.VITE_BACKEND_PUBLIC_KEY || 'local-public-key',
  /** Base address and access token of the satellite tile vendor. */
  satelliteTileBaseUrl: address(env.VITE_SATELLITE_TILE_BASE_URL || '/map-services/tiles'),
  satelliteTileAccessToken: env.VITE_SATELLITE_TILE_ACCESS_TOKEN || 'local-tiles',
  staticMapBaseUrl: address(env.VITE_STATIC_MAP_BASE_URL || '/map-services'),
  /** Base address of the published registry data. */
  publishedDataBaseUrl: address(env.VITE_PUBLISHED_DATA_BASE_URL || '/published-data'),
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
  supportEmail: env.VITE_SUPPORT_EMAIL || 'suporte@velunor.example',
  /** Support line, country code first, digits only. */
  supportPhone: env.VITE_SUPPORT_PHONE || '5500000000000',
  /** Base address of the chat service that the support number belongs to. */
  supportChatBaseUrl: env.VITE_SUPPORT_CHAT_BASE_URL || 'https://wa.me',
} as const;
