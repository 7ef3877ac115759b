/*
 * Turns the outcome of a package into notices: files that failed, warnings, and one note for each
 * of the two SIGEF documents. `PackageNotes` decides which notices appear and whether anything is
 * lacking at all; `SigefNote` words a single document by its status. Both SIGEF documents share
 * the same sentences, filled in from `sigefDocuments`.
 */
import { bringIntoView } from '../../ui/bringIntoView';
import { Notice } from '../../ui/Notice';
import { pendingFiles } from '../sigef/sigefRequirements';
import type { PackageOutcome } from './deliveryPackage';
import styles from './PackageNotes.module.css';
import type { ZipDocumentStatus } from './sigefPackageFiles';

/** What the last package lacks, and why. */
export function PackageNotes({ outcome }: { outcome: PackageOutcome | undefined }) {
  // Without an outcome there is nothing to tell, so not even an empty container is drawn.
  if (!outcome) return null;
  const { failedFiles, warnings, sheetStatus, memorialStatus } = outcome;
  // A document with no status does not count against the package, as a preset may not contain it.
  // One that is included but has gaps does: no failures, no warnings and one gap still give false.
  const isWhole =
    failedFiles.length + warnings.length === 0 &&
    [sheetStatus, memorialStatus].every(
      (status) => !status || (status.type === 'included' && !status.gaps?.length),
    );
  // React calls a ref function with the element when it attaches, so `bringIntoView` gets the
  // notes only if something is lacking.
  return (
    <div ref={isWhole ? undefined : bringIntoView} className={styles.notes}>
      {failedFiles.length > 0 && (
        <Notice tone="error">
          <strong>Ficaram fora do ZIP: {failedFiles.join(', ')}</strong>
          <p>Não foi possível gerar esse conteúdo agora. Tente novamente.</p>
        </Notice>
      )}
      {warnings.map((warning) => (
        <Notice key={warning} tone="warn">
          {warning}
        </Notice>
      ))}
      {sheetStatus && <SigefNote words={sigefDocuments.sheet} status={sheetStatus} />}
      {memorialStatus && <SigefNote words={sigefDocuments.memorial} status={memorialStatus} />}
    </div>
  );
}

/** A document for SIGEF in the words of its note. */
interface SigefDocumentWords {
  name: string;
  /** Agrees with the name, as `inIt` does. */
  included: string;
  /**
   * Used only in the sentence on gaps, where it points back to the document.
   */
  inIt: string;
  pendingReason: string;
  /** Stands in the package in its place. */
  pendingFile: string;
}

/**
 * Portuguese needs the gender of each name: "Planilha SIGEF incluída", but "Memorial SIGEF/INCRA
 * incluído". The file names come from `pendingFiles`, so they are not spelled a second time here.
 */
const sigefDocuments: Record<'sheet' | 'memorial', SigefDocumentWords> = {
  sheet: {
    name: 'Planilha SIGEF',
    included: 'incluída',
    inIt: 'nela',
    pendingReason: 'Dados SIGEF incompletos.',
    pendingFile: pendingFiles.sheet,
  },
  memorial: {
    name: 'Memorial SIGEF/INCRA',
    included: 'incluído',
    inIt: 'nele',
    pendingReason: 'Dados obrigatórios ausentes.',
    pendingFile: pendingFiles.memorial,
  },
};

interface SigefNoteProps {
  words: SigefDocumentWords;
  status: ZipDocumentStatus;
}

/**
 * The status type decides which fields exist: `gaps` is read only when included and `msg` only on
 * an error.
 */
function SigefNote({ words: { name, included, inIt, pendingReason, pendingFile }, status }: SigefNoteProps) {
  switch (status.type) {
    case 'included':
      // A missing list and an empty one both have no length to show, so both lead to the success
      // notice.
      return status.gaps?.length ? (
        <Notice tone="warn">
          <strong>
            {name} {included} no ZIP
          </strong>
          <p>
            Para o SIGEF ainda há o que completar ou corrigir {inIt}: {status.gaps.join('; ')}.
          </p>
        </Notice>
      ) : (
        <Notice tone="success">
          {name} {included} no ZIP
        </Notice>
      );
    // The missing fields in `pendentes` are not listed here; the note sends the reader to the file
    // in the ZIP.
    case 'pending':
      return (
        <Notice tone="warn">
          <strong>
            {name} não {included} no ZIP
          </strong>
          <p>
            {pendingReason} Foi incluído <b>{pendingFile}</b> no ZIP. Complete os dados na tela de exportação
            e gere novamente.
          </p>
        </Notice>
      );
    // The message is shown as it came. The note also says the rest was made, since a failed SIGEF
    // document does not stop the package.
    case 'error':
      return (
        <Notice tone="error">
          <strong>Erro ao gerar {name}</strong>
          <p>{status.msg}</p>
          <p>
            O restante do ZIP foi gerado. Foi incluído <b>{pendingFile}</b> com o detalhe do erro.
          </p>
        </Notice>
      );
  }
}
