/*
 * Prepares what the PDF makers need and calls them by name. `renderReport` turns a surveyed
 * property into the document context that a report is built from, while `renderPhotoReport`
 * fetches the mini maps first and then passes its facts on one by one.
 */
import { buildDocumentContext } from '../core/memorial/documentContext';
import type { CompanyInfo, MemorialModel, PhotoMap, PropertyInfo, SurveyPoint } from '../core/records';
import { nameSurveyPoints } from '../core/survey/vertexNames';
import type { photoMakers } from '../photos/photoMakers';
import type { PhotoReportOptions } from '../photos/premiumPhotoReport';
import { fetchVertexMiniMaps } from '../photos/vertexMiniMaps';
import { pdfMakerFor } from '../print/pdf/pdfMakerFor';
import { exportThemeKey } from '../print/planThemes';
import type { DocumentRenderOptions } from '../print/reportFacts';
import { resolveDocumentImages } from '../project/signature';
import { summarizeGnssQuality } from '../quality/gnss/gnssQuality';
import type { SurveyedProperty } from './exportProject';
import type { reportMakers } from './reportMakers';

/** The project's reports as PDF bytes. What goes wrong reaches the caller. */

const makeReport = pdfMakerFor<typeof reportMakers>();
/**
 * The maker modules are imported as types only: names and arguments are checked, but nothing of
 * them is loaded from here.
 */
const makePhotoReport = pdfMakerFor<typeof photoMakers>();

export type ReportName = keyof typeof reportMakers;

/**
 * Leaving out `options` brings in the company's images; passing `{}` does not.
 */
export async function renderReport(
  name: ReportName,
  property: SurveyedProperty,
  options: DocumentRenderOptions = resolveDocumentImages(property.companyInfo),
  themeKey = exportThemeKey,
) {
  const { polygon } = property;
  // The others say nothing of how well the vertices were measured, or count for themselves.
  const gnss =
    name === 'laudo' ? summarizeGnssQuality(nameSurveyPoints(polygon.vertices, polygon)) : undefined;
  // `gnss` stands after the spread, so it replaces any such value that the property carries.
  return makeReport(name, buildDocumentContext({ ...property, gnss }), themeKey, options);
}

interface PhotoReportFacts {
  points: readonly SurveyPoint[];
  photos: PhotoMap;
  info: PropertyInfo;
  companyInfo: CompanyInfo;
  coordinateSystem: string;
  polygon?: MemorialModel | null;
}

export async function renderPhotoReport(
  { points, photos, info, companyInfo, coordinateSystem, polygon }: PhotoReportFacts,
  options: PhotoReportOptions = resolveDocumentImages(companyInfo),
  themeKey = exportThemeKey,
) {
  // Without a polygon the points go on as they came. The maps are fetched with the points as
  // given, not with the renamed ones.
  return makePhotoReport(
    'premiumPhotoReport',
    polygon ? nameSurveyPoints(points, polygon) : points,
    photos,
    info,
    companyInfo,
    coordinateSystem,
    await fetchVertexMiniMaps(points, photos, coordinateSystem, polygon),
    themeKey,
    options,
  );
}
