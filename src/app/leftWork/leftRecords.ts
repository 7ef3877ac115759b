import { userLayerKey } from '../../cad/division/divisionStore';
import { userDrawingKey } from '../../cad/drawing/keptDrawing';
import { dayMs } from '../../core/dates';
import { joinWords } from '../../core/texts';
import { userDraftKey } from '../../map/drawing/drawingDraft';
import { readSessionNote, readText, writeSessionNote, writeText } from '../../platform/store/keyValueStore';
import { exchangeOwnRecord, listLeftRecords, ownRecordKey } from '../../platform/store/windowRecords';

/** The drawings that each window stores for itself, with the key that they are stored under. */
const works = {
  area: { phrase: 'uma área desenhada no mapa', key: userDraftKey },
  lots: { phrase: 'uma divisão em lotes', key: userLayerKey },
  cad: { phrase: 'um desenho do CAD', key: userDrawingKey },
};

export type WorkKind = keyof typeof works;

/** A drawing that a closed window left. */
export interface LeftRecord {
  kind: WorkKind;
  key: string;
  name: string;
}

/** Of each kind the first that is found, unless the user was asked about that kind already. */
export async function findLeftRecords(kinds: readonly WorkKind[]): Promise<LeftRecord[]> {
  const found = kinds
    .filter((kind) => !wasAsked(kind))
    .map(async (kind) => {
      const key = works[kind].key();
      const left = await listLeftRecords(key);
      // Where the browser can't tell windows apart, this one's own stands among them.
      const name = left.find((other) => other !== ownRecordKey(key));
      return name === undefined ? [] : { kind, key, name };
    });
  return (await Promise.all(found)).flat();
}

/**
 * Under this key the session remembers that the question was asked, and the device when the user last declined: the
 * question comes once a start, and after "Agora não" not again for a week.
 */
const askedKey = (kind: WorkKind) => `velunor:left-work-asked:${works[kind].key()}`;
const quietAfterDeclineMs = 7 * dayMs;

function wasAsked(kind: WorkKind): boolean {
  const declinedAt = Number(readText(askedKey(kind)));
  const isDeclined = Math.abs(Date.now() - declinedAt) < quietAfterDeclineMs;
  return isDeclined || readSessionNote(askedKey(kind)) !== null;
}

function noteAsked(kind: WorkKind): void {
  writeSessionNote(askedKey(kind), 'yes');
}

export function noteDeclined(kind: WorkKind): void {
  noteAsked(kind);
  writeText(askedKey(kind), String(Date.now()));
}

/** Answers with those that another window has taken up since they were found. */
export async function openLeft(left: readonly LeftRecord[]): Promise<LeftRecord[]> {
  const taken: LeftRecord[] = [];
  for (const record of left) {
    if (await exchangeOwnRecord(record.key, record.name)) noteAsked(record.kind);
    else taken.push(record);
  }
  return taken;
}

/** "uma área desenhada no mapa e um desenho do CAD". */
export const describeLeft = (left: readonly LeftRecord[]) =>
  joinWords(left.map(({ kind }) => works[kind].phrase));
