/*
 * Turns the perimeter model, the property data and the parsed survey into the one object that
 * document generators read. The text of the coordinate system is parsed first and decides whether
 * vertices get degrees. Then vertices and sides are mapped in the order of the polygon, each side
 * joined with the boundary that the imported file holds for the same two points. Ids serve only
 * for that join and are left out of the result.
 */
import type { MinAvgMax } from '../format/format';
import type {
  CompanyInfo,
  ImportedBoundary,
  MemorialModel,
  MemorialSegment,
  ParsedData,
  PlaneVertex,
  PropertyInfo,
  SurveyPoint,
  VertexSource,
} from '../records';
import { boundaryPairKey, findRegistration, indexBoundaries } from '../survey/confrontantes';
import { getVertexLabel } from '../survey/vertexNames';
import { vertexSourceOf } from '../survey/vertexSources';
import {
  isOnGlobe,
  readCoordinateSystem,
  type SurveySystem,
  surveyToLatLon,
} from '../systems/coordinateSystem';
import { type CoordinateSystemInfo, parseCoordinateSystem } from '../systems/systemText';
import { trimOrNone } from '../texts';

/** A point of the survey as documents tell of it. */
export interface DocumentVertex extends Omit<SurveyPoint, 'id' | 'date' | 'time' | 'fieldName'> {
  /** As documents print it; `name` is the survey's. */
  label: string;
  /** Degrees; only for surveys in a zone of UTM. */
  lat?: number;
  lon?: number;
  source: VertexSource;
}

export interface DocumentSegment extends Omit<MemorialSegment, 'from' | 'to'> {
  /** Empty where nobody named one, or the file's was cleared. */
  confrontante: string;
  /**
   * Taken from the file's boundary for this side, whoever is named as neighbour now.
   */
  boundaryType?: string;
  /**
   * This and the registration number are set only while the neighbour is still the one in the
   * file, so that nobody gets another owner's registration.
   */
  neighborCns?: string;
  neighborMatricula?: string;
}

export interface GnssAlertPoint {
  name: string;
  solution: string;
  pdop: number;
  hrms: number;
  reason: string;
}

export interface GnssQualitySummary {
  hasGnssData: boolean;
  totalPoints: number;
  fixedCount: number;
  floatCount: number;
  autonomousCount: number;
  /** Measured, but the file names no solution. */
  unknownCount: number;
  pdop: MinAvgMax | undefined;
  hrms: MinAvgMax | undefined;
  vrms: MinAvgMax | undefined;
  noAltitudeCount: number;
  alertPoints: GnssAlertPoint[];
  score: number;
  status: 'excellent' | 'good' | 'attention' | 'critical';
}

/** All that a document generator reads of a project. */
export interface DocumentContext {
  imovel: PropertyInfo;
  empresa: CompanyInfo;
  coordSystem: CoordinateSystemInfo;
  area: number;
  perimeter: number;
  centroid: PlaneVertex;
  vertices: DocumentVertex[];
  /**
   * Mapped one to one from the polygon's sides. Their end points are gone, so the position in the
   * list is what ties a side to its vertices.
   */
  segments: DocumentSegment[];
  /**
   * The polygon's choice wins, even when it is false; the survey's counts only where the polygon
   * has none.
   */
  preserveNames: boolean;
  /** ISO 8601 in UTC. */
  generatedAt: string;
  gnss?: GnssQualitySummary;
  diagnosis?: unknown;
}

interface DocumentContextRequest {
  polygon: MemorialModel;
  info: PropertyInfo;
  parsedData: ParsedData;
  companyInfo: CompanyInfo;
  gnss?: GnssQualitySummary;
  diagnosis?: unknown;
  /**
   * A number means milliseconds since 1970. Left out, it is the current time; a value that is no
   * valid date makes the build throw.
   */
  generatedAt?: Date | string | number;
}

export function buildDocumentContext(request: DocumentContextRequest): DocumentContext {
  const { polygon, parsedData } = request;
  const coordinateSystem = parseCoordinateSystem(parsedData.info.coordinateSystem);
  // Local coordinates lie nowhere, whatever system the survey names.
  const hasDegrees = coordinateSystem.projection === 'UTM' && isOnGlobe(polygon, coordinateSystem.raw);
  // Stays undefined for local or non-UTM surveys, which then get neither latitude nor longitude.
  const system = hasDegrees ? readCoordinateSystem(coordinateSystem.raw) : undefined;
  // Indexed once, so that each side finds its boundary without a search through the list.
  const boundaryBySide = indexBoundaries(parsedData.boundaries ?? []);
  return {
    imovel: request.info,
    empresa: request.companyInfo,
    coordSystem: coordinateSystem,
    area: polygon.area,
    perimeter: polygon.perimeter,
    centroid: polygon.centroid,
    vertices: polygon.vertices.map((point, i) => describeVertex(point, getVertexLabel(polygon, i), system)),
    segments: polygon.segments.map((side) => describeSegment(side, boundaryBySide)),
    preserveNames: polygon.preserveNames ?? parsedData.preserveVertexNames ?? false,
    generatedAt: new Date(request.generatedAt ?? Date.now()).toISOString(),
    gnss: request.gnss,
    diagnosis: request.diagnosis,
  };
}

/**
 * The spread comes first because the trimmed base must replace the raw one. Spreading an undefined
 * system adds no keys, so a vertex without degrees lacks them altogether.
 */
function describeVertex(point: SurveyPoint, label: string, system: SurveySystem | undefined): DocumentVertex {
  const { id: _id, date: _date, time: _time, fieldName: _fieldName, ...described } = point;
  return {
    ...described,
    label,
    ...(system && surveyToLatLon(point, system)),
    base: trimOrNone(point.base),
    source: vertexSourceOf(point),
  };
}

function describeSegment(
  side: MemorialSegment,
  boundaryBySide: Map<string, ImportedBoundary>,
): DocumentSegment {
  const { from, to, ...described } = side;
  // The key is the same for both directions of a side. Without an entry, the boundary type stays
  // undefined.
  const boundary = boundaryBySide.get(boundaryPairKey(from.id, to.id) ?? '');
  return {
    ...described,
    confrontante: side.confrontante.trim(),
    boundaryType: boundary?.boundaryType,
    ...findRegistration(boundary, side.confrontante),
  };
}
