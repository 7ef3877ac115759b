import type { PublicFeature } from '../../core/publicFeature';

/** One of several sheets or parcels of a file. */
export interface ImportChoice {
  file: File;
  kind: 'ods' | 'pdf';
  options: readonly { id: string; name: string; pointCount: number; sub: string }[];
}

/** The areas of a file, with what the user should know of them. */
export interface MapAddition {
  kind: 'areas';
  features: readonly PublicFeature[];
  /** They are one survey instead of a layer. */
  isSurvey: boolean;
  caution?: string;
}

/** What a file brings onto the map, what is still to be chosen, or why nothing can be shown. */
export type FileAnswer =
  MapAddition | { kind: 'choice'; choice: ImportChoice } | { kind: 'refusal'; message: string };
