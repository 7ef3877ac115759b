import { recordToolUsage } from '../platform/usageLog';
import { describeAccuracy, findCurrentFix, waitForFix } from './currentFix';
import { fieldState, showFieldNotice, updateField } from './fieldState';
import { fullStoreMessage, readMissedTrack } from './track/keptTrack';
import { saveTrackMarks } from './track/trackStore';

/** A second tap while the receiver is waited for means the same corner. */
let isMarking = false;

/** A corner stands where the surveyor stands now: what was known before is the place of an earlier moment. */
export async function markTrackVertex(): Promise<void> {
  if (isMarking) return;
  isMarking = true;
  const fix = findCurrentFix() ?? (await waitForFix('Aguarde o GPS travar para marcar o vértice.'));
  // The names go on from those of marks that the device didn't hand over before.
  const isRead = await readMissedTrack();
  isMarking = false;
  // Ended meanwhile, the walk has no more corners.
  if (!fieldState().isRecording) return;
  if (!fix)
    return showFieldNotice('O GPS não respondeu: o vértice não foi marcado. Toque em “Marco” de novo.');
  const { coord, accuracy } = fix;
  const name = `M${fieldState().marks.length + 1}`;
  recordToolUsage('satellite', 'track_mark_vertex', 'add', {
    label: 'Marcar vértice na trilha',
    metadata: { name, ...(accuracy !== null && { accuracy }) },
  });
  updateField({ marks: [...fieldState().marks, { ...coord, t: Date.now(), name, accuracy }] });
  const isStored = isRead && (await saveTrackMarks(fieldState().marks));
  showFieldNotice(isStored ? `Vértice ${name} marcado${describeAccuracy(fix)}.` : fullStoreMessage);
}
