import type { ImportedBoundary, PropertyInfo, SigefData, SurveyInfo, SurveyPoint } from '../core/records';
import type { ColumnMapping, PointColumns, SkippedRow } from './rawPoints';

export type ImportFormat =
  'landstar-html' | 'kml' | 'generic-csv' | 'ods' | 'sigef-pdf' | 'dxf' | 'dwg' | 'unknown';

export type ImportIssueCode =
  | 'EMPTY_FILE'
  | 'CORRUPT_FILE'
  | 'NO_POINTS_FOUND'
  | 'LOW_CONFIDENCE_FORMAT'
  | 'COLUMN_MAPPING_REQUIRED'
  | 'LAT_LON_CONVERTED'
  | 'ZONE_ASSUMED'
  | 'ZONE_METADATA_IGNORED'
  | 'DEGREES_MAY_BE_PACKED'
  | 'MISSING_ALTITUDE'
  | 'DUPLICATE_NAME'
  | 'DUPLICATE_CLOSING_VERTEX'
  | 'COORD_OUTSIDE_BRAZIL'
  | 'MISSING_QUALITY'
  | 'INVALID_NUMBER'
  | 'MISSING_NAME'
  /** The source breaks off or holds rows that were passed over: fewer points than it has. */
  | 'INCOMPLETE_FILE'
  | 'ODS_LIMIT_EXCEEDED'
  | 'ODS_SHEET_REQUIRED'
  | 'ODS_METADATA_PARTIAL'
  | 'PDF_LIMIT_EXCEEDED'
  | 'PDF_TEXT_LAYER_REQUIRED'
  | 'PDF_TOPOLOGY_MISMATCH'
  | 'PDF_MULTIRING_UNSUPPORTED'
  | 'PDF_METADATA_PARTIAL'
  | 'CAD_LIMIT_EXCEEDED'
  | 'CAD_MULTIPLE_BOUNDARIES'
  | 'CAD_BOUNDARY_FALLBACK'
  | 'CAD_CURVES_STRAIGHTENED'
  | 'CAD_OTHER_UNIT'
  | 'CAD_HEIGHTS_ASSUMED'
  | 'CAD_HIDDEN_LAYERS'
  | 'CAD_OTHER_NAMES'
  | 'CAD_PARCEL_LIST_TRUNCATED'
  | 'CAD_PARCEL_RECONSTRUCTION_FAILED';

export interface ImportIssue {
  code: ImportIssueCode;
  /** Portuguese text, shown as it is. */
  message: string;
  pointName?: string;
  /** 1-based: position among the rows read, or the sheet row of a spreadsheet. */
  row?: number;
  /** Only on the single error of a failed import. */
  fatal?: true;
}

export interface OdsSheetOption {
  name: string;
  pointCount: number;
  layout: 'sigef' | 'topocad-flat';
}

export interface PdfParcelOption {
  id: string;
  name: string;
  pointCount: number;
}

/** One lot of a drawing offered for choice; coordinates in drawing units. */
export interface CadParcelOption {
  id: string;
  name: string;
  pointCount: number;
  areaLabel?: string;
  vertices?: { e: number; n: number; name?: string }[];
}

/** `cadParcel` value that asks for the drawing's named marker blocks instead of a lot. */
export const cadMarkersParcelId = '__markers__';

/** `cadParcel` value that asks for the boundary around all lots, which lines within it cut into pieces. */
export const cadOutlineParcelId = '__outline__';

/** What was read of a file. */
export interface FileReading {
  points: SurveyPoint[];
  skipped: SkippedRow[];
  warnings: ImportIssue[];
  errors: ImportIssue[];
  info?: Partial<SurveyInfo>;
  detectedFormat: ImportFormat;
  coordSystem?: string;
  /** The points are UTM but no datum, zone or hemisphere is known, or their datum is one that can't be read. */
  needsCoordinateSystem?: boolean;
  /** What a drawing's title block or the name of a list's file says of it: whole, or only the datum. The user confirms it. */
  suggestedSystem?: string;
  /** The file gives degrees without their datum: the one in `coordSystem` is the format's usual one. */
  isDatumAssumed?: boolean;
  preserveVertexNames?: boolean;
  boundaries?: ImportedBoundary[];
  prefilledInfo?: Partial<PropertyInfo>;
  importedSigef?: Partial<SigefData>;

  /** Either of a point's two numbers may be the northing, and only the user knows which. */
  needsAxisOrder?: boolean;
  detectedSeparator?: string;
  columnMapping?: PointColumns;
  rawHeaders?: string[];
  sourceSheet?: string;
  sourceParcel?: string;
}

/** The fields of all questions to the user; a file that was read whole asks none. */
interface NoQuestion {
  needsColumnMapping?: undefined;
  rawRows?: undefined;
  needsOdsSheetSelection?: undefined;
  odsSheetOptions?: undefined;
  needsPdfParcelSelection?: undefined;
  pdfParcelOptions?: undefined;
  needsCadParcelSelection?: undefined;
  cadParcelOptions?: undefined;
}

type Only<Question> = Question & Omit<NoQuestion, keyof Question>;

/** What the user has to choose before the file can be read whole. */
type ImportQuestion =
  | Only<{ needsColumnMapping: true; rawRows: string[][] }>
  | Only<{ needsOdsSheetSelection: true; odsSheetOptions: OdsSheetOption[] }>
  | Only<{ needsPdfParcelSelection: true; pdfParcelOptions: PdfParcelOption[] }>
  | Only<{ needsCadParcelSelection: true; cadParcelOptions: CadParcelOption[] }>;

export type ImportResult = FileReading & (NoQuestion | ImportQuestion);

/** The result that asks it, with what is known of the file already. */
export const askUser = (
  detectedFormat: ImportFormat,
  question: ImportQuestion,
  known: Partial<FileReading>,
): ImportResult => ({
  points: [],
  skipped: [],
  warnings: [],
  errors: [],
  detectedFormat,
  ...known,
  ...question,
});

export interface ImportOptions {
  /** Zone label such as "22S" for geographic coordinates, instead of inferring it. */
  utmZone?: string;
  /** Coordinate-system text to report instead of the reader's own. */
  coordSystem?: string;
  /** "auto" or absent: detect. */
  separator?: string;
  /** When present, the first row is a header. */
  headerRow?: boolean | number;
  columnMapping?: ColumnMapping;
  odsSheet?: string;
  pdfParcel?: string;
  cadParcel?: string;
}

/** The error of a file that was read without finding a point. */
export const noticeNoPoints = (points: readonly SurveyPoint[], message: string): ImportIssue[] =>
  points.length > 0 ? [] : [{ code: 'NO_POINTS_FOUND', message }];

/** How a reader stops; only `importText` and `importFile` catch it. */
export class ImportParseError extends Error {
  readonly code: ImportIssueCode;

  constructor(code: ImportIssueCode, message: string) {
    super(message);
    this.name = 'ImportParseError';
    this.code = code;
  }
}

/** A reader of one text format, as format detection sees it. */
export interface TextImporter {
  id: ImportFormat;
  label: string;
  extensions: readonly string[];
  /** How surely the text is of this format, 0 to 1. */
  canParse(text: string, fileName: string): number;
  parse(text: string, fileName: string, options: ImportOptions): ImportResult;
}

export function buildFatalImportResult(
  code: ImportIssueCode,
  message: string,
  detectedFormat: ImportFormat,
): ImportResult {
  return {
    points: [],
    skipped: [],
    warnings: [],
    errors: [{ code, message, fatal: true }],
    detectedFormat,
  };
}
