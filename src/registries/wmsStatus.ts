/** What is known of a government map's service, and how the list of layers shows it. */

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
  detail?: string;
}

const red = '#f87171';
const amber = '#fbbf24';

/** Of each state; `idle` has none. */
const badges: Readonly<Record<Exclude<WmsStatusCode, 'idle'>, { label: string; color: string }>> = {
  testing: { label: 'Carregando', color: amber },
  available: { label: 'Visual', color: '#4ade80' },
  unavailable: { label: 'Indisponível', color: amber },
  error_url: { label: 'Erro URL', color: red },
  error_layer_not_found: { label: 'Layer ?', color: red },
  error_crs_unsupported: { label: 'CRS ?', color: red },
  error_server_down: { label: 'Servidor off', color: red },
  error_invalid_response: { label: 'Resposta ?', color: red },
};

/**
 * Each published map is derived from the one table of badges, so a state's label and colour can't
 * come apart: `testing` gives 'Carregando' in the first and '#fbbf24' in the second. A state added
 * to the type needs its badge there, or the table no longer compiles.
 */
const readBadges = (read: (badge: { label: string; color: string }) => string) =>
  Object.fromEntries(Object.entries(badges).map(([code, badge]) => [code, read(badge)]));

/**
 * `idle` has no badge, so looking it up gives undefined here and in the colours; the Partial type
 * makes callers handle that.
 */
export const wmsStatusLabels: Partial<Record<WmsStatusCode, string>> = readBadges(({ label }) => label);
export const wmsStatusColors: Partial<Record<WmsStatusCode, string>> = readBadges(({ color }) => color);
