import { computeHaversineDistance } from '../core/geometry/greatCircle';
import { valueAround } from '../core/geometry/ring';
import type { LatLon } from '../core/records';
import type { RingVertex } from '../core/surveyFromRing';
import { recordToolUsage } from '../platform/usageLog';
import { fieldState, showFieldNotice, updateField } from './fieldState';
import { fullStoreMessage, mergeNativeTrackPoints, readMissedTrack, showTrack } from './keptTrack';
import { clearNativeTrack } from './nativeTrack';
import { describeAccuracy, findCurrentFix, waitForFix } from './positionWatch';
import { simplifyTrack } from './simplifyTrack';
import type { TrackMark, TrackPoint } from './track';
import { clearTrackPhotos } from './trackPhotoStore';
import { endRecording, isRecordedElsewhere } from './trackRecording';
import { isJump, jumpM } from './trackSegments';
import { clearTrackMarks, clearTrackPoints, saveTrackMarks, saveTrackPoints } from './trackStore';

const areaToleranceM = 5;

interface Walk {
  points: readonly TrackPoint[];
  marks: readonly TrackMark[];
}

const nothing: Walk = { points: [], marks: [] };

/** What became the drawn area, and how many points the track had then; it goes once the area is a project. */
let taken: { corners: readonly LatLon[]; pointCount: number; earlier: Walk } | undefined;

/** A second tap while the receiver is waited for means the same corner. */
let isMarking = false;

/** A corner stands where the surveyor stands now: what was known before is the place of an earlier moment. */
export async function markTrackVertex(): Promise<void> {
  if (isMarking) return;
  isMarking = true;
  const fix = findCurrentFix() ?? (await waitForFix('Aguarde o GPS travar para marcar o vértice.'));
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
  const isStored = (await readMissedTrack()) && (await saveTrackMarks(fieldState().marks));
  showFieldNotice(isStored ? `Vértice ${name} marcado${describeAccuracy(fix)}.` : fullStoreMessage);
}

/**
 * The corners of the walked area: the marks, else the simplified track. The track itself stays until the area is a
 * project, since a drawing that is only on the map is soon lost.
 */
export async function takeTrackArea(): Promise<RingVertex[] | undefined> {
  if (isRecordedElsewhere()) return undefined;
  const { marks, track } = fieldState();
  recordToolUsage('satellite', 'track_as_area', 'use', {
    label: 'Usar trilha como area',
    metadata: { points: track.points.length, marks: marks.length },
  });
  await mergeNativeTrackPoints();
  const { earlier, last } = splitAtDrive({ points: fieldState().track.points, marks });
  const marked = dropRepeatedMarks(last.marks);
  const walked = dropJumps(last.points);
  const corners = marked.length >= 3 ? marked : closeWalk(simplifyTrack(walked, areaToleranceM));
  if (corners.length < 3) {
    showFieldNotice('Trilha curta — ande mais (ou marque 3+ vértices) para fechar uma área.');
    return undefined;
  }
  await endRecording();
  if (corners === marked) showFieldNotice(`Área fechada pelos ${corners.length} marcos de vértice.`);
  // The marks go with the track once there is a project, and their names stand in the field book.
  const area = corners.map((corner) => ({
    lat: corner.lat,
    lon: corner.lon,
    source: 'walked' as const,
    ...('name' in corner && { name: corner.name }),
  }));
  taken = { corners: area, pointCount: fieldState().track.points.length, earlier };
  return area;
}

const otherPropertyM = 5000;
const shortestDriveMs = 5 * 60_000;

/**
 * A recording goes on from the last one, which may have been made at another property: that walk is no part of this
 * boundary.
 */
function splitAtDrive({ points, marks }: Walk): { earlier: Walk; last: Walk } {
  const start = points.findLastIndex((point, index) => {
    const previous = points[index - 1];
    return (
      previous !== undefined &&
      point.t - previous.t > shortestDriveMs &&
      computeHaversineDistance(previous, point) > otherPropertyM
    );
  });
  const first = points[start];
  if (!first) return { earlier: nothing, last: { points, marks } };
  // A mark is made where a point was recorded or between two.
  const isEarlier = ({ t }: TrackMark) => t < first.t;
  return {
    earlier: { points: points.slice(0, start), marks: marks.filter(isEarlier) },
    last: { points: points.slice(start), marks: marks.filter((mark) => !isEarlier(mark)) },
  };
}

/** Where the receiver jumped away for a moment and came back, nobody walked. */
function dropJumps(points: readonly TrackPoint[]): readonly TrackPoint[] {
  const pieces: TrackPoint[][] = [];
  points.forEach((point, index) => {
    const previous = points[index - 1];
    if (!previous || isJump(previous, point)) pieces.push([point]);
    else pieces.at(-1)!.push(point);
  });
  const isAway = (piece: TrackPoint[], index: number) => {
    const [before = [], after = []] = [pieces[index - 1], pieces[index + 1]];
    const [left, cameBack] = [before.at(-1), after[0]];
    if (!left || !cameBack || piece.length >= Math.min(before.length, after.length)) return false;
    return computeHaversineDistance(left, cameBack) < jumpM;
  };
  return pieces.filter((piece, index) => !isAway(piece, index)).flat();
}

/** Marked twice without a step between: the area has one corner there, and no side without length. */
function dropRepeatedMarks(marks: readonly TrackMark[]): readonly TrackMark[] {
  return marks.filter(({ lat, lon }, index) => {
    const before = valueAround(marks, index - 1);
    return marks.length === 1 || lat !== before.lat || lon !== before.lon;
  });
}

/** Whoever walked round the land ends where the walk began: that is one corner and not two. */
function closeWalk(corners: TrackPoint[]): TrackPoint[] {
  const [first] = corners;
  const last = corners.at(-1);
  if (!first || !last || corners.length <= 3) return corners;
  const reachM = Math.max(areaToleranceM, last.accuracy ?? 0);
  return computeHaversineDistance(first, last) <= reachM ? corners.slice(0, -1) : corners;
}

/** Whether corners of the area are those of the track, and not all drawn or moved since. */
function isOfTrack(area: readonly LatLon[]): boolean {
  return (taken?.corners ?? []).some(({ lat, lon }) =>
    area.some((place) => place.lat === lat && place.lon === lon),
  );
}

/**
 * The area is a project now; a track that it was made of has served, also when a corner was moved since. Whatever
 * else came in the drawing's place leaves the track alone. Photos stay.
 */
export async function releaseTrackOfArea(area: readonly LatLon[]): Promise<void> {
  const { pointCount, earlier } = taken ?? {};
  if (isOfTrack(area) && pointCount === fieldState().track.points.length) await clearTrack(earlier);
}

async function clearTrack({ points, marks }: Walk = nothing): Promise<void> {
  taken = undefined;
  showTrack(points);
  updateField({ marks, nativeState: undefined });
  await Promise.all([
    marks.length > 0 ? saveTrackMarks(marks) : clearTrackMarks(),
    points.length > 0 ? saveTrackPoints(points) : clearTrackPoints(),
    clearNativeTrack(),
  ]);
}

export async function discardTrack(): Promise<void> {
  updateField({ sheet: undefined });
  if (isRecordedElsewhere()) return;
  const { track, photos } = fieldState();
  recordToolUsage('satellite', 'track_discard', 'clear', {
    label: 'Descartar trilha',
    metadata: { points: track.points.length, photos: photos.length },
  });
  await endRecording();
  updateField({ photos: [] });
  await Promise.all([clearTrack(), clearTrackPhotos()]);
}
