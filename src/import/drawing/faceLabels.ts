import { findBox, isPointInRing, type PlanePoint } from '../../core/geometry/ring';
import { distanceBetween } from '../../core/geometry/segment';
import { groupBy } from '../../core/lists';
import { isAtLeastHalf } from './cadMarkers';
import type { CadText } from './cadRecords';
import type { CadFace } from './lineNetwork';
import { dropMeasures, isMeasure, isPlausibleVertexName } from './plausibleNames';

/** A closed area with the text that labels it, if there is one. */
export interface LabelledFace extends CadFace {
  label?: string;
}

/** A text in the smallest face around it. */
interface PlacedText<Face> {
  face: Face;
  label: string;
  /** From the face's middle. */
  distance: number;
}

/** Of several texts in a face the one nearest to its middle is the label. */
export function labelFaces(faces: readonly CadFace[], texts: readonly CadText[]): LabelledFace[] {
  const placed = groupBy(placeTexts(texts, isPlausibleLabel, faces), ({ face }) => face);
  return faces.map((face) => {
    const [first, ...others] = placed.get(face) ?? [];
    const nearest = others.reduce(
      (best, each) => (best && best.distance <= each.distance ? best : each),
      first,
    );
    return { ...face, label: nearest?.label };
  });
}

/**
 * Labels lots whose number stands by itself, or below the word "Lote". Points and heights are bare numbers, too: those
 * of lots stand alone, each in its own, and in most of them.
 */
export function labelNumberedFaces(
  faces: readonly LabelledFace[],
  texts: readonly CadText[],
): readonly LabelledFace[] {
  const placed = groupBy(placeTexts(texts, isBareNumber, faces), ({ face }) => face);
  const numbers = new Map(
    [...placed].flatMap(([face, [first, second]]) => (first && !second ? [[face, first.label]] : [])),
  );
  if (numbers.size < 2 || !isAtLeastHalf(numbers.size, faces.length)) return faces;
  return faces.map((face) => {
    const { label = 'Lote' } = face;
    const number = numbers.get(face);
    return number && /^(?:lote|lt)\W*$/i.test(label) ? { ...face, label: `${label} ${number}` } : face;
  });
}

const isBareNumber = (text: string) => /^\d{1,3}$/.test(text);

/** The wanted texts that name an area. */
function placeTexts<Face extends CadFace>(
  texts: readonly CadText[],
  isWanted: (label: string) => boolean,
  faces: readonly Face[],
): PlacedText<Face>[] {
  const corners = faces.flatMap(({ vertices, area }) => vertices.map(({ x, y }) => ({ x, y, area })));
  const smallestFirst = faces
    .map((face) => ({ face, box: findBox(face.vertices) }))
    .sort((a, b) => a.face.area - b.face.area);
  return texts.flatMap((text) => {
    const label = dropMeasures(text.content);
    if (!isWanted(label)) return [];
    const face = smallestFirst.find(
      ({ face, box }) => text.y >= box.minY && text.y <= box.maxY && isPointInRing(text, face.vertices),
    )?.face;
    if (!face || namesCorner(text, face, corners)) return [];
    return [{ face, label, distance: distanceBetween(text, face.interior) }];
  });
}

const longestLabel = 48;

/** Of texts with "nº" only those that number a lot are its label: others tell its registration or its street. */
const isPlausibleLabel = (text: string) =>
  text.length <= longestLabel &&
  /[A-Za-zÀ-ÿ]/.test(text) &&
  !isMeasure(text) &&
  (!/[º°]/.test(text) || isLotName(text));

const lotWord = 'lotes?|quadra|gleba|quinh[ãa]o|parcela|ch[áa]cara|s[íi]tio|[áa]rea|im[óo]vel|terreno|setor';

/** A lot's name and number, also in short ("LT 3", "Q2") or with a sign ("Lote Nº 3", "1º Quinhão"). */
const lotName = new RegExp(
  [
    String.raw`(?:^|[^a-zà-ÿ])(?:${lotWord}|lte?|l|qd|q)[\s.:_-]*(?:n(?:\.?[º°]|[o.])[\s.:]*)?\d`,
    String.raw`\d\s*[ºª°]\s*(?:${lotWord})(?![a-zà-ÿ])`,
  ].join('|'),
  'i',
);

export const isLotName = (label = '') => lotName.test(label);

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
