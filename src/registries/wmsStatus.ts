import { isTimeout, limitTime } from '../platform/limitTime';
import type { WmsLayerAddress } from './publicSources';
import { buildWmsCapabilitiesUrl, buildWmsProbeUrl } from './wmsOverlays';

type WmsStatusCode =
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

/** Badge of each state; `idle` has none. */
export const wmsStatusLabels: Partial<Record<WmsStatusCode, string>> = {
  testing: 'Carregando',
  available: 'Visual',
  unavailable: 'Indisponível',
  error_url: 'Erro URL',
  error_layer_not_found: 'Layer ?',
  error_crs_unsupported: 'CRS ?',
  error_server_down: 'Servidor off',
  error_invalid_response: 'Resposta ?',
};

export const wmsStatusColors: Partial<Record<WmsStatusCode, string>> = {
  testing: amber,
  available: '#4ade80',
  unavailable: amber,
  error_url: red,
  error_layer_not_found: red,
  error_crs_unsupported: red,
  error_server_down: red,
  error_invalid_response: red,
};

/** Of each request and of the picture. */
const wmsTestTimeoutMs = 10_000;

interface WmsCapabilities {
  layerNames: string[];
  referenceSystems: string[];
}

/** Reads the document as plain text: many services send XML that no parser takes. */
function parseWmsCapabilities(text: string): WmsCapabilities {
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
  const short = (wanted.split(':')[1] ?? wanted).toLowerCase();
  return (
    names.find((name) => name === wanted) ??
    names.find((name) => name.toLowerCase() === lower) ??
    names.find((name) => name.toLowerCase().includes(short))
  );
}

export function holdsWmsException(body: string): boolean {
  return body.includes('ServiceException') || body.includes('ExceptionText');
}

function readWmsExceptionText(body: string): string {
  const match = /<(?:\w+:)?(ServiceException|ExceptionText)(?:\s[^>]*)?>([\s\S]*?)<\/(?:\w+:)?\1>/.exec(body);
  return match?.[2]?.trim() || 'Erro WMS desconhecido';
}

/** Whether the service draws the layer; every outcome is a status. */
export async function testWmsLayer(layer: WmsLayerAddress, signal?: AbortSignal): Promise<WmsLayerStatus> {
  let capabilities: WmsCapabilities | undefined;
  try {
    const response = await fetch(buildWmsCapabilitiesUrl(layer), {
      signal: limitTime(wmsTestTimeoutMs, signal),
    });
    if (!response.ok) {
      const detail = `HTTP ${response.status} ${response.statusText}`;
      return { status: 'error_url', message: 'Servidor retornou erro', detail };
    }
    const body = await response.text();
    if (holdsWmsException(body)) {
      const detail = readWmsExceptionText(body);
      return { status: 'error_invalid_response', message: 'Servidor retornou erro WMS', detail };
    }
    capabilities = parseWmsCapabilities(body);
  } catch (error) {
    if (isTimeout(error)) {
      return { status: 'error_server_down', message: 'Servidor não respondeu (timeout)' };
    }
    if (signal?.aborted) return { status: 'unavailable', message: 'Teste cancelado' };
    // Without any answer the service may still draw: many refuse to be read by other sites' pages.
    if (!(error instanceof TypeError)) {
      return { status: 'error_server_down', message: 'Servidor inacessível', detail: String(error) };
    }
  }
  return (
    (capabilities && findCapabilityFault(layer, capabilities)) ?? probePicture(layer, !capabilities, signal)
  );
}

function findCapabilityFault(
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
  const isSupported = referenceSystems.some((name) => name.toUpperCase() === wmsSrs.toUpperCase());
  if (referenceSystems.length === 0 || isSupported) return undefined;
  return {
    status: 'error_crs_unsupported',
    message: `CRS ${wmsSrs} não suportado pelo servidor`,
    detail: `Suportados: ${referenceSystems.slice(0, 4).join(', ')}`,
  };
}

async function probePicture(
  layer: WmsLayerAddress,
  isUnread: boolean,
  signal?: AbortSignal,
): Promise<WmsLayerStatus> {
  const url = buildWmsProbeUrl(layer);
  if (await probeImageLoads(url, limitTime(wmsTestTimeoutMs, signal))) {
    const message = isUnread ? 'Camada disponível (GetCapabilities bloqueado por CORS)' : 'Camada disponível';
    return { status: 'available', message };
  }
  const exception = await readProbeException(url, signal).catch(() => undefined);
  if (exception) {
    return {
      status: 'error_invalid_response',
      message: 'Servidor retornou erro ao gerar mapa',
      detail: exception,
    };
  }
  return isUnread
    ? { status: 'unavailable', message: 'Camada indisponível (servidor CORS restrito)' }
    : {
        status: 'unavailable',
        message: 'Camada indisponível no momento',
        detail: 'GetCapabilities OK mas GetMap falhou',
      };
}

/** Loaded as the map loads its tiles: without asking whether the page may read them. */
function probeImageLoads(url: string, signal: AbortSignal): Promise<boolean> {
  const image = new Image();
  return new Promise<boolean>((resolve) => {
    image.onload = () => resolve(true);
    image.onerror = () => resolve(false);
    signal.addEventListener('abort', () => resolve(false));
    image.src = url;
  }).finally(() => {
    image.src = '';
  });
}

/** What the service says in place of a picture. */
async function readProbeException(url: string, signal?: AbortSignal): Promise<string | undefined> {
  const response = await fetch(url, { signal: limitTime(wmsTestTimeoutMs, signal) });
  const type = response.headers.get('content-type') ?? '';
  return /xml|text/.test(type) ? readWmsExceptionText(await response.text()) : undefined;
}
