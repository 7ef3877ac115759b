/*
 * Runs the error log over an in-memory store, a mocked backend and a network switch, and checks
 * what is queued, what is sent and what stays. Each test starts offline with an empty store, so
 * the flush that logClientError itself starts leaves the entries in place until the test goes
 * online.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MemoryStorage } from '../store/memoryStorage.testkit';
import type { ClientErrorEntry } from './errorLog';

const rpc = vi.fn();
const getBackend = vi.fn(async () => ({ rpc }));
// This call is hoisted above the constants, but its factory runs when restart() imports the log,
// and by then getBackend is set. A static import of the log would run it too early.
vi.mock('../backend/backend', () => ({ hasBackend: () => true, getBackend }));

const queueKey = 'velunor:errlog:v1';
let online = false;
const queued = (): ClientErrorEntry[] => JSON.parse(localStorage.getItem(queueKey) ?? '[]');

/** A new run of the program: what was in memory is gone, the device's store stays. */
async function restart() {
  vi.resetModules();
  return import('./errorLog');
}

beforeEach(() => {
  online = false;
  vi.stubGlobal('localStorage', new MemoryStorage());
  vi.stubGlobal('navigator', {
    userAgent: 'Mozilla/5.0 (Linux; Android 14; wv) Teste',
    get onLine() {
      return online;
    },
  });
  rpc.mockReset().mockResolvedValue({ error: null });
  getBackend.mockClear();
});

afterEach(() => vi.unstubAllGlobals());

test('an entry holds the cut message and stack and the trail that led to it', async () => {
  const log = await restart();
  // With the long step after them these make 32, of which the last 30 stay, so step 3 leads. The
  // long one is cut to 80 characters: 8 of time, a space and 71 of text.
  for (let step = 1; step <= 31; step += 1) log.addBreadcrumb(`step:${step}`);
  log.addBreadcrumb('x'.repeat(100));
  log.logClientError('m'.repeat(600), 's'.repeat(5000));
  log.logClientError(undefined);
  const [entry, empty] = queued();
  expect(entry).toMatchObject({ version: '2.12.3', message: 'm'.repeat(500), stack: 's'.repeat(4000) });
  expect(entry?.platform).toBe('apk · Mozilla/5.0 (Linux; Android 14; wv) Teste');
  expect(entry?.trace).toHaveLength(30);
  expect(entry?.trace[0]).toMatch(/^\d\d:\d\d:\d\d step:3$/);
  expect(entry?.trace[29]?.slice(8)).toBe(` ${'x'.repeat(71)}`);
  expect(empty?.message).toBe('erro sem mensagem');
});

test('a repeated error is queued once a run, and the newest twenty are kept', async () => {
  let log = await restart();
  const head = 'h'.repeat(120);
  log.logClientError(`${head} primeira`);
  log.logClientError(`${head} segunda`);
  expect(queued()).toHaveLength(1);
  // Both messages share their first 120 characters, so one was queued. The new run has forgotten
  // which beginnings it logged and queues the message again.
  log = await restart();
  log.logClientError(`${head} primeira`);
  expect(queued()).toHaveLength(2);
  for (let index = 0; index < 20; index += 1) log.logClientError(`erro ${index}`);
  expect(queued().map((entry) => entry.message)).toEqual(
    Array.from({ length: 20 }, (_, index) => `erro ${index}`),
  );
});

test('nothing is loaded without a network or without an entry', async () => {
  const log = await restart();
  log.logClientError('sem rede');
  await log.flushClientErrors();
  // The first flush stopped at the missing network, this second one stops at the empty queue; the
  // backend is fetched behind both checks.
  localStorage.clear();
  online = true;
  await log.flushClientErrors();
  expect(getBackend).not.toHaveBeenCalled();
});

test('entries leave oldest first, an error stops the send, and what comes meanwhile goes too', async () => {
  const log = await restart();
  for (const message of ['um', 'dois', 'três']) log.logClientError(message);
  online = true;
  rpc.mockResolvedValueOnce({ error: null }).mockResolvedValueOnce({ error: { message: 'recusado' } });
  await log.flushClientErrors();
  expect(queued().map((entry) => entry.message)).toEqual(['dois', 'três']);

  rpc.mockClear();
  // The flush that this entry starts returns at once, as one is already sending. The running one
  // reads the store again after each answer and so finds the entry.
  rpc.mockImplementationOnce(async () => {
    log.logClientError('quatro');
    return { error: null };
  });
  await log.flushClientErrors();
  expect(rpc.mock.calls.map(([, sent]) => sent.p_message)).toEqual(['dois', 'três', 'quatro']);
  expect(queued()).toEqual([]);
});

test('an entry that the backend can never take does not hold up the others', async () => {
  const log = await restart();
  for (const message of ['um', 'dois']) log.logClientError(message);
  online = true;
  // Status 400 makes the entry leave the queue as if it were sent, whereas a refusal without that
  // status stops the send.
  rpc.mockResolvedValueOnce({ error: { message: 'invalid input syntax' }, status: 400 });
  await log.flushClientErrors();
  expect(rpc.mock.calls.map(([, sent]) => sent.p_message)).toEqual(['um', 'dois']);
  expect(queued()).toEqual([]);
});

test('a store that refuses every write does not make one entry go out again and again', async () => {
  const log = await restart();
  log.logClientError('um');
  log.logClientError('dois');
  online = true;
  // Writes begin to fail once both entries are stored. The first can't be taken out after its
  // send, so the flush ends there.
  vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('cheio', 'QuotaExceededError');
  });
  await log.flushClientErrors();
  expect(rpc).toHaveBeenCalledOnce();
});

test('uncaught errors and rejections are reported with their place', async () => {
  const page = new EventTarget();
  vi.stubGlobal('window', page);
  const log = await restart();
  log.installErrorHooks();
  const event = Object.assign(new Event('error'), {
    message: 'falhou',
    filename: 'a.js',
    lineno: 3,
    colno: 7,
  });
  // The event carries no error object, so its place serves as the stack. A rejection with plain
  // text has no stack, and one without a reason goes by the event's name.
  page.dispatchEvent(event);
  page.dispatchEvent(Object.assign(new Event('unhandledrejection'), { reason: 'motivo' }));
  page.dispatchEvent(new Event('unhandledrejection'));
  expect(queued().map(({ message, stack }) => [message, stack])).toEqual([
    ['falhou', 'a.js:3:7'],
    ['motivo', ''],
    ['unhandledrejection', ''],
  ]);
});
