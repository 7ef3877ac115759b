/*
 * Tests the DWG import from both ends. The worker protocol runs against a fake Worker and fake
 * timers, so nothing is decoded, and extractDwgDrawing gets a hand-made database. The fake answers
 * from inside postMessage, which works because runDwgWorker has set its handlers and its timer by
 * then. Success and failure alike must leave the worker terminated.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { CadDrawing } from './cadRecords';
import { extractDwgDrawing } from './dwgDrawing';
import { getDwgDrawing, runDwgWorker } from './dwgImporter';

const bytes = () => new TextEncoder().encode('AC1032 …');

// "PK" has the wrong letters, while "A" and the empty file are shorter than the two bytes
// compared. The message differs from the one that wraps worker failures, so a match proves that
// the signature check refused the file.
test.each(['PK', 'A', ''])('refuses a file that begins with "%s" before any worker starts', async (start) => {
  await expect(getDwgDrawing(new TextEncoder().encode(start))).rejects.toMatchObject({
    code: 'CORRUPT_FILE',
    message: 'O arquivo não parece ser um DWG válido do AutoCAD.',
  });
});

describe('the worker', () => {
  beforeEach(() => {
    vi.useFakeTimers();
  });
  afterEach(() => {
    vi.useRealTimers();
  });

  const drawing: CadDrawing = { polylines: [], points: [{ x: 1, y: 2 }], texts: [], inserts: [] };
  // The mock names `worker` within its own initializer; that is allowed because the name is read
  // only once postMessage is called.
  const start = (answer: (worker: Worker) => void) => {
    const worker = { postMessage: vi.fn(() => answer(worker)), terminate: vi.fn() } as unknown as Worker;
    return worker;
  };
  const reply = (data: unknown) => (worker: Worker) => worker.onmessage!({ data } as MessageEvent);
  const fail = (message: string) => (worker: Worker) => worker.onerror!({ message } as ErrorEvent);

  test('gives its drawing and is ended', async () => {
    const worker = start(reply({ ok: true, drawing }));
    const file = bytes();
    await expect(runDwgWorker(file, () => worker)).resolves.toBe(drawing);
    // The second argument is the transfer list. The mock moves nothing, so `file.buffer` is still
    // the same object here.
    expect(worker.postMessage).toHaveBeenCalledWith(file, [file.buffer]);
    expect(worker.terminate).toHaveBeenCalledOnce();
    // A count of zero shows that the two-minute timeout was cleared and not just outrun.
    expect(vi.getTimerCount()).toBe(0);
  });

  // The two empty messages are falsy and bring out the fallback texts. The last row sends no
  // answer but moves the clock by the full limit, so the timeout itself rejects.
  test.each([
    ['versão desconhecida', reply({ ok: false, error: 'versão desconhecida' })],
    ['falha desconhecida', reply({ ok: false, error: '' })],
    ['rede caiu', fail('rede caiu')],
    ['falha ao carregar o leitor de DWG', fail('')],
    ['tempo esgotado ao processar o DWG', () => vi.advanceTimersByTime(120_000)],
  ])('fails with "%s" and is ended', async (reason, answer) => {
    const worker = start(answer);
    await expect(runDwgWorker(bytes(), () => worker)).rejects.toThrow(reason);
    expect(worker.terminate).toHaveBeenCalledOnce();
  });

  // One millisecond before the limit the reply still wins; the row with 120,000 above shows the
  // other side of the boundary.
  test('has two minutes', async () => {
    const worker = start(() => {
      vi.advanceTimersByTime(119_999);
      reply({ ok: true, drawing })(worker);
    });
    await expect(runDwgWorker(bytes(), () => worker)).resolves.toBe(drawing);
  });
});

// Two records leave a trace: the INSERT owned by 1F gives its point, and the "nome" attribute
// after it gives the trimmed text "V7". The "cota" attribute adds no text.
test('entities of a layout, without a position or of other kinds give nothing', () => {
  const point = { x: 1, y: 2, z: 3 };
  expect(
    extractDwgDrawing({
      tables: {
        BLOCK_RECORD: {
          entries: [
            { name: '*Model_Space', handle: '1F' },
            { name: '*Paper_Space0', handle: '5A' },
          ],
        },
      },
      entities: [
        { type: 'POINT', ownerBlockRecordSoftId: '5A', position: point },
        { type: 'INSERT', ownerBlockRecordSoftId: '5A', insertionPoint: point },
        { type: 'ATTRIB', ownerBlockRecordSoftId: '77', tag: 'NOME', text: 'A1', insertionPoint: point },
        { type: 'POINT', isInPaperSpace: true, position: point },
        { type: 'POINT', ownerBlockRecordSoftId: '1F', position: { x: 1 } },
        { type: 'LINE', startPoint: point, endPoint: null },
        { type: 'LWPOLYLINE', vertices: [] },
        { type: 'MTEXT', insertionPoint: point, text: '{\\fArial;}' },
        { type: 'CIRCLE', position: point },
        { type: 'INSERT', ownerBlockRecordSoftId: '1F', insertionPoint: point },
        { type: 'ATTRIB', tag: 'nome', text: ' V7 ', insertionPoint: point },
        { type: 'ATTRIB', tag: 'cota', text: { text: '812,35', startPoint: point } },
      ],
    }),
  ).toEqual({
    polylines: [],
    points: [],
    texts: [{ x: 1, y: 2, content: 'V7' }],
    inserts: [point],
    arcs: [],
  });
});
