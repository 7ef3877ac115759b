/*
 * Shows two survey documents, the memorial and the analytic table, each as a tab with its PDF or a
 * page version of the same content. Each tab gives usePdfPreview a memoised render function and
 * passes the resulting state, its texts and a file name to DocumentTab. That component chooses
 * between a frame inside the browser and a button that delivers the bytes to the device. The page
 * version travels along as children, so it can stand in wherever the PDF is not shown in place.
 */
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { buildFileSlug } from '../core/fileNames';
import type { CompanyInfo, MemorialModel, ParsedData, PropertyInfo } from '../core/records';
import { renderMemorialPdf } from '../documents/exportMemorials';
import { captureProjectSatelliteImage } from '../documents/exportPlans';
import { deliverFile, toBlob } from '../platform/deliverFile';
import { isFromHomeScreen } from '../platform/isFromHomeScreen';
import { renderLocationImage } from '../platform/locationImages';
import { isNativeApp } from '../platform/native';
import { exportThemeKey } from '../print/planThemes';
import { resolveDocumentImages } from '../project/signature';
import { Button } from '../ui/Button';
import { AnalyticTablePreview } from './AnalyticTablePreview';
import styles from './DocumentTabs.module.css';
import { MemorialPremiumPreview } from './MemorialPremiumPreview';
import { type PdfPreviewState, usePdfPreview } from './usePdfPreview';

/**
 * Names are stored as whole phrases because the Portuguese contraction follows the noun's gender:
 * "do Memorial" but "da Tabela".
 */
interface DocumentTexts {
  name: string;
  /** Completes "a prévia …". */
  ofName: string;
  /** On the button. */
  shortName: string;
}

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

interface DocumentInputs {
  polygon: MemorialModel;
  info: PropertyInfo;
  companyInfo: CompanyInfo;
}

/** The memorial descritivo in the company's colours. */
export function MemorialPremiumTab({
  polygon,
  info,
  coordSystem,
  companyInfo,
}: DocumentInputs & { coordSystem: string }) {
  // Stays null until the first picture is ready. The page preview reuses the picture made for the
  // PDF, so both show the same one and it is drawn once.
  const [croqui, setCroqui] = useState<string | null>(null);
  // The callback keeps its identity until one of its four inputs changes. Without useCallback, the
  // render caused by setCroqui would hand the hook a new function.
  const pdf = usePdfPreview(
    useCallback(
      async (signal) => {
        // The order matters: the location image is drawn from the capture, and the PDF needs the
        // finished image.
        const capture = await captureProjectSatelliteImage(polygon, coordSystem);
        const picture = await renderLocationImage(polygon, coordSystem, capture);
        // An aborted run must not overwrite the picture of a newer one. Setting it before the PDF
        // is made lets the page preview show it even if the PDF then fails.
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
    <DocumentTab pdf={pdf} texts={memorialTexts} fileName={buildMemorialPdfFileName(info)}>
      <MemorialPremiumPreview
        polygon={polygon}
        info={info}
        coordSystem={coordSystem}
        companyInfo={companyInfo}
        croqui={croqui}
      />
    </DocumentTab>
  );
}

/** The landscape table of vertices and sides. */
export function AnalyticTableTab({
  polygon,
  info,
  parsedData,
  companyInfo,
}: DocumentInputs & { parsedData: ParsedData }) {
  const pdf = usePdfPreview(
    useCallback(async () => {
      // Loaded on demand, so the export module is fetched when a table is first rendered rather
      // than together with this screen.
      const { renderAnalyticTablePdf } = await import('./reportExports');
      return renderAnalyticTablePdf(
        polygon,
        info,
        parsedData,
        companyInfo,
        exportThemeKey,
        resolveDocumentImages(companyInfo),
      );
    }, [polygon, info, parsedData, companyInfo]),
  );
  return (
    <DocumentTab pdf={pdf} texts={analyticTableTexts} fileName={buildAnalyticTablePdfFileName(info)}>
      <AnalyticTablePreview polygon={polygon} info={info} parsedData={parsedData} companyInfo={companyInfo} />
    </DocumentTab>
  );
}

export function buildMemorialPdfFileName({ nomeImovel }: PropertyInfo): string {
  return buildPdfFileName('memorial', nomeImovel, 'memorial');
}

export function buildAnalyticTablePdfFileName({ nomeImovel }: PropertyInfo): string {
  return buildPdfFileName('tabela-analitica', nomeImovel, 'tabela');
}

/**
 * Appends the property name to the document word. When the name adds nothing to the slug, the
 * nameless word takes its place: "memorial" becomes "memorial-memorial.pdf" and "tabela-analitica"
 * becomes "tabela-analitica-tabela.pdf". The comparison works only while the document word is
 * already in slug form.
 */
function buildPdfFileName(document: string, propertyName: string, nameless: string): string {
  const slug = buildFileSlug(`${document} ${propertyName}`);
  return `${slug === document ? `${document}-${nameless}` : slug}.pdf`;
}

interface DocumentTabProps {
  pdf: PdfPreviewState;
  texts: DocumentTexts;
  fileName: string;
  /** The document as a page, for where its PDF cannot be shown. */
  children: ReactNode;
}

function DocumentTab(props: DocumentTabProps) {
  // Phone browsers leave an empty frame where a PDF should be, as the phone shell's web view does, or show only its
  // first page, as iPhones do.
  const isIPhone = isFromHomeScreen() !== undefined;
  // All three conditions must hold. Comparing with false keeps browsers that do not define
  // pdfViewerEnabled on the framed layout; only an explicit false rules it out. Likewise any
  // defined answer from isFromHomeScreen, true or false, counts as an iPhone.
  const showsPdf = !isNativeApp() && !isIPhone && navigator.pdfViewerEnabled !== false;
  return <div className={styles.tab}>{showsPdf ? <BrowserTab {...props} /> : <PhoneTab {...props} />}</div>;
}

/** On a phone another program opens the PDF; here the document is shown as a page. */
function PhoneTab({ pdf, texts, fileName, children }: DocumentTabProps) {
  const [isOpening, setOpening] = useState(false);
  const [openError, setOpenError] = useState<string>();
  const open = async () => {
    // The button is disabled until then as well, but this check also narrows the state so that
    // pdf.bytes exists below.
    if (pdf.status !== 'ready') return;
    setOpening(true);
    // Clears the message of an earlier attempt, so an old error does not stand beside a new try.
    setOpenError(undefined);
    const result = await deliverFile({ filename: fileName, mimeType: 'application/pdf', data: pdf.bytes });
    setOpening(false);
    // Closing the share or save dialog is the user's choice, so a cancelled delivery shows no
    // error.
    if (!result.ok && !result.canceled) setOpenError(result.error);
  };
  // Keyed by the preview status, so a new status needs a text here. After a failure the button
  // stays disabled and its text points to the export, while the page version remains below.
  const buttonTexts = {
    loading: `Preparando ${texts.shortName} (PDF)…`,
    failed: 'PDF indisponível — use Exportar',
    ready: isOpening ? 'Abrindo…' : `Abrir ${texts.shortName} (PDF)`,
  };
  return (
    <>
      <Button
        block
        className={styles.open}
        disabled={pdf.status !== 'ready'}
        isBusy={isOpening}
        onClick={open}
      >
        {buttonTexts[pdf.status]}
      </Button>
      <p>Abaixo, a prévia {texts.ofName}. Toque acima para abrir o PDF no visualizador do aparelho.</p>
      {openError && (
        <p className={styles.error} role="alert">
          {openError}
        </p>
      )}
      {children}
    </>
  );
}

/**
 * Here the page version appears only when the PDF has failed; during loading a status line stands
 * alone.
 */
function BrowserTab({ pdf, texts, children }: DocumentTabProps) {
  if (pdf.status === 'ready') return <PdfFrame bytes={pdf.bytes} title={texts.name} />;
  if (pdf.status === 'loading') return <p role="status">Gerando prévia {texts.ofName}…</p>;
  return (
    <>
      <p role="status">
        <strong>{texts.name}</strong> — prévia (o PDF pode ser gerado em Exportar).
      </p>
      {children}
    </>
  );
}

function PdfFrame({ bytes, title }: { bytes: Uint8Array<ArrayBuffer>; title: string }) {
  const [address, setAddress] = useState<string>();
  // An object URL keeps its blob in memory until it is revoked, so the cleanup runs whenever the
  // bytes change and when the frame goes away. The first render has no address yet and draws
  // nothing; the effect sets it and the frame follows.
  useEffect(() => {
    const made = URL.createObjectURL(toBlob(bytes, 'application/pdf'));
    setAddress(made);
    return () => URL.revokeObjectURL(made);
  }, [bytes]);
  return address && <iframe className={styles.pdf} src={address} title={title} />;
}
