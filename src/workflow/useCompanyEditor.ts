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
  return (fields) => {
    const { companyInfo, onCompanyChange } = latest.current;
    const changed = { ...companyInfo, ...fields };
    // The next image may be ready before the screen shows this one.
    latest.current = { companyInfo: changed, onCompanyChange };
    onCompanyChange(changed);
  };
}
