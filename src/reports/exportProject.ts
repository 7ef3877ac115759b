import type { CompanyInfo, MemorialModel, ParsedData, PhotoMap, PropertyInfo } from '../core/records';

/** What every document of an open project is made from. */
export interface ExportProject {
  polygon: MemorialModel;
  info: PropertyInfo;
  parsedData: ParsedData;
  /** The memorial descritivo as plain text. */
  memorial: string;
  companyInfo: CompanyInfo;
  photos: PhotoMap;
}
