/*
 * Builds the facts that report tests start from and reads the printed result back.
 * `buildTestContext` fills in whatever a test leaves out; the test hands the context to a report's
 * builder, and `printReport` turns the resulting definition into pages that can be searched for
 * text.
 */
import type { TDocumentDefinitions } from 'pdfmake/interfaces';
import { buildDocumentContext, type DocumentContext } from '../core/memorial/documentContext';
import { emptyPropertyInfo } from '../core/memorial/propertyInfo';
import type { CompanyInfo, MemorialModel, ParsedData, PropertyInfo, SurveyPoint } from '../core/records';
import { dropBlanks, type PrintedPage, readPdf } from '../documents/pdf.testkit';
import {
  buildTestModel,
  plainCompanyInfo,
  testCoordinateSystem,
  testPropertyInfo,
} from '../documents/surveys.testkit';
import { renderDocumentPdf } from '../print/pdf/flowPdf';
import { summarizeGnssQuality } from '../quality/gnss/gnssQuality';

export { dropBlanks };

/** A survey as reports receive it. */
export interface TestReportFacts {
  polygon?: MemorialModel;
  info?: PropertyInfo;
  company?: CompanyInfo;
  /**
   * Left out, this takes the test system; an empty string is kept, which lets a test print a
   * survey without one.
   */
  system?: string;
}

/**
 * A fixed time keeps printed dates the same on every run: a property without a date of its own
 * prints 05 de março de 2027.
 */
export const generatedAt = '2027-03-05T13:22:07Z';

export function buildTestParsedData(polygon: MemorialModel, system = testCoordinateSystem): ParsedData {
  const info = { name: 'Levantamento', coordinateSystem: system, distanceUnit: 'm' };
  return { info, points: polygon.vertices, format: 'LS7' };
}

export function buildTestContext(facts: TestReportFacts = {}): DocumentContext {
  const { polygon = buildTestModel(4), info = testPropertyInfo, company = plainCompanyInfo } = facts;
  return buildDocumentContext({
    polygon,
    info,
    companyInfo: company,
    parsedData: buildTestParsedData(polygon, facts.system),
    gnss: summarizeGnssQuality(polygon.vertices),
    generatedAt,
  });
}

/** A perimeter whose vertices are changed one by one; its sides keep the figures of the first form. */
export function changeVertices(
  polygon: MemorialModel,
  change: (vertex: SurveyPoint, index: number) => Partial<SurveyPoint>,
): MemorialModel {
  // Changes are laid over copies, so `{}` leaves a vertex as it was and the polygon passed in
  // stays untouched.
  return { ...polygon, vertices: polygon.vertices.map((vertex, i) => ({ ...vertex, ...change(vertex, i) })) };
}

/**
 * Meant to be spread into a change for `changeVertices`, where it overwrites these four fields of
 * a vertex.
 */
export const unmeasured = { solution: 'Autônomo', pdop: 0, hrms: 0, vrms: 0 };

/** A property of which nothing is known. */
export const blankPropertyInfo: PropertyInfo = { ...emptyPropertyInfo, dataLaudo: '' };

export async function printReport(definition: TDocumentDefinitions): Promise<PrintedPage[]> {
  return readPdf(await renderDocumentPdf(definition));
}
