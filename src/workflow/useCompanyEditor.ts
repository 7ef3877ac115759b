import { useEffect, useRef } from 'react';
import type { CompanyInfo } from '../core/records';

/** Edits single company fields. An image may take seconds to read: what was typed in the meantime stays. */
export function useCompanyEditor(
  companyInfo: CompanyInfo,
  onCompanyChange: (company: CompanyInfo) => void,
): (fields: Partial<CompanyInfo>) => void {
  const latest = useRef({ companyInfo, onCompanyChange });
  useEffect(() => {
    latest.current = { companyInfo, onCompanyChange };
  });
  return (fields) => latest.current.onCompanyChange({ ...latest.current.companyInfo, ...fields });
}
