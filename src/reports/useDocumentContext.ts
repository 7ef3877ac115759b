/*
 * Turns a surveyed property into its document context, kept between renders.
 */
import { useMemo } from 'react';
import { buildDocumentContext, type DocumentContext } from '../core/documentContext';
import type { SurveyedProperty } from './exportProject';

export function useDocumentContext(property: SurveyedProperty): DocumentContext {
  const { polygon, info, parsedData, companyInfo } = property;
  // A new `property` object around the same four parts causes no rebuild.
  return useMemo(
    () => buildDocumentContext({ polygon, info, parsedData, companyInfo }),
    [polygon, info, parsedData, companyInfo],
  );
}
