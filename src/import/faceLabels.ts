import { findBox, isPointInRing, type PlanePoint } from '../core/geometry/ring';
import { distanceBetween } from '../core/geometry/segment';
import type { CadText } from './cadRecords';
import type { CadFace } from './networkFaces';
import { dropMeasures, isPlausibleVertexName } from './plausibleNames';

/** A closed area with the text that labels it, if there is one. */
export interface LabelledFace extends CadFace {
  label?: string;
}

/** Each text labels the smallest face around it; of several, the one nearest to the face's middle stays. */
export function labelFaces(faces: readonly CadFace[], texts: readonly CadText[]): LabelledFace[] {
  const corners = faces.flatMap(({ vertices, area }) => vertices.map(({ x, y }) => ({ x, y, area })));
  const smallestFirst = faces
    .map((face) => ({ face, box: findBox(face.vertices) }))
    .sort((a, b) => a.face.area - b.face.area);
  const labelOf = new Map<CadFace, { label: string; distance: number }>();
  for (const text of texts) {
    const label = dropMeasures(text.content);
    if (!isPlausibleLabel(label)) continue;
    const face = smallestFirst.find(
      ({ face, box }) => text.y >= box.minY && text.y <= box.maxY && isPointInRing(text, face.vertices),
    )?.face;
    if (!face || namesCorner(text, face, corners)) continue;
    const distance = distanceBetween(text, face.interior);
    const other = labelOf.get(face);
    if (!other || distance < other.distance) labelOf.set(face, { label, distance });
  }
  return faces.map((face) => ({ ...face, label: labelOf.get(face)?.label }));
}

const longestLabel = 48;

const isPlausibleLabel = (text: string) =>
  text.length <= longestLabel && /[A-Za-zÀ-ÿ]/.test(text) && !/[=²º°]/.test(text);

/** A lot's name and number, also in short ("LT 3", "Q2"). */
const lotWord =
  /(?:^|[^a-zà-ÿ])(?:lotes?|lte?|l|quadra|qd|q|gleba|parcela|ch[áa]cara|s[íi]tio|[áa]rea|im[óo]vel|terreno|setor)[\s.:_-]*\d/i;

export const isLotName = (label = '') => lotWord.test(label);

// --- Texts that name a corner and not the area ---

/** A text that is twice as near to a corner as to the middle of its lot names the corner. */
const cornerNameShare = 0.5;

/** A longer word is the name of an owner or a building, not of a corner. */
const otherWord = /(?!marco|ponto|v[ée]rtice|estaca|piquete|pilar)(?<![a-zà-ÿ])[a-zà-ÿ]{5,}/i;

interface FaceCorner extends PlanePoint {
  /** Of the face that it belongs to. */
  area: number;
}

function namesCorner(text: CadText, { area, interior }: CadFace, corners: readonly FaceCorner[]): boolean {
  const label = dropMeasures(text.content);
  if (!isPlausibleVertexName(label) || isLotName(label) || otherWord.test(label)) return false;
  return [text, ...(text.body ?? [])].some((place) => {
    const reach = distanceBetween(place, interior) * cornerNameShare;
    return corners.some(
      (corner) =>
        // Corners of a house on the lot don't count.
        corner.area >= area / 2 &&
        Math.abs(corner.x - place.x) <= reach &&
        Math.abs(corner.y - place.y) <= reach &&
        distanceBetween(corner, place) <= reach,
    );
  });
}
