/*
 * Finds out whether a WMS service can draw a layer and words the outcome for the user. It first
 * reads the service's capabilities, and a fault found there ends the test. Otherwise a small
 * picture is loaded, which also settles the case of a service that scripts may not read. Only when
 * that picture fails is its address fetched once more, to learn the reason. The caller's signal
 * goes along into each step.
 */
import { isTimeout, limitTime } from '../../platform/network/limitTime';
import type { WmsLayerAddress } from './publicSources';
import type { WmsLayerStatus, WmsStatusCode } from './wmsOverlays';
import { buildWmsCapabilitiesUrl, buildWmsProbeUrl } from './wmsRequests';

/** Of each request and of the picture. */
const wmsTestTimeoutMs = 10_000;

/** Whether the service draws the layer; every outcome is a status. */
export async function testWmsLayer(layer: WmsLayerAddress, signal?: AbortSignal): Promise<WmsLayerStatus> {
  const answer = await askForCapabilities(layer, signal);
  if (answer.type === 'fault') return answer.status;
  // `false` for a hidden service and `undefined` for a faultless one both fall through to the
  // picture.
  const fault = answer.type === 'read' && findCapabilityFault(layer, answer.capabilities);
  return fault || probePicture(layer, answer.type, signal);
}

/** `hidden`: many services refuse to be read by other sites' pages, and draw all the same. */
type CapabilitiesAnswer =
  | { type: 'read'; capabilities: WmsCapabilities }
  | { type: 'hidden' }
  | { type: 'fault'; status: WmsLayerStatus };

async function askForCapabilities(layer: WmsLayerAddress, signal?: AbortSignal): Promise<CapabilitiesAnswer> {
  // `detail` is left out, not set to `undefined`, when there is none, so the status has no empty
  // key.
  const fail = (status: WmsStatusCode, message: string, detail?: string): CapabilitiesAnswer => ({
    type: 'fault',
    status: { status, message, ...(detail !== undefined && { detail }) },
  });
  try {
    const response = await fetch(buildWmsCapabilitiesUrl(layer), {
      signal: limitTime(wmsTestTimeoutMs, signal),
    });
    // `fetch` doesn't reject on an HTTP error, so a 404 has to be caught here.
    if (!response.ok) {
      return fail('error_url', 'Servidor retornou erro', `HTTP ${response.status} ${response.statusText}`);
    }
    const body = await response.text();
    // WMS errors often come with HTTP 200. Parsed as capabilities, such a body would list no
    // layers and be reported as a missing layer.
    if (holdsWmsException(body)) {
      return fail('error_invalid_response', 'Servidor retornou erro WMS', readWmsExceptionText(body));
    }
    return { type: 'read', capabilities: parseWmsCapabilities(body) };
  } catch (error) {
    // The order matters: a timeout and a cancelled test are ruled out before the error's type is
    // looked at.
    if (isTimeout(error)) return fail('error_server_down', 'Servidor não respondeu (timeout)');
    if (signal?.aborted) return fail('unavailable', 'Teste cancelado');
    // Browsers report a CORS refusal and an unreachable host with the same `TypeError`, so the
    // picture has to decide between them.
    if (error instanceof TypeError) return { type: 'hidden' };
    return fail('error_server_down', 'Servidor inacessível', String(error));
  }
}

/** What is said of a picture that came, or didn't, by what is known of the service. */
const pictureTexts = {
  read: {
    drawn: { message: 'Camada disponível' },
    missing: {
      message: 'Camada indisponível no momento',
      detail: 'GetCapabilities OK mas GetMap falhou',
    },
  },
  hidden: {
    drawn: { message: 'Camada disponível (GetCapabilities bloqueado por CORS)' },
    missing: { message: 'Camada indisponível (servidor CORS restrito)' },
  },
};

async function probePicture(
  layer: WmsLayerAddress,
  known: keyof typeof pictureTexts,
  signal?: AbortSignal,
): Promise<WmsLayerStatus> {
  const url = buildWmsProbeUrl(layer);
  const { drawn, missing } = pictureTexts[known];
  if (await probeImageLoads(url, limitTime(wmsTestTimeoutMs, signal))) {
    return { status: 'available', ...drawn };
  }
  // This fetch needs the permission that the picture didn't, so it may well be refused. That costs
  // only the explanation, and the layer counts as `unavailable`.
  const exception = await readProbeException(url, signal).catch(() => undefined);
  if (!exception) return { status: 'unavailable', ...missing };
  return {
    status: 'error_invalid_response',
    message: 'Servidor retornou erro ao gerar mapa',
    detail: exception,
  };
}

/** Loaded as the map loads its tiles: without asking whether the page may read them. */
function probeImageLoads(url: string, signal: AbortSignal): Promise<boolean> {
  const image = new Image();
  return new Promise<boolean>((resolve) => {
    // Whichever of the three comes first settles the promise; later calls change nothing.
    image.onload = () => resolve(true);
    image.onerror = () => resolve(false);
    // Running out of time counts as a missing picture and doesn't throw.
    signal.addEventListener('abort', () => resolve(false));
    image.src = url;
  }).finally(() => {
    // Lets go of a download that is still running after a timeout.
    image.src = '';
  });
}

/** What the service says in place of a picture. */
async function readProbeException(url: string, signal?: AbortSignal): Promise<string | undefined> {
  const response = await fetch(url, { signal: limitTime(wmsTestTimeoutMs, signal) });
  const type = response.headers.get('content-type') ?? '';
  // An error type such as `application/vnd.ogc.se_xml` passes, `image/png` doesn't. A missing type
  // counts as no explanation.
  return /xml|text/.test(type) ? readWmsExceptionText(await response.text()) : undefined;
}

/**
 * Both lists cover the whole document, with no record of which layer offers which reference
 * system.
 */
export interface WmsCapabilities {
  layerNames: string[];
  referenceSystems: string[];
}

/** Reads the document as plain text: many services send XML that no parser takes. */
export function parseWmsCapabilities(text: string): WmsCapabilities {
  // The `Set` drops repeats and keeps the order of first appearance, which is the order the
  // messages list them in.
  const listTexts = (pattern: RegExp) => [
    ...new Set([...text.matchAll(pattern)].map(([, inner]) => inner!.trim())),
  ];
  // The service has a `Name` of its own, such as `OGC:WMS`, which must not pass for a layer.
  return {
    layerNames: listTexts(/<Name(?:\s[^>]*)?>([^<]*)<\/Name>/g).filter(
      (name) => name && !name.startsWith('OGC:') && name !== 'WMS' && name !== 'WFS',
    ),
    referenceSystems: listTexts(/<(?:SRS|CRS)>([^<]*)<\/(?:SRS|CRS)>/g),
  };
}

/**
 * Goes from strict to loose, so an exact name wins over a similar one listed earlier. The last
 * pass drops the group: `snirh:trecho_drenagem` finds `x:trecho_drenagem_2`.
 */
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

export function readWmsExceptionText(body: string): string {
  // The tag name must end at a space or `>`, so the enclosing `ServiceExceptionReport` isn't taken
  // for the message. `\1` asks for a closing tag of the same name.
  const match = /<(?:\w+:)?(ServiceException|ExceptionText)(?:\s[^>]*)?>([\s\S]*?)<\/(?:\w+:)?\1>/.exec(body);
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
  // A service that lists no systems at all gets the benefit of the doubt.
  const isSupported = referenceSystems.some((name) => name.toUpperCase() === wmsSrs.toUpperCase());
  if (referenceSystems.length === 0 || isSupported) return undefined;
  return {
    status: 'error_crs_unsupported',
    message: `CRS ${wmsSrs} não suportado pelo servidor`,
    detail: `Suportados: ${referenceSystems.slice(0, 4).join(', ')}`,
  };
}
