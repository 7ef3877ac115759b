import { isFinitePosition, isRecord } from '../core/checks';
import type { FeatureGeometry, LonLatRing } from '../core/earth/publicFeature';
import { isFiniteNumber } from '../core/numbers';
import type { LatLon } from '../core/records';
import { boxOfCoordinates } from '../registries/boxes';
import { type Form, isText, keepFitting, listOf, orNull, recordOf } from './recordForms';

/** Degrees. */
export interface LatLonBounds {
  minLon: number;
  minLat: number;
  maxLon: number;
  maxLat: number;
}

/** The box around all positions of any GeoJSON geometry; none when it has no finite one. */
export function geometryBbox(geometry: unknown): LatLonBounds | null {
  const { coordinates } = (geometry ?? {}) as { coordinates?: unknown };
  const [minLon, minLat, maxLon, maxLat] = boxOfCoordinates(coordinates);
  return Number.isFinite(minLon) ? { minLon, minLat, maxLon, maxLat } : null;
}

export function bboxCenter({ minLon, minLat, maxLon, maxLat }: LatLonBounds): LatLon {
  return { lat: (minLat + maxLat) / 2, lon: (minLon + maxLon) / 2 };
}

/** What a farm's dossier hands over when the user asks to watch it. */
export interface WatchFarmRequest {
  id: string;
  titulo: string;
  /** Such as a CAR code; may be empty. */
  codigo: string;
  /** Older records lack both. */
  municipio?: string;
  uf?: string;
  sourceLabel: string;
  areaHa: number | null;
  geometry: FeatureGeometry;
  /** The key of its review through the years, which the thinned outline no longer tells; older records lack it. */
  surveyKey?: string;
}

/** What each source said at its last answer; a field that is missing was never answered. */
export interface WatchedFarmSnapshot {
  anmProcessos?: string[];
  focos48h?: number;
  /** A hash of each fire's place. */
  focosVistos?: number[];
  /** What older records have instead, if anything: one hash of all places. */
  focosLocais?: number;
  /** Of every answer so far. */
  deterAlertIds?: string[];
  /** When clearings were last heard of; older records lack it. */
  deterVistoEm?: number;
  ndviUltimo?: number;
  atualizadoEm?: number;
}

export interface WatchedFarm extends Omit<WatchFarmRequest, 'geometry'> {
  bbox: LatLonBounds;
  center: LatLon;
  /** The largest part's outline, thinned and closed. */
  ring?: LonLatRing;
  /** All parts, exact to about a metre; older records lack it. */
  outline?: FeatureGeometry;
  /** Milliseconds since the epoch, as all times here. */
  addedAt: number;
  /** Null until a source has answered. */
  lastCheckAt: number | null;
  snapshot: WatchedFarmSnapshot;
  /** Names of the sources of which nothing was heard at that check. */
  semResposta?: string[];
  /** The last check didn't look for clearings: the user has no account at the alerts service. */
  semDesmatamento?: boolean;
}

export type FarmAlertKind = 'mineracao' | 'queimada' | 'desmatamento' | 'ndvi' | 'info';
type FarmAlertSeverity = 'critico' | 'atencao' | 'info';

export interface FarmAlert {
  id: string;
  farmId: string;
  kind: FarmAlertKind;
  severity: FarmAlertSeverity;
  titulo: string;
  detalhe: string;
  detectedAt: number;
  /** The day on which the source published a clearing, as it writes it. */
  publicadoEm?: string;
  /** The alerts centre has shown it. */
  seen: boolean;
  /** Addresses of satellite pictures. */
  imagens?: { antes?: string; depois?: string };
  /** Where it is, when the source says so. */
  local?: FeatureGeometry;
}

/** Another version, or a damaged store, may have left anything: one field must not take the others' screen along. */
const isFlag = (value: unknown): value is boolean => typeof value === 'boolean';
const isRing = (value: unknown): value is LonLatRing => listOf(isFinitePosition)(value) && value.length >= 4;
const isRings = (value: unknown): value is LonLatRing[] => listOf(isRing)(value) && value.length > 0;

function isOutline(value: unknown): value is FeatureGeometry {
  if (!isRecord(value)) return false;
  const { type, coordinates } = value;
  if (type === 'Polygon') return isRings(coordinates);
  return type === 'MultiPolygon' && listOf(isRings)(coordinates) && coordinates.length > 0;
}

const isBox = recordOf<LatLonBounds>({
  minLon: isFiniteNumber,
  minLat: isFiniteNumber,
  maxLon: isFiniteNumber,
  maxLat: isFiniteNumber,
});

const snapshotFields = {
  anmProcessos: listOf(isText),
  focos48h: isFiniteNumber,
  focosVistos: listOf(isFiniteNumber),
  focosLocais: isFiniteNumber,
  deterAlertIds: listOf(isText),
  deterVistoEm: isFiniteNumber,
  ndviUltimo: isFiniteNumber,
  atualizadoEm: isFiniteNumber,
};

/** What is read field by field; the middle follows from the box. */
type FarmFields = Omit<WatchedFarm, 'center' | 'snapshot'>;

const farmFields = {
  id: isText,
  titulo: isText,
  codigo: isText,
  municipio: isText,
  uf: isText,
  sourceLabel: isText,
  surveyKey: isText,
  areaHa: orNull(isFiniteNumber),
  bbox: isBox,
  ring: isRing,
  outline: isOutline,
  addedAt: isFiniteNumber,
  lastCheckAt: orNull(isFiniteNumber),
  semResposta: listOf(isText),
  semDesmatamento: isFlag,
};

/** None without a name of its own or a place. */
export function readStoredFarm(stored: unknown): WatchedFarm | undefined {
  if (!isRecord(stored)) return undefined;
  const kept = keepFitting<FarmFields>(stored, farmFields);
  const { id, outline, ring } = kept;
  const bbox = kept.bbox ?? geometryBbox(outline ?? { coordinates: ring });
  if (id === undefined || !bbox) return undefined;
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
    snapshot: keepFitting<WatchedFarmSnapshot>(stored.snapshot, snapshotFields),
  };
}

const alertFields = {
  id: isText,
  farmId: isText,
  // Those of a later version stay as they are: screens show them as information.
  kind: isText as Form<FarmAlertKind>,
  severity: isText as Form<FarmAlertSeverity>,
  titulo: isText,
  detalhe: isText,
  detectedAt: isFiniteNumber,
  publicadoEm: isText,
  seen: isFlag,
  local: isOutline,
};

export function readStoredAlert(stored: unknown): FarmAlert | undefined {
  if (!isRecord(stored)) return undefined;
  const kept = keepFitting<Omit<FarmAlert, 'imagens'>>(stored, alertFields);
  const { id, farmId } = kept;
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
    imagens: isRecord(stored.imagens)
      ? keepFitting(stored.imagens, { antes: isText, depois: isText })
      : undefined,
  };
}
