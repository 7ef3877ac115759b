import { isRecord } from '../../core/checks';

/** How the backend's client asks: mended where it would lose records, the user's session, or wait for ever. */
export async function fetchFromBackend(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const response = await fetchUntilSilence(input, { ...init, body: toStorableJson(init?.body) });
  const address = input instanceof Request ? input.url : String(input);
  if (!/\/auth\/v1\/(token|signup|verify)\b/.test(address)) return response;
  const answer: unknown = await response
    .clone()
    .json()
    .catch(() => null);
  const isRenewal = address.includes('grant_type=refresh_token');
  if (isRenewal && !isAnswerToRenewal(response, answer)) return new Response(null, { status: 503 });
  return isRecord(answer) ? withoutServerTime(response, answer) : response;
}

const longestSilenceMs = 60_000;
/** What is sent gets through at 40 kbit/s at least, or not at all. */
const slowestBytesPerMs = 5;

/**
 * Gives a request up after a minute without a sign of life, however long its answer takes to arrive: a line that died
 * quietly would hold up every sync until the program is started anew.
 */
async function fetchUntilSilence(input: RequestInfo | URL, init: RequestInit): Promise<Response> {
  const silence = new AbortController();
  const { body, signal } = init;
  signal?.addEventListener('abort', () => silence.abort(signal.reason), { signal: silence.signal });
  const giveUp = () => silence.abort(new DOMException('The backend is silent.', 'TimeoutError'));
  const sendingMs = typeof body === 'string' ? body.length / slowestBytesPerMs : 0;
  let timer = setTimeout(giveUp, sendingMs + longestSilenceMs);
  const startAnew = () => {
    clearTimeout(timer);
    timer = setTimeout(giveUp, longestSilenceMs);
  };
  try {
    const response = await fetch(input, { ...init, signal: silence.signal });
    // In Chromium "204 No Content" arrives with a body, but none can be made with one.
    if (!response.body || response.status === 204) {
      clearTimeout(timer);
      return response;
    }
    startAnew();
    const watched = new TransformStream<Uint8Array, Uint8Array>({
      transform(piece, answer) {
        startAnew();
        answer.enqueue(piece);
      },
      flush: () => clearTimeout(timer),
    });
    return new Response(response.body.pipeThrough(watched), response);
  } catch (error) {
    clearTimeout(timer);
    throw error;
  }
}

/**
 * Whether an answer really accepts or refuses to renew a session. The client would sign the user out for any other
 * one too: from a backend that is asked too often, as by a whole town's phones that share one address, or from a
 * hotel's sign-in page.
 */
function isAnswerToRenewal({ ok, status }: Response, answer: unknown): boolean {
  return isRecord(answer) && (ok ? 'access_token' in answer : status < 429);
}

/**
 * Takes out the time at which a session ends, which is the server's: with a clock that is fast the session would be
 * renewed again and again, with a slow one never. Without it the client counts from how long the session lasts.
 */
function withoutServerTime(
  { status, statusText, headers }: Response,
  { expires_at: _, ...answer }: Record<string, unknown>,
): Response {
  return new Response(JSON.stringify(answer), { status, statusText, headers });
}

/**
 * The backend's database refuses a whole record for one NUL or one half of a character that was cut in two.
 * Only those stand as such escapes in JSON; an escaped backslash is stepped over.
 */
function toStorableJson(body: BodyInit | null | undefined): BodyInit | null | undefined {
  if (typeof body !== 'string') return body;
  return body.replace(/\\(?:\\|u0000|ud[89a-f]..)/g, (found) => (found === '\\\\' ? found : '\ufffd'));
}
