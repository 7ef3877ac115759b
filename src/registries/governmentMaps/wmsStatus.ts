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

const red = 'var(--red)';
const amber = 'var(--amber)';

/** Before its first test a layer has no badge. */
type TestedCode = Exclude<WmsStatusCode, 'idle'>;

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
