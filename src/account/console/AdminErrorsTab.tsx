/*
 * Shows the errors reported by devices, newest first and searchable, each as a card that can be
 * unfolded. The tab keeps the search, the rows and the id of the one open error, and the cards
 * merely report a press. The limit sent with the request is also the one that decides whether the
 * note about further errors appears. Stack and trace are shortened when they are drawn, not when
 * they are read.
 */
import { useState } from 'react';
import { Chip } from '../../ui/Notice';
import styles from './AdminErrorsTab.module.css';
import { type ClientErrorRow, listClientErrors } from './adminProcedures';
import { AdminReadFailure, type AdminReading, AdminSearchInput, formatAdminDateTime } from './adminWidgets';
import widgets from './adminWidgets.module.css';
import { useSearchedRows } from './useSearchedRows';

/** The newest; so many come with an answer at most. */
const maxErrors = 100;
/**
 * In characters, counted from the start of the stack.
 */
const maxStackLength = 1500;
const maxTraceEntries = 12;

/**
 * Holding one id and not a flag per card means that opening an error closes the one before, and
 * pressing the open one sets null. As an id and not a position, it still fits the same error after
 * the list is read again.
 */
export function AdminErrorsTab({ refreshCount, onRetry }: AdminReading) {
  /** The error whose details are open. */
  const [openId, setOpenId] = useState<ClientErrorRow['id'] | null>(null);
  // The limit is sent along with the search. Exactly 100 rows bring up the note, even when there
  // are no more to find. A search of nothing but blanks gets the empty text for no search.
  const { search, setSearch, rows, isLoading, answer } = useSearchedRows(refreshCount, (sought) =>
    listClientErrors(sought, maxErrors),
  );
  return (
    <>
      <AdminSearchInput
        value={search}
        onChange={setSearch}
        placeholder="Buscar por mensagem, versão ou e-mail"
      />
      <p className={widgets.small}>
        Erros reportados automaticamente pelos aparelhos (versão, tela e pilha) — retenção de 60 dias.
      </p>
      {isLoading && <p className={widgets.small}>Carregando…</p>}
      <AdminReadFailure answers={[answer]} onRetry={onRetry} />
      {answer?.data?.length === 0 && (
        <p className={widgets.small}>
          {search.trim()
            ? 'Nenhum erro com essa busca.'
            : 'Nenhum erro registrado. 🎉 (Requer a migração 0013 aplicada no banco.)'}
        </p>
      )}
      {rows.length === maxErrors && (
        <p className={widgets.small}>Os {maxErrors} mais recentes. Busque para achar os outros.</p>
      )}
      {rows.map((error) => (
        <ErrorCard
          key={error.id}
          error={error}
          isOpen={error.id === openId}
          onToggle={() => setOpenId(error.id === openId ? null : error.id)}
        />
      ))}
    </>
  );
}

/** Who met the error, and whether in the phone shell or in a browser: the platform's text begins with that. */
const describeReporter = ({ email, platform }: ClientErrorRow) =>
  [email || 'usuário não logado', platform?.split('·')[0]?.trim()].filter(Boolean).join(' · ');

interface ErrorCardProps {
  error: ClientErrorRow;
  isOpen: boolean;
  onToggle: () => void;
}

/**
 * Without an e-mail, the platform "apk · Android 13" gives "usuário não logado · apk"; without a
 * platform just the first part is left. The details are put on the page when the card is open, so
 * the long stacks of closed cards are not drawn.
 */
function ErrorCard({ error, isOpen, onToggle }: ErrorCardProps) {
  return (
    <article className={widgets.card}>
      <div className={styles.errorHead}>
        <h3 className={widgets.name}>{error.message}</h3>
        <Chip>v{error.version || '?'}</Chip>
      </div>
      <p className={widgets.small}>{describeReporter(error)}</p>
      <p className={widgets.small}>{formatAdminDateTime(error.occurred_at)}</p>
      <button type="button" className={styles.link} aria-expanded={isOpen} onClick={onToggle}>
        {isOpen ? 'ocultar detalhes' : 'ver pilha e rastro de telas'}
      </button>
      {isOpen && <ErrorDetails error={error} />}
    </article>
  );
}

/**
 * The stack is cut at its end and the trace at its beginning, because the latest actions come
 * last: of 20 entries the last 12 remain, and 5 are shown whole. A trace that is no list, or an
 * empty one, leaves out the heading too.
 */
function ErrorDetails({ error: { stack, trace } }: { error: ClientErrorRow }) {
  return (
    <>
      {stack && <pre className={styles.stack}>{stack.slice(0, maxStackLength)}</pre>}
      {Array.isArray(trace) && trace.length > 0 && (
        <div>
          <h4 className={styles.traceTitle}>RASTRO (últimas ações antes do erro)</h4>
          <ol className={styles.trace}>
            {trace.slice(-maxTraceEntries).map((entry, index) => (
              <li key={index}>{entry}</li>
            ))}
          </ol>
        </div>
      )}
    </>
  );
}
