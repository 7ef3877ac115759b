/*
 * Ties two documents to the tab that shows them: the PDF is built through `usePdfPreview`, and its
 * state goes to `PdfTab` together with a page preview for where the PDF isn't displayed. The hook
 * starts over whenever its build function changes, so the dependency lists of `useCallback` decide
 * when a PDF is made again. File names are derived from the property name.
 */
import { useCallback, useState } from 'react';
import { buildFileSlug } from '../../core/format/fileNames';
import type { PropertyInfo } from '../../core/records';
import { renderMemorialPdf } from '../../documents/exportMemorials';
import { captureProjectSatelliteImage } from '../../documents/exportPlans';
import { renderLocationImage } from '../../platform/pictures/locationImages';
import { exportThemeKey } from '../../print/planThemes';
import { resolveDocumentImages } from '../../project/signature';
import type { DrawnProperty, SurveyedProperty } from '../exportProject';
import { AnalyticTablePreview } from './AnalyticTablePreview';
import { MemorialPremiumPreview } from './MemorialPremiumPreview';
import { type DocumentTexts, PdfTab, usePdfPreview } from './PdfTab';

const memorialTexts: DocumentTexts = {
  name: 'Memorial Premium',
  ofName: 'do Memorial Premium',
  shortName: 'Memorial Premium',
};
const analyticTableTexts: DocumentTexts = {
  name: 'Tabela Analítica Premium',
  ofName: 'da Tabela Analítica Premium',
  shortName: 'Tabela Analítica',
};

/** The memorial descritivo in the company's colours. */
export function MemorialPremiumTab(property: DrawnProperty) {
  const { polygon, info, coordSystem, companyInfo } = property;
  // Filled while the PDF is being built, so the page preview shows the same picture without a
  // second capture. It stays if the PDF itself fails afterwards.
  const [croqui, setCroqui] = useState<string | null>(null);
  const pdf = usePdfPreview(
    useCallback(
      async (signal) => {
        const capture = await captureProjectSatelliteImage(polygon, coordSystem);
        const picture = await renderLocationImage(polygon, coordSystem, capture);
        // An aborted run belongs to older inputs, and its late picture must not replace the
        // current one. The run still goes on to its PDF, which the hook then drops.
        if (!signal.aborted) setCroqui(picture);
        return renderMemorialPdf(polygon, info, coordSystem, companyInfo, exportThemeKey, {
          croquiDataUrl: picture ?? undefined,
          ...resolveDocumentImages(companyInfo),
        });
      },
      [polygon, info, coordSystem, companyInfo],
    ),
  );
  return (
    <PdfTab pdf={pdf} texts={memorialTexts} fileName={buildMemorialPdfFileName(info)}>
      <MemorialPremiumPreview {...property} croqui={croqui} />
    </PdfTab>
  );
}

/** The landscape table of vertices and sides. */
export function AnalyticTableTab(property: SurveyedProperty) {
  const { polygon, info, parsedData, companyInfo } = property;
  const pdf = usePdfPreview(
    useCallback(async () => {
      const { renderReport } = await import('../reportPdfs');
      return renderReport('analyticTable', { polygon, info, parsedData, companyInfo });
    }, [polygon, info, parsedData, companyInfo]),
  );
  return (
    <PdfTab pdf={pdf} texts={analyticTableTexts} fileName={buildAnalyticTablePdfFileName(info)}>
      <AnalyticTablePreview {...property} />
    </PdfTab>
  );
}

export function buildMemorialPdfFileName({ nomeImovel }: PropertyInfo): string {
  return buildPdfFileName('memorial', nomeImovel, 'memorial');
}

export function buildAnalyticTablePdfFileName({ nomeImovel }: PropertyInfo): string {
  return buildPdfFileName('tabela-analitica', nomeImovel, 'tabela');
}

/**
 * The comparison is made on the slug, not on the name, so a name of signs alone, such as `…`,
 * counts as nameless too. `Fazenda Santa Fé` gives `memorial-fazenda-santa-fe.pdf`; an empty name
 * leaves just `memorial`, which becomes `memorial-memorial.pdf`. This works only while `document`
 * is itself written as a slug, like `tabela-analitica`.
 */
function buildPdfFileName(document: string, propertyName: string, nameless: string): string {
  const slug = buildFileSlug(`${document} ${propertyName}`);
  return `${slug === document ? `${document}-${nameless}` : slug}.pdf`;
}
