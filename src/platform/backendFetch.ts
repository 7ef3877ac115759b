import { isRecord } from '../core/isRecord';

/** How the backend's client asks: mended where it would lose records, or the user's session. */
export async function fetchFromBackend(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const response = await fetch(input, { ...init, body: toStorableJson(init?.body) });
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
