/*
 * Checks the text that `exportCadPlanPdf` answers for a delivered, a cancelled and a failed file,
 * and for a plan that can't be drawn at all, with PDF writing, delivery and logging mocked.
 */
import { expect, it, vi } from 'vitest';
import { buildParsedDataFromLatLon } from '../core/survey/surveyFromRing';
import { exportPlanPdf } from '../documents/exportPlans';
import { type DeliveryResult, deliverFile } from '../platform/device/deliverFile';
import { logClientError } from '../platform/logs/errorLog';
import { exportCadPlanPdf } from './useCadOutputs';

vi.mock('../platform/device/deliverFile');
vi.mock('../platform/logs/errorLog');
// The one byte matters: an empty array counts as a failure in `exportCadPlanPdf`, so `deliverFile`
// would not be reached.
vi.mock('../documents/exportPlans', () => ({
  captureProjectSatelliteImage: async () => undefined,
  exportPlanPdf: vi.fn(async () => new Uint8Array(1)),
}));

const survey = buildParsedDataFromLatLon([
  { lat: -15, lon: -50 },
  { lat: -15, lon: -49.99 },
  { lat: -15.01, lon: -49.99 },
]);

it.each<[result: DeliveryResult, text: string]>([
  [{ ok: true, method: 'web-download' }, 'Planta (PDF) gerada.'],
  [{ ok: false, canceled: true, error: 'Compartilhamento cancelado' }, 'Falha: Compartilhamento cancelado'],
  [{ ok: false, error: 'sem espaço' }, 'Falha: sem espaço'],
])('says what became of a file: %o', async (result, text) => {
  vi.mocked(deliverFile).mockResolvedValue(result);
  expect(await exportCadPlanPdf(survey)).toBe(text);
});

it('notes why a plan could not be made', async () => {
  // Rejects a single call, after which the mock gives its one byte again.
  vi.mocked(exportPlanPdf).mockRejectedValueOnce(new Error('sem fonte'));
  expect(await exportCadPlanPdf(survey)).toBe('Não foi possível gerar a planta.');
  expect(logClientError).toHaveBeenCalledWith(expect.stringContaining('sem fonte'));
});
