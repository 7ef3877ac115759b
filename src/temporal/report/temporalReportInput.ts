import type { FeatureGeometry, LonLatRing } from '../../core/earth/publicFeature';
import type { LonLatBox } from '../../core/records';
import type { SatelliteBackdrop } from '../reportParts/propertyMapPdf';
import type { ReportProperty } from '../reportParts/reportProperty';
import type { ReviewFigures } from '../review/areas/areaAnalysis';
import type { OfficialCrosscheck } from '../review/areas/officialCrosscheck';
import type { TemporalCampaign } from '../review/record/surveyModel';
import type { ReportIssuer } from '../review/reportIssuer';

/** What the report on a review through the years is made of. */

export interface SceneEvidence {
  /** Blank or missing when no picture is attached. */
  dataUrl?: string;
  /** The place of the picture on earth; unknown for a file that the user attached. */
  box?: LonLatBox;
  acquiredAt?: string;
  provider?: string;
  sensor?: string;
  product?: string;
  attribution?: string;
  sceneId?: string;
  reference?: string;
  spatialResolutionM?: number;
  cloudCoverPct?: number;
  fileName?: string;
  /** Bytes. */
  fileSize?: number;
  sha256?: string;
  integrity?: 'verified' | 'hash_recorded' | 'not_verified' | 'mismatch';
}

export interface ObservationEvidence {
  id?: string;
  year: number;
  label?: string;
  classLabel?: string;
  /** When the interpreter noted it. */
  detectedAt?: string;
  interpretationMethod?: string;
  notes?: string;
  /** The rings of each of its polygons. */
  outlines?: readonly (readonly LonLatRing[])[];
  before?: SceneEvidence;
  after?: SceneEvidence;
}

/** Areas in hectares. Earlier versions measured only the gross one. */
interface ReviewAreas {
  grossHa: number;
  uniqueHa?: number;
  newHa?: number;
  recurrentHa?: number;
}

export interface YearMetrics extends ReviewAreas {
  year: number;
}

export interface AreaMetrics extends ReviewAreas {
  byYear?: YearMetrics[];
}

export interface TemporalReportInput {
  analysis: ReviewFigures;
  property: ReportProperty;
  propertyGeometry: FeatureGeometry;
  satellite?: SatelliteBackdrop | null;
  coverSatellite?: SatelliteBackdrop | null;
  emitente?: ReportIssuer | null;
  imagerySource: string;
  basemapSource?: string;
  issuedAt?: string;
  /** Those of the analysis, if missing. */
  areaMetrics?: AreaMetrics;
  evidence?: readonly ObservationEvidence[];
  officialCrosscheck?: OfficialCrosscheck;
  reportNumber?: string;
  campaign?: Partial<TemporalCampaign>;
  interpretationMethod?: string;
}
