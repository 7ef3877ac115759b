import type {
  CompanyInfo,
  ConfrontanteList,
  MemorialModel,
  PropertyInfo,
  SurveyPoint,
} from '../../core/records';

/** What one check of the diagnosis looks at, and what it says. */

export interface DiagnosisInput {
  vertices: readonly SurveyPoint[];
  polygon: MemorialModel | null;
  propertyInfo: PropertyInfo;
  companyInfo: CompanyInfo;
  confrontantes: ConfrontanteList;
  coordSystem: string;
  /** Whether nobody named the zone in `coordSystem`. */
  isZoneGuessed: boolean | undefined;
}

export type DiagnosisSeverity = 'error' | 'warning' | 'ok';

export interface DiagnosisItem {
  id: string;
  severity: DiagnosisSeverity;
  title: string;
  detail: string;
  /** The step on which an error is corrected. */
  mendAt?: 'property-info' | 'order-vertices';
}

export interface Finding extends DiagnosisItem {
  /** What the score loses. */
  penalty: number;
}

/** None when there is nothing to judge. */
export type DiagnosisCheck = (input: DiagnosisInput) => Finding | undefined;

export function approved(id: string, title: string, detail: string): Finding {
  return { id, severity: 'ok', penalty: 0, title, detail };
}
