import type { ConfidenceLevel } from '../../core/earth/publicFeature';
import type { LonLatBox } from '../../core/records';
import { settings } from '../../platform/settings';
import { bboxesOverlapStrict } from '../boxes';

/** The published datasets. */
export type DatasetId = 'car' | 'sigef' | 'ambiental' | 'iterpa' | 'basemap';

/** The datasets of properties; the others hold what lies around and over them. */
export const isPropertyBase = (id: DatasetId) => id === 'car' || id === 'sigef';

/** There stand the manifest and the files, which cover a box each. */
export const datasetFolder = (id: DatasetId) => `${settings.publishedDataBaseUrl}/${id}`;

/** `manifest.json` of a dataset. */
export interface DatasetManifest {
  /** When the dataset was built; it is also its version. */
  generatedAt: string;
  layers: DatasetLayer[];
}

export interface DatasetLayer {
  id: string;
  label: string;
  confidenceLevel: ConfidenceLevel;
  usableAsProject: boolean;
  warning: string;
  diagnostic?: string;
  chunks: DatasetChunk[];
}

/** A file of GeoJSON features. */
export interface DatasetChunk {
  id: string;
  /** Relative to the dataset's folder. */
  file: string;
  bbox: LonLatBox;
  count: number;
}

/** The attributes that may hold a parcel's code, in the order in which they are looked at. */
export const codeAttributeKeys = ['cod_imovel', 'codigo_imovel', 'codigo_imo', 'parcela_co', 'cd_sipra'];

interface FeatureRules {
  /** For features whose layer says nothing of its own. */
  defaultDiagnostic?: string;
  /** They keep every attribute; the others lose those about persons. */
  keepAllProps?: boolean;
}

/** How features are made of what a dataset publishes. */
export const featureRules: Readonly<Record<DatasetId, FeatureRules>> = {
  car: {
    defaultDiagnostic:
      'Perímetro carregado da base CAR. O CAR é declaratório e ambiental. Para documento técnico oficial, confira com levantamento GNSS/RTK, matrícula e situação registral.',
  },
  sigef: {
    defaultDiagnostic:
      'Geometria certificada do SIGEF/INCRA. Confira a situação atual da parcela, a responsabilidade técnica e a matrícula registral antes do documento oficial.',
  },
  ambiental: { keepAllProps: true },
  iterpa: { keepAllProps: true },
  basemap: {},
};

export function chunksInBbox({ chunks }: DatasetLayer, box: LonLatBox): DatasetChunk[] {
  return chunks.filter(({ bbox }) => bboxesOverlapStrict(bbox, box));
}
