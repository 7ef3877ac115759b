import type { ConfidenceLevel } from '../core/publicFeature';
import type { LonLatBox } from '../core/webMercator';
import { settings } from '../platform/settings';
import { bboxesOverlapStrict } from './boxes';

export type DatasetId = 'car' | 'sigef' | 'ambiental' | 'iterpa' | 'basemap' | 'incra';

/** The datasets of properties; the others hold what lies around and over them. */
export const isPropertyBase = (id: DatasetId) => id === 'car' || id === 'sigef';

/** A published dataset: a folder with a manifest and files that cover a box each. */
export interface StaticSourceConfig {
  folder: string;
  logTag: string;
  /** For features whose layer says nothing of its own. */
  defaultDiagnostic?: string;
  /** Its features keep every attribute; the others lose those about persons. */
  keepAllProps?: boolean;
  /** Not asked for in this version. */
  isOff?: boolean;
}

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

const folderOf = (name: string) => `${settings.publishedDataBaseUrl}/${name}`;

export const staticSources: Readonly<Record<DatasetId, StaticSourceConfig>> = {
  car: {
    folder: folderOf('car'),
    logTag: 'CAR',
    defaultDiagnostic:
      'Perímetro carregado da base CAR. O CAR é declaratório e ambiental. Para documento técnico oficial, confira com levantamento GNSS/RTK, matrícula e situação registral.',
  },
  sigef: {
    folder: folderOf('sigef'),
    logTag: 'SIGEF',
    defaultDiagnostic:
      'Geometria certificada do SIGEF/INCRA. Confira a situação atual da parcela, a responsabilidade técnica e a matrícula registral antes do documento oficial.',
  },
  ambiental: {
    folder: folderOf('ambiental'),
    logTag: 'AMBIENTAL',
    keepAllProps: true,
  },
  iterpa: { folder: folderOf('iterpa'), logTag: 'ITERPA', keepAllProps: true },
  basemap: { folder: folderOf('basemap'), logTag: 'BASEMAP' },
  incra: {
    folder: '/data/incra-acervo',
    logTag: 'INCRA',
    defaultDiagnostic:
      'Dado fundiário do Acervo INCRA. Referência cadastral — confira a situação atual do imóvel no portal SIGEF antes do documento oficial.',
    isOff: true,
  },
};

export function chunksInBbox({ chunks }: DatasetLayer, box: LonLatBox): DatasetChunk[] {
  return chunks.filter(({ bbox }) => bboxesOverlapStrict(bbox, box));
}
