/*
 * Turns whatever the store holds into watched farms and alerts that the rest of the program can
 * rely on for their shape. Each known field has a check in a table; the fields that pass are laid
 * over defaults, so a damaged one falls back without costing the whole entry. Only an entry that
 * can't be identified, or a farm that can't be placed, is given up as undefined.
 */
import { isRecord } from '../core/isRecord';
import type { FeatureGeometry, LonLat, LonLatRing } from '../core/publicFeature';
import { bboxCenter, geometryBbox, type LatLonBounds } from './farmGeometry';
import { isNumber, isText, keepFitting, listOf, orNull, recordOf } from './recordForms';
import type { FarmAlert, WatchedFarm, WatchedFarmSnapshot } from './watchlist';

/** Another version, or a damaged store, may have left anything: one field must not take the others' screen along. */
const isFlag = (value: unknown): value is boolean => typeof value === 'boolean';
/**
 * More than two numbers are allowed, as a position may carry a height.
 */
const isLonLat = (value: unknown): value is LonLat => listOf(isNumber)(value) && value.length >= 2;
/**
 * Four positions are the least for a closed ring: a triangle and its first corner again.
 */
const isRing = (value: unknown): value is LonLatRing => listOf(isLonLat)(value) && value.length >= 4;
const isRings = (value: unknown): value is LonLatRing[] => listOf(isRing)(value) && value.length > 0;

function isOutline(value: unknown): value is FeatureGeometry {
  if (!isRecord(value)) return false;
  const { type, coordinates } = value;
  if (type === 'Polygon') return isRings(coordinates);
  // The check on the length is needed because an empty list passes listOf, and an outline without
  // parts has no place.
  return type === 'MultiPolygon' && listOf(isRings)(coordinates) && coordinates.length > 0;
}

const isBox = recordOf<LatLonBounds>({
  minLon: isNumber,
  minLat: isNumber,
  maxLon: isNumber,
  maxLat: isNumber,
});

/**
 * Checked one by one like the farm's own fields, so a damaged count doesn't discard the others,
 * such as the known process numbers.
 */
const snapshotFields = {
  anmProcessos: listOf(isText),
  focos48h: isNumber,
  focosLocais: isNumber,
  deterAlertIds: listOf(isText),
  deterVistoEm: isNumber,
  ndviUltimo: isNumber,
  atualizadoEm: isNumber,
};

/**
 * The centre and the snapshot need only be records here: readStoredFarm computes the one anew from
 * the box and checks the other field by field.
 */
const farmFields = {
  id: isText,
  titulo: isText,
  codigo: isText,
  municipio: isText,
  uf: isText,
  sourceLabel: isText,
  areaHa: orNull(isNumber),
  bbox: isBox,
  center: isRecord,
  ring: isRing,
  outline: isOutline,
  addedAt: isNumber,
  lastCheckAt: orNull(isNumber),
  snapshot: isRecord,
  semResposta: listOf(isText),
  semDesmatamento: isFlag,
};

/** None without a name of its own or a place. */
export function readStoredFarm(stored: unknown): WatchedFarm | undefined {
  const kept = keepFitting(stored, farmFields) as Partial<WatchedFarm>;
  const { id, outline, ring } = kept;
  // A farm without a sound box gets one from its outline, or failing that from its ring.
  const bbox = kept.bbox ?? geometryBbox(outline ?? { coordinates: ring });
  if (id === undefined || !bbox) return undefined;
  // The order matters: defaults first, kept fields over them, and last the values that must win,
  // so that a stored centre can't disagree with the box.
  return {
    titulo: 'Fazenda',
    codigo: '',
    sourceLabel: '',
    areaHa: null,
    addedAt: 0,
    lastCheckAt: null,
    ...kept,
    id,
    bbox,
    center: bboxCenter(bbox),
    snapshot: keepFitting<WatchedFarmSnapshot>(kept.snapshot, snapshotFields),
  };
}

const alertFields = {
  id: isText,
  farmId: isText,
  kind: isText,
  severity: isText,
  titulo: isText,
  detalhe: isText,
  detectedAt: isNumber,
  publicadoEm: isText,
  seen: isFlag,
  imagens: isRecord,
  local: isOutline,
};

/**
 * An alert needs its own id and that of its farm; everything else has a default or may be absent.
 * The pictures are checked singly, so one of the two can survive without the other.
 */
export function readStoredAlert(stored: unknown): FarmAlert | undefined {
  const kept = keepFitting(stored, alertFields) as Partial<FarmAlert>;
  const { id, farmId, imagens } = kept;
  if (id === undefined || farmId === undefined) return undefined;
  return {
    kind: 'info',
    severity: 'atencao',
    titulo: 'Alerta',
    detalhe: '',
    // A warning that stays too long is better than none.
    detectedAt: Date.now(),
    seen: false,
    ...kept,
    id,
    farmId,
    ...(imagens && { imagens: keepFitting(imagens, { antes: isText, depois: isText }) }),
  };
}
