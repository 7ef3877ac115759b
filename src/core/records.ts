/** One measured or typed point. Plane coordinates are UTM metres in the zone named by the survey. */
export interface SurveyPoint {
  id: string;
  name: string;
  e: number;
  n: number;
  /** Height in metres; 0 when the source gives none. */
  h: number;
  /** The source gives no height for a vertex that was measured: its `h` of 0 is no height of the ground. */
  lacksHeight?: true;
  /** Metres above the ellipsoid, as SIGEF asks for, where the source has them beside the height in `h`. */
  ellipsoidalH?: number;
  /** The source says that the height in `h` is above the sea, and has no other. */
  isOrthometric?: true;
  /** The same of a height that it says is above the ellipsoid. */
  isEllipsoidal?: true;
  /** How the receiver found the position; `gnssSolution.ts` has the words. */
  solution: string;
  /** How the satellites' places spread its errors, without a unit; 0 when the source gives none, as in the next two. */
  pdop: number;
  /** Metres, on the level. */
  hrms: number;
  /** Metres, in height. */
  vrms: number;
  /** As the source writes them. */
  date?: string;
  time?: string;
  /** The station that it was measured from. */
  base?: string;
  /** Metres, along each axis. */
  sigmaE?: number;
  sigmaN?: number;
  sigmaH?: number;
  /** SIGEF's code, such as "PG6". */
  positioningMethod?: string;
  /** The file's own word for it, such as "Estático", where that is no code. */
  methodWord?: string;
  /** The name that it had before the whole list was renamed. */
  fieldName?: string;
  /** How it came about where nothing was measured; `vertexSourceOf` tells for every point. */
  source?: VertexSource;
}

/**
 * How a vertex came about. "file" is a point of an imported file that says nothing of how it was measured, "walked" a
 * corner taken with the phone's own receiver, "divided" one that a division of a larger tract computed, "computed" one
 * constructed from others in a drawing, "sketched" one drawn on an empty sheet.
 */
export type VertexSource =
  'measured' | 'file' | 'typed' | 'walked' | 'traced' | 'registry' | 'divided' | 'computed' | 'sketched';

export interface SurveyInfo {
  name: string;
  coordinateSystem: string;
  /** Neither the source nor the user named the zone in `coordinateSystem`: it is only the likeliest one. */
  isZoneGuessed?: true;
  distanceUnit: string;
  version?: string;
  operator?: string;
}

export type SurveyFormat = 'ODS' | 'SIGEF_PDF' | 'LS7';

/**
 * The side from one vertex to the next as its source describes it: the survey's file, or the division that made a lot.
 * What the project says in its place was typed by the user.
 */
export interface ImportedBoundary {
  fromPointId: string;
  toPointId: string;
  confrontante?: string;
  boundaryType?: string;
  neighborCns?: string;
  neighborMatricula?: string;
  /** Another lot of the same division lies there. */
  isLot?: true;
}

/** Where a project made from a public parcel came from. */
export interface FundiarioMeta {
  sourceId: string;
  sourceLabel: string;
  confidenceLevel?: string;
  origin?: string;
  codImovel?: string;
  numCertif?: string;
  numProces?: string;
  dataCertif?: string;
  areaFonte?: string | number;
  fetchedAt?: string | number;
  /** The survey has every part, hole and corner that the registry has of the property. Older records don't tell. */
  isWhole?: boolean;
  /** Hectares of all that the registry has of it, as measured and not as declared. */
  wholeHa?: number;
}

export interface ParsedData {
  info: SurveyInfo;
  points: SurveyPoint[];
  format: SurveyFormat;
  /** What the user calls the file that it was read from: "CSV", "KML". */
  fileKind?: string;
  boundaries?: ImportedBoundary[];
  prefilledInfo?: Partial<PropertyInfo>;
  importedSigef?: Partial<SigefData>;
  /** The project that said all of this of a divided tract: what it leaves blank later was cleared there. */
  saidBy?: string;
  preserveVertexNames?: boolean;
  fundiarioMeta?: FundiarioMeta;
  /** The key of the outline as it was first found; the property's review through the years is stored under it. */
  surveyKey?: string;
}

export interface PropertyInfo {
  nomeImovel: string;
  proprietario: string;
  cpfCnpj: string;
  matricula: string;
  municipio: string;
  uf: string;
  comarca: string;
  /** As typed; `readDeclaredArea` tells the unit of a bare number. */
  areaDeclared: string;
  tipoServico: string;
  tecnico: string;
  crea: string;
  art: string;
  dataLaudo: string;
  localLaudo: string;
  codigoIncra?: string;
  tituloTecnico?: string;
  numeroDocumento?: string;
}

export interface CompanyInfo {
  nomeEmpresa: string;
  logoDataUrl: string;
  usarLogoNosDocumentos: boolean;
  mostrarNomeComLogo: boolean;
  assinaturaDataUrl?: string;
  carimboDataUrl?: string;
  timbreA4DataUrl?: string;
  primaryColor?: string;
  secondaryColor?: string;
  creaEmpresa?: string;
  cnpj?: string;
  endereco?: string;
  telefone?: string;
  /** The technician whom the user typed last, for the next project. */
  lastTecnico?: string;
  lastCrea?: string;
}

export const emptyCompanyInfo: CompanyInfo = {
  nomeEmpresa: '',
  logoDataUrl: '',
  usarLogoNosDocumentos: false,
  mostrarNomeComLogo: false,
};

export interface SigefData {
  cns: string;
  metodoPosicionamento: string;
  tipoLimite: string;
  sncr: string;
}

export const emptySigefData: SigefData = {
  cns: '',
  metodoPosicionamento: '',
  tipoLimite: '',
  sncr: '',
};

/** One neighbour text per side; side i runs from vertex i to vertex i + 1, the last back to the first. */
export type ConfrontanteList = string[];

export interface MemorialSegment {
  from: SurveyPoint;
  to: SurveyPoint;
  fromLabel: string;
  toLabel: string;
  /** Planar length in metres. */
  distance: number;
  /** Grid azimuth in degrees, clockwise from north, in [0, 360). */
  azimuth: number;
  azimuthDMS: string;
  confrontante: string;
}

export interface MemorialModel {
  vertices: SurveyPoint[];
  segments: MemorialSegment[];
  /** Square metres. */
  area: number;
  /** Metres. */
  perimeter: number;
  /** The mean of the vertices. */
  centroid: PlaneVertex;
  preserveNames: boolean;
}

export interface PhotoEntry {
  pointId: string;
  dataUrl: string;
  note: string;
}

export type PhotoMap = Map<string, PhotoEntry>;

export interface PlaneVertex {
  e: number;
  n: number;
}

export interface LatLon {
  lat: number;
  lon: number;
}

/** Degrees, longitude first, as GeoJSON and the map services write positions. */
export type LonLat = readonly [lon: number, lat: number];

export type LonLatBox = readonly [minLon: number, minLat: number, maxLon: number, maxLat: number];
