import type { LonLat, ParsedData, SurveyPoint } from '../records';

/** How far a geometry may be trusted. */
export type ConfidenceLevel = 'certified' | 'declaratory' | 'reference' | 'user' | 'estimated';

/** The closing position may be repeated or not. */
export type LonLatRing = LonLat[];

export interface PolygonGeometry {
  type: 'Polygon';
  /** The outer ring first; none for a feature that carries only attributes. */
  coordinates: LonLatRing[];
}

interface MultiPolygonGeometry {
  type: 'MultiPolygon';
  coordinates: LonLatRing[][];
}

export type FeatureGeometry = PolygonGeometry | MultiPolygonGeometry;

export interface ExternalLink {
  label: string;
  url: string;
}

/**
 * One polygon that the map can select, show on a card and turn into a project, whatever produced it: a published
 * registry, a look-up at a tapped point, an imported file or survey, a lot of a CAD drawing.
 */
export interface PublicFeature {
  /** Unique among the features shown at one time. */
  id: string;
  /** A catalogue id, the id of a published layer, or `imported-survey`. */
  sourceId: string;
  sourceLabel: string;
  confidenceLevel: ConfidenceLevel;
  geometry: FeatureGeometry;
  /** As the source gives them, without personal data. */
  properties: Record<string, unknown>;
  /** What the user is shown. */
  sanitizedProperties: Record<string, unknown>;
  /** Hectares that the source declares, above 0. */
  areaHa?: number;
  /** ISO 8601. */
  fetchedAt?: string;
  isUsableAsProject: boolean;
  warning: string;
  /** Replaces the text about how far the geometry can be trusted. */
  diagnosticMessage?: string;
  externalLinks?: ExternalLink[];
  /** The key of its review through the years, from before its outline was changed a little. */
  surveyKey?: string;
  /** One for each position of the main outline, where its file tells them; 0 says nothing. */
  heights?: readonly number[];
  /** UTM zone of the survey whose outline it is. */
  zone?: string;
  survey?: OutlinedSurvey;
}

/** What a project made of a survey's outline takes from the survey. */
export interface OutlinedSurvey
  extends Pick<
    ParsedData,
    'boundaries' | 'prefilledInfo' | 'importedSigef' | 'preserveVertexNames' | 'fundiarioMeta'
  > {
  /** One for each corner of the outline. */
  points: readonly SurveyPoint[];
}

/** A parcel beside a property, as a plan shows it. */
export interface NeighbourParcel {
  /** May be empty. */
  label: string;
  /** Longitude first in spite of the name; the outer ring first. */
  ringsLatLon: readonly (readonly LonLat[])[];
}
