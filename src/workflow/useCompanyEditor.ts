import { useEffect, useRef } from 'react';
import { readFileAsDataUrl } from '../core/readFileAsDataUrl';
import type { CompanyInfo } from '../core/records';
import { pickImageFile } from '../platform/photos';
import { getUserScope } from '../project/store';

export interface CompanyEditor {
  change: (fields: Partial<CompanyInfo>) => void;
  /**
   * Lets the user choose an image, prepares it and hands it over. Nothing happens when none is chosen, when it
   * can't be read, or when another account has signed in meanwhile.
   */
  pickImage: (
    accept: string,
    onImage: (dataUrl: string) => void,
    prepare?: (dataUrl: string) => Promise<string | null>,
  ) => Promise<void>;
}

/** Edits the company data. An image may take seconds to read: what was typed in the meantime stays. */
export function useCompanyEditor(
  companyInfo: CompanyInfo,
  onCompanyChange: (company: CompanyInfo) => void,
): CompanyEditor {
  const latest = useRef({ companyInfo, onCompanyChange });
  useEffect(() => {
    latest.current = { companyInfo, onCompanyChange };
  });
  return {
    change: (fields) => latest.current.onCompanyChange({ ...latest.current.companyInfo, ...fields }),
    pickImage: async (accept, onImage, prepare = async (dataUrl) => dataUrl) => {
      const scope = getUserScope();
      const file = await pickImageFile(accept);
      const read = file && (await readFileAsDataUrl(file));
      const image = read && (await prepare(read));
      if (image && getUserScope() === scope) onImage(image);
    },
  };
}
