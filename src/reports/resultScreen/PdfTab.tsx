import { type ReactNode, useEffect, useState } from 'react';
import { deliverFile, toBlob } from '../../platform/device/deliverFile';
import { isFromHomeScreen, isNativeApp } from '../../platform/native';
import { Button } from '../../ui/Button';
import styles from './PdfTab.module.css';

export interface DocumentTexts {
  name: string;
  /** Completes "a prévia …". */
  ofName: string;
  /** On the button. */
  shortName: string;
}

interface PdfTabProps {
  pdf: PdfPreviewState;
  texts: DocumentTexts;
  fileName: string;
  /** The document as a page, for where its PDF cannot be shown. */
  children: ReactNode;
}

/** A document as its PDF, or as a page where the browser can't show one. */
export function PdfTab(props: PdfTabProps) {
  // Phone browsers leave an empty frame where a PDF should be, as the phone shell's web view does, or show only its
  // first page, as iPhones do: no other device answers whether the program came from the home screen.
  const isIPhone = isFromHomeScreen() !== undefined;
  const showsPdf = !isNativeApp() && !isIPhone && navigator.pdfViewerEnabled !== false;
  return <div className={styles.tab}>{showsPdf ? <BrowserTab {...props} /> : <PhoneTab {...props} />}</div>;
}

/** On a phone another program opens the PDF; here the document is shown as a page. */
function PhoneTab({ pdf, texts, fileName, children }: PdfTabProps) {
  const [isOpening, setOpening] = useState(false);
  const [openError, setOpenError] = useState<string>();
  const open = async () => {
    if (pdf.status !== 'ready') return;
    setOpening(true);
    setOpenError(undefined);
    const result = await deliverFile({ filename: fileName, mimeType: 'application/pdf', data: pdf.bytes });
    setOpening(false);
    if (!result.ok && !result.canceled) setOpenError(result.error);
  };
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
      <p>
        Abaixo, a prévia {texts.ofName}.
        {pdf.status !== 'failed' && ' Toque acima para abrir o PDF no visualizador do aparelho.'}
      </p>
      {openError && (
        <p className={styles.error} role="alert">
          {openError}
        </p>
      )}
      {children}
    </>
  );
}

function BrowserTab({ pdf, texts, children }: PdfTabProps) {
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
  useEffect(() => {
    const made = URL.createObjectURL(toBlob(bytes, 'application/pdf'));
    setAddress(made);
    return () => URL.revokeObjectURL(made);
  }, [bytes]);
  return address && <iframe className={styles.pdf} src={address} title={title} />;
}

type Bytes = Uint8Array<ArrayBuffer>;

export type PdfPreviewState = { status: 'loading' | 'failed' } | { status: 'ready'; bytes: Bytes };

/** Builds a PDF beside what is shown; `build` has to stay the same function while its inputs do. */
export function usePdfPreview(build: (signal: AbortSignal) => Promise<Bytes>): PdfPreviewState {
  const [state, setState] = useState<PdfPreviewState>({ status: 'loading' });
  useEffect(() => {
    const run = new AbortController();
    const settle = (next: PdfPreviewState) => {
      if (!run.signal.aborted) setState(next);
    };
    settle({ status: 'loading' });
    build(run.signal).then(
      (bytes) => settle(bytes.length > 0 ? { status: 'ready', bytes } : { status: 'failed' }),
      () => settle({ status: 'failed' }),
    );
    return () => run.abort();
  }, [build]);
  return state;
}
