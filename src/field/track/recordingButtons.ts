/*
 * Answers the buttons that start, stop and pause a track recording. A tap is first turned into a
 * step, which ends the recording, shows the disclosure or starts at once; accepting the disclosure
 * leads into the same start. Starting claims the session, readies the phone's recorder, waits for
 * the kept track and only then begins. What has been agreed to or dismissed is remembered in the
 * key-value store.
 */
import { recordToolUsage } from '../../platform/logs/usageLog';
import { isNativeApp } from '../../platform/native';
import { readText, writeText } from '../../platform/store/keyValueStore';
import { closeFieldSheet, fieldState, showFieldNotice, updateField } from '../fieldState';
import { bringMapBack } from '../positionWatch';
import { isRecorderOfOtherUser, noteRecorderOfUser } from './fieldDatabase';
import { whenTrackRead } from './keptTrack';
import { openFieldTools } from './openFieldTools';
import {
  clearNativeTrack,
  disclosureKey,
  getNativeTrackStatus,
  loadDeviceProtectionInfo,
  pauseNativeTrack,
  promptBatteryOptimisation,
  protectShownKey,
  resumeNativeTrack,
} from './phoneRecorder';
import { claimTrackSession, decideOnButton } from './recordingTurn';
import type { TrackPoint } from './track';
import {
  beginRecording,
  finishRecording,
  otherWindowMessage,
  showNativeState,
  takeOverRecording,
} from './trackRecording';
import { setTrackPaused, trackSession } from './trackSession';

/** Answers the finished way when the recording was stopped, so that a map can show it whole. */
export async function toggleTrackRecording(): Promise<readonly TrackPoint[] | undefined> {
  const step = decideOnButton(trackSession(), readText(disclosureKey) === '1');
  recordToolUsage('satellite', 'track_recording', step === 'end' ? 'stop' : 'start', {
    label: 'Gravar trilha GPS',
    metadata: { points: fieldState().track.points.length },
  });
  // Only this step answers points; the others end with undefined.
  if (step === 'end') return finishRecording();
  if (step === 'disclose') updateField({ sheet: 'disclosure' });
  if (step === 'start') await startBackgroundTrack();
  return undefined;
}

export function acceptBackgroundDisclosure(): Promise<void> {
  // Stored before the start, so that later taps skip the disclosure even if this start fails.
  writeText(disclosureKey, '1');
  closeFieldSheet();
  return startBackgroundTrack();
}

async function startBackgroundTrack(): Promise<void> {
  // The session may change during this wait, which is why the step is decided again below. The
  // disclosure counts as accepted here, since both ways in have passed it.
  await openFieldTools();
  // A second tap came while the tools opened.
  if (decideOnButton(trackSession(), true) !== 'start') return;
  // Without the claim nothing of the recorder or the track is touched. The takeover runs on by
  // itself while the notice is shown.
  if (!(await claimTrackSession())) {
    void takeOverRecording();
    return showFieldNotice(otherWindowMessage);
  }
  recordToolUsage('satellite', 'track_recording_background', 'start', {
    label: 'Trilha em segundo plano',
    metadata: { profile: fieldState().profile },
  });
  await takeRecorder();
  // What another window has just recorded comes first: written over, it would be lost.
  await whenTrackRead();
  // Clears what the recorder said of the previous recording before the new one begins.
  updateField({ nativeState: undefined });
  setTrackPaused(false);
  bringMapBack();
  beginRecording();
  // Comes after the beginning, so an open question does not hold up the recording.
  await promptBatteryOptimisation(showFieldNotice);
  if (readText(protectShownKey) === '1') return;
  // If nothing is known about the device, the sheet stays closed.
  if ((await loadDeviceProtectionInfo())?.aggressiveOem === true) updateField({ sheet: 'protect' });
}

/** What the phone's recorder still holds of somebody else's way stands in that user's own track. */
async function takeRecorder(): Promise<void> {
  if (!isNativeApp()) return;
  // Whose recording it is must be asked before the recorder is noted as this user's.
  if (isRecorderOfOtherUser()) await clearNativeTrack();
  noteRecorderOfUser();
  // Stopped in a pause, the recorder would begin the next recording with it.
  if ((await getNativeTrackStatus())?.paused) await resumeNativeTrack();
}

/**
 * Closing the sheet is enough to keep it from opening at later starts.
 */
export function closeProtectSheet(): void {
  writeText(protectShownKey, '1');
  closeFieldSheet();
}

export async function toggleTrackPause(): Promise<void> {
  if (trackSession() !== 'running') return;
  const { isPaused, profile } = fieldState();
  recordToolUsage('satellite', 'track_recording_pause', isPaused ? 'resume' : 'pause', {
    label: isPaused ? 'Continuar trilha' : 'Pausar trilha',
    metadata: { profile },
  });
  // The shown pause changes only with the recorder's answer; without one a notice appears and the
  // state stays as it was.
  const state = await (isPaused ? resumeNativeTrack() : pauseNativeTrack());
  if (state) showNativeState(state);
  else showFieldNotice('Pausa de trilha disponível no APK Android atualizado.');
}
