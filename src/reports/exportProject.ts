import { useMemo } from 'react';
import { buildDocumentContext, type DocumentContext } from '../core/memorial/documentContext';
import type { CompanyInfo, MemorialModel, ParsedData, PhotoMap, PropertyInfo } from '../core/records';

/** A surveyed property, as reports and tables are made of it. */
export interface SurveyedProperty {
  polygon: MemorialModel;
  info: PropertyInfo;
  parsedData: ParsedData;
  companyInfo: CompanyInfo;
}

/** The same as plans and memorials are made of it. */
export interface DrawnProperty extends Omit<SurveyedProperty, 'parsedData'> {
  /** The coordinate system as a text. */
  coordSystem: string;
}

/** What every document of an open project is made from. */
export interface ExportProject extends SurveyedProperty {
  /** The memorial descritivo as plain text. */
  memorial: string;
  photos: PhotoMap;
}

export function useDocumentContext(property: SurveyedProperty): DocumentContext {
  const { polygon, info, parsedData, companyInfo } = property;
  return useMemo(
    () => buildDocumentContext({ polygon, info, parsedData, companyInfo }),
    [polygon, info, parsedData, companyInfo],
  );
}
