/*
 * Runs the field panels, sheets and notices in a real browser and checks the texts and buttons
 * they show. Most tests render a part, push a situation into the shared field state with
 * updateField, and wait for the page to follow. That state is one module-wide object, so it
 * outlives each test and is reset before the next. Reads without waiting, such as a list of button
 * names, come after an awaited expectation, which proves that the page has caught up.
 */
import '../ui/tokens.css';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { classifyGpsFix } from '../platform/device/positionFix';
import { FieldDialogs } from './FieldDialogs';
import { FieldNotices, GpsStatusChip } from './FieldNotices';
import { fieldState, initialFieldState, showFieldNotice, updateField } from './fieldState';
import { PhotoViewer } from './photos/PhotoViewer';
import { StakeoutPanel } from './stakeout/StakeoutPanel';
import { makeStakeoutTarget } from './stakeout/stakeout';
import { UtmTargetSheet } from './stakeout/UtmTargetSheet';
import type { NativeTrackState } from './track/phoneRecorder';
import { stepTo } from './track/track.testkit';
import { buildTrackLine } from './track/trackLine';
import { setTrackPaused, setTrackSessionActive, useTrackSessionText } from './track/trackSession';
import { clearTrackPhotos, saveTrackPhoto } from './track/trackStore';
import { TrackPanel } from './trackPanel/TrackPanel';

/**
 * The target lies 30 m east and 40 m north of `here`, so the panel has to say 50,0 m, and
 * atan(30/40) = 36.9° gives its 37° and NE.
 */
const target = makeStakeoutTarget({ ...stepTo(30, 40, 0), name: 'M-042', origin: 'sigef' });
const here = stepTo(0, 0, 0);

// updateField merges, and the initial state has no key for position, accuracy or sheet. Without
// naming them here, the values of an earlier test would stay.
beforeEach(() =>
  updateField({ ...initialFieldState, position: undefined, accuracy: undefined, sheet: undefined }),
);
// Tests that fake timers or spy on the clipboard or on IndexedDB do not undo it themselves. Left
// in place, a faked setTimeout would hold up the next test.
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test('the panel leads to the target as the surveyor and the phone move', async () => {
  await render(<StakeoutPanel target={target} onStop={() => {}} />);
  await expect.element(page.getByText('azimute — · GPS —')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Ativar GPS' })).toBeVisible();
  // All later updates in this test build on this one: what they do not name, such as isLocating,
  // stays as set here.
  updateField({ isLocating: true, position: here, accuracy: 5 });
  await expect.element(page.getByRole('button', { name: 'Ativar GPS' })).not.toBeInTheDocument();
  await expect.element(page.getByText('50,0 m')).toBeVisible();
  await expect.element(page.getByText('NE · 37° · ± 5 m')).toBeVisible();
  await expect.element(page.getByText('norte ↑')).toBeVisible();

  await page.getByRole('button', { name: 'Expandir painel' }).click();
  await expect.element(page.getByText('bússola off')).toBeVisible();
  // The needle points to magnetic north: true north lies 21° to its right here, so the phone looks to 339°.
  window.dispatchEvent(new DeviceOrientationEvent('deviceorientationabsolute', { absolute: true, alpha: 0 }));
  await expect.element(page.getByText('bússola ativa')).toBeVisible();
  // The turn is read from the inline style, since no text tells it. The target at 37° seen by a
  // phone that looks to 339° lies 37 + 21 = 58° to the right, inside the range below.
  const arrow = document.querySelector<SVGGElement>('g[style*="rotate"]')!;
  const degrees = Number(/rotate\(([\d.]+)deg/.exec(arrow.style.transform)![1]);
  expect(degrees).toBeGreaterThan(56);
  expect(degrees).toBeLessThan(61);

  // One metre east and two metres north are left, about 2.2 m, with the accuracy of 5 m still
  // standing from before.
  updateField({ position: stepTo(29, 38, 0) });
  await expect.element(page.getByText('● No alvo')).toBeVisible();
  // The position stays 2.2 m from the target from here on, so whatever takes the arrival back is
  // the silence, the accuracy or the age of the fix, and not the distance.
  updateField({ isSilent: true });
  await expect.element(page.getByText('Sem posição atual: não dá para dizer')).toBeVisible();
  updateField({ isSilent: false, accuracy: 48 });
  await expect.element(page.getByText('GPS ± 48 m: vago demais para dizer se você chegou.')).toBeVisible();
  await expect.element(page.getByText('● No alvo')).not.toBeInTheDocument();
  const approximate = classifyGpsFix({ coord: here, accuracy: 800, timestamp: Date.now() });
  updateField({ accuracy: 800, quality: approximate });
  await expect.element(page.getByText('GPS ± 800 m: vago demais para dizer se você chegou.')).toBeVisible();
  // The accuracy is good again, but a timestamp of 0 lies decades back, so only the age of the fix
  // keeps the panel from telling of an arrival.
  updateField({ accuracy: 5, quality: classifyGpsFix({ coord: here, accuracy: 5, timestamp: 0 }) });
  await expect.element(page.getByText('Sem posição atual: não dá para dizer')).toBeVisible();
  await expect.element(page.getByText('● No alvo')).not.toBeInTheDocument();
  // isLocating is still true: without a position the panel has to tell of a search and not ask for
  // the location to be turned on.
  updateField({ position: undefined, accuracy: undefined, quality: undefined });
  await expect.element(page.getByText('buscando sinal GPS…')).toBeVisible();
  await expect.element(page.getByText('Ative "Minha localização"')).not.toBeInTheDocument();
});

test('a notice that is told again has its whole time again', async () => {
  // Only these two are faked, so that the notice's time can be moved by hand while the rest of the
  // clock runs on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await render(<FieldNotices />);
  const tell = async () => {
    showFieldNotice('Aguarde o GPS.', 5000);
    await expect.element(page.getByText('Aguarde o GPS.')).toBeVisible();
  };
  await tell();
  await vi.advanceTimersByTimeAsync(4000);
  await tell();
  // 8000 ms have passed since the first telling, more than its 5000, but only 4000 since the
  // second. The notice stands only if the second one started the time afresh; 1000 ms more end it.
  await vi.advanceTimersByTimeAsync(4000);
  await expect.element(page.getByText('Aguarde o GPS.')).toBeVisible();
  await vi.advanceTimersByTimeAsync(1000);
  await expect.element(page.getByText('Aguarde o GPS.')).not.toBeInTheDocument();
});

test('"Copiado!" is said only of what was copied', async () => {
  // Only the first write fails. The answer replaces the button's own name, so the second try has
  // to find the button by the text of the failure.
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValueOnce(new Error('não'));
  await render(<StakeoutPanel target={target} onStop={() => {}} />);
  await page.getByRole('button', { name: 'Expandir painel' }).click();
  // The answer stands for a moment only.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await page.getByRole('button', { name: 'Copiar coordenada do vértice' }).click();
  await expect.element(page.getByText('Não foi possível copiar')).toBeVisible();
  write.mockResolvedValueOnce();
  await page.getByRole('button', { name: 'Não foi possível copiar' }).click();
  await expect.element(page.getByText('Copiado!')).toBeVisible();
  // A minute is far more than the answer stands, so the test does not depend on its exact time.
  await vi.advanceTimersByTimeAsync(60_000);
  await expect.element(page.getByRole('button', { name: 'Copiar coordenada do vértice' })).toBeVisible();
});

test('a typed or pasted place in UTM becomes a target', async () => {
  const onConfirm = vi.fn();
  // Longitude -60.7 falls into zone 20, which spans -66° to -60°, and a latitude above 0 gives the
  // northern half. The sheet has to start with both.
  const place = { lat: 2.8, lon: -60.7 };
  await render(
    <UtmTargetSheet lookedAt={place} readPlace={() => undefined} onConfirm={onConfirm} onClose={() => {}} />,
  );
  await expect.element(page.getByLabelText('Zona UTM')).toHaveValue('20');
  await expect.element(page.getByRole('button', { name: 'Norte' })).toHaveAttribute('aria-pressed', 'true');
  const confirm = page.getByRole('button', { name: 'Adicionar ponto e navegar' });
  await page.getByLabelText('E (m)').fill('234.567,89');
  await expect.element(confirm).toBeDisabled();
  await page.getByLabelText('N (m)').fill('8.245.678,12');
  await expect.element(confirm).toBeEnabled();
  // A whole coordinate pasted into the one field has to replace zone, half and both numbers,
  // including the N typed before.
  await page.getByLabelText('E (m)').fill('23S  E 186.066,55  N 8.253.357,01');
  await expect.element(page.getByLabelText('Zona UTM')).toHaveValue('23');
  await userEvent.keyboard('{Enter}');
  // closeTo with 2 digits allows less than 0.005°. The N typed earlier lies some 7.7 km away,
  // about 0.07°, so the match also proves that the pasted N was taken.
  const target = { name: 'UTM 23S', lat: expect.closeTo(-15.78, 2) };
  expect(onConfirm).toHaveBeenCalledWith(expect.objectContaining(target));
});

/**
 * Points lie 12 m and 10 s apart in a straight line east. 451 of them make 450 steps: 5400 m and
 * 4500 s, which is the 75:00 the panel shows. Whether a recording runs is left as it was.
 */
function showTrack(count: number) {
  const points = Array.from({ length: count }, (_, index) => stepTo(index * 12, 0, index * 10));
  updateField({ track: buildTrackLine(points) });
}

test('the track panel offers what the state of the recording allows', async () => {
  const noop = () => {};
  await render(<TrackPanel isOffline mapCenter={() => here} onToggleRecording={noop} onUseAsArea={noop} />);
  expect(page.getByRole('button').elements()).toHaveLength(0);
  // Reads the buttons in page order at the moment of the call and does not wait, so an awaited
  // text has to come first after each update.
  const names = () =>
    page
      .getByRole('button')
      .elements()
      .map((button) => button.textContent);
  showTrack(451);
  await page.getByRole('button', { name: 'Abrir a trilha 5.400,00 m 75:00 451 pts' }).click();
  // The first button is left out, so only the actions of the opened panel are compared.
  expect(names().slice(1)).toEqual(['Usar como área', 'Continuar', 'Foto', 'Exportar', 'Descartar']);
  updateField({ isRecording: true, marks: [{ ...here, name: 'M1', accuracy: 3 }] });
  await expect.element(page.getByText('offline ✓')).toBeVisible();
  expect(names()).toEqual(['Parar', 'Foto', 'Marco (1)']);
  // The cast lets a state with nothing but a profile stand in for the phone's full one.
  updateField({ isPaused: true, nativeState: { profile: 'precise' } as NativeTrackState });
  await expect.element(page.getByText('Pausada')).toBeVisible();
  expect(names()).toEqual(['Continuar', 'Parar', 'Foto']);
  // The track still has its 451 points, yet no button may be offered while another window writes
  // to it.
  updateField({ isRecording: false, isPaused: false, isRecordedElsewhere: true });
  await expect.element(page.getByText('Trilha sendo gravada em outra janela')).toBeVisible();
  expect(names()).toEqual([]);
});

test('the second tap of a double tap presses nothing that the first one brought', async () => {
  showTrack(30);
  updateField({ isRecording: true });
  const stop = vi.fn(() => updateField({ isRecording: false }));
  const use = vi.fn();
  await render(<TrackPanel isOffline mapCenter={() => here} onToggleRecording={stop} onUseAsArea={use} />);
  await page.getByText('Parar').dblClick();
  await expect.element(page.getByText('Usar como área')).toBeVisible();
  expect(stop).toHaveBeenCalledOnce();
  expect(use).not.toHaveBeenCalled();
});

test('a track of one point is not exported, and the sheet says why', async () => {
  showTrack(1);
  updateField({ sheet: 'export' });
  await render(<FieldDialogs />);
  await expect.element(page.getByText('1 ponto — gerado no aparelho, funciona offline.')).toBeVisible();
  await page.getByText('Garmin').click();
  await expect.element(page.getByText('Trilha muito curta para exportar.')).toBeVisible();
});

test('the chip tells a search, a good fix and a silent receiver apart', async () => {
  await render(
    <>
      <GpsStatusChip />
      <FieldNotices />
    </>,
  );
  updateField({ isLocating: true, gpsMessage: 'Buscando sinal GPS…' });
  await expect.element(page.getByText('Buscando sinal GPS…')).toBeVisible();
  const quality = { level: 'high', usable: true, showable: true, stale: false, label: 'GPS ± 3 m' } as const;
  // The message has to be cleared by name, because a merge would keep it beside the new quality.
  updateField({ gpsMessage: undefined, quality });
  await expect.element(page.getByText('GPS ± 3 m')).toBeVisible();
  updateField({ isLocating: false, locationError: 'Permita a localização' });
  await page.getByText('Localização indisponível').click();
  await expect.element(page.getByText('Localização indisponível')).not.toBeInTheDocument();
});

const dataUrl = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==';

test('a stored picture is read once, however long a note is typed under it', async () => {
  // Registered before the photo is stored, so the store is emptied even when an expectation fails.
  onTestFinished(clearTrackPhotos);
  await saveTrackPhoto({ ...here, t: 2, dataUrl });
  // Spied on only after the photo is saved, so that saving does not count. The photo in the state
  // carries no dataUrl, which forces the viewer to fetch it from the store.
  const get = vi.spyOn(IDBObjectStore.prototype, 'get');
  updateField({ photos: [{ ...here, t: 2 }], openPhoto: 2 });
  await render(<PhotoViewer />);
  await expect.element(page.getByAltText('Foto do percurso')).toHaveAttribute('src', dataUrl);
  const note = page.getByLabelText('Anotação do marcador');
  await userEvent.type(note, 'Marco de concreto');
  await expect.element(note).toHaveValue('Marco de concreto');
  // Storing the note reads the record too, to write it.
  const reads = (get.mock.contexts as IDBObjectStore[]).filter(
    ({ transaction }) => transaction.mode === 'readonly',
  );
  // Seventeen letters are typed, so a viewer that read the picture again at each change would go
  // far beyond one.
  expect(reads).toHaveLength(1);
});

test('a photo goes only when that is confirmed, whatever a double tap hits', async () => {
  updateField({ photos: [{ ...here, t: 1, dataUrl }], openPhoto: 1 });
  await render(<PhotoViewer />);
  // Opening the question and confirming it both go by the name "Remover". The second tap must
  // leave the question standing, and only the separate click below removes the photo.
  await page.getByRole('button', { name: 'Remover' }).dblClick();
  await expect.element(page.getByText('Remover esta foto?')).toBeVisible();
  await page.getByRole('button', { name: 'Remover' }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

const RecordingText = () => <p>{useTrackSessionText() ?? 'Nada'}</p>;

test('all screens tell of a recording as it stands, also in another window', async () => {
  setTrackSessionActive(true);
  await render(<RecordingText />);
  await expect.element(page.getByText('Gravando trilha')).toBeVisible();
  setTrackPaused(true);
  await expect.element(page.getByText('Trilha pausada')).toBeVisible();
  setTrackPaused(false);
  expect(fieldState().isRecordedElsewhere).toBe(true);
  // Ended in another window.
  localStorage.removeItem('velunor:track:session-active:v1');
  // Browsers send a storage event only to the other windows, so a removal made in this one has to
  // be announced by hand.
  window.dispatchEvent(new StorageEvent('storage'));
  await expect.element(page.getByText('Nada')).toBeVisible();
  expect(fieldState().isRecordedElsewhere).toBe(false);
});
