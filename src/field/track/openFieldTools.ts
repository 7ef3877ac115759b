import { onSignIn } from '../../platform/store/userScope';
import { showFieldNotice, updateField } from '../fieldState';
import { areTracksOfOtherUser, onTrackStoreChange, openTracksOfUser } from './fieldDatabase';
import { addRecordedPoints, readNativeTrack, readPhotos, readStores, storeTrack } from './keptTrack';
import type { NativeTrackSnapshot, NativeTrackState } from './phoneRecorder';
import { decideOnSignIn, findCutOffSession } from './recordingTurn';
import {
  beginRecording,
  endRecording,
  handOverRecording,
  showNativeState,
  takeOverRecording,
} from './trackRecording';
import { trackSession } from './trackSession';

const otherUserMessage =
  'A gravação da trilha parou: outra conta entrou. A trilha ficou na conta que a gravou.';
const interruptedMessage =
  'A trilha foi interrompida pelo sistema do celular. Toque em "Proteger gravação" para blindar este aparelho.';

const trackInterruptedAfterMs = 180_000;

let opening: Promise<void> | undefined;

/** Reads the stored track and goes on with a recording that a restart interrupted; once a run. */
export function openFieldTools(): Promise<void> {
  if (!opening) {
    // Somebody else may have signed in since the program looked for a recording that goes on.
    openTracksOfUser();
    onSignIn(() => void showTrackOfUser());
    opening = readStores().then(resumeRecording);
  }
  return opening;
}

async function resumeRecording(): Promise<void> {
  onTrackStoreChange(readOtherWindow);
  const snapshot = await readNativeTrack();
  if (snapshot) await showNativeTrack(snapshot);
  if (!(await findCutOffSession(snapshot))) return;
  // It may have to wait for another window, and the tools are open meanwhile.
  if (!snapshot) return void takeOverRecording();
  beginRecording();
  tellOfInterruption(snapshot.state);
}

async function showNativeTrack(snapshot: NativeTrackSnapshot): Promise<void> {
  if (snapshot.state) showNativeState(snapshot.state);
  await addRecordedPoints(snapshot.points);
  const last = snapshot.points.at(-1);
  if (last) updateField({ position: { lat: last.lat, lon: last.lon }, accuracy: last.accuracy });
}

/** A recorder that stored nothing for minutes was stopped by the phone, unless it was paused. */
function tellOfInterruption(state: NativeTrackState | undefined): void {
  if (!state?.lastStoredAt || state.paused) return;
  if (Date.now() - state.lastStoredAt <= trackInterruptedAfterMs) return;
  updateField({ sheet: 'protect' });
  showFieldNotice(interruptedMessage);
}

/** Another window began or ended a recording, or changed what was recorded. */
async function readOtherWindow(): Promise<void> {
  if (trackSession() === 'running') {
    // A window opened over this one waits only since then.
    void handOverRecording();
    // Whoever records has the newest track, but photos can be taken in any window.
    return readPhotos();
  }
  void readStores();
  void takeOverRecording();
}

/** The next user of the phone sees his own track. */
async function showTrackOfUser(): Promise<void> {
  const step = decideOnSignIn(trackSession(), areTracksOfOtherUser());
  if (step === 'nothing') return;
  if (step === 'end and show own track') {
    await endRecording();
    await storeTrack();
    showFieldNotice(otherUserMessage);
  }
  openTracksOfUser();
  updateField({ photos: [], nativeState: undefined });
  await readStores();
}
