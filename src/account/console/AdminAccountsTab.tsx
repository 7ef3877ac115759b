/*
 * Lists the accounts an administrator can look through, with a search field and notes for loading,
 * failure, an empty answer and a cut list. Nothing here changes an account by itself: a button on
 * a card builds an action with its question, its success text and the call to make, and passes it
 * up through onAsk. The parent shows the question and runs the call once it is confirmed. A
 * changed refreshCount from the parent then has the list read again.
 */
import { formatTextOrDash } from '../../core/format/formatText';
import { Chip } from '../../ui/Notice';
import { longestProfileText } from '../profile/userProfile';
import {
  type AdminAccount,
  type AdminActionResult,
  deleteAccountAsAdmin,
  listAdminAccounts,
  setAccountBlocked,
} from './adminProcedures';
import {
  AdminActionButton,
  AdminReadFailure,
  type AdminReading,
  AdminSearchInput,
  AdminValueText,
  formatAdminDateTime,
} from './adminWidgets';
import styles from './adminWidgets.module.css';
import { useSearchedRows } from './useSearchedRows';

/** So many accounts come with an answer at most. */
const mostListed = 500;

/** What an administrator is about to do to an account; it runs once confirmed. */
export interface AdminAction {
  question: string;
  successText: string;
  /**
   * Makes the backend call when invoked, so building an action has no effect yet. A refusal comes
   * back as a result whose ok is false, with a reason the console turns into text.
   */
  run: () => Promise<AdminActionResult>;
}

interface AdminAccountsTabProps extends AdminReading {
  currentEmail: string | null;
  onAsk: (action: AdminAction) => void;
}

export function AdminAccountsTab({ currentEmail, refreshCount, onRetry, onAsk }: AdminAccountsTabProps) {
  // The empty text looks at answer and not at rows, because rows can be empty while nothing has
  // been read or the read failed. The note about a cut list appears at exactly 500 rows, even if
  // no further account exists.
  const { search, setSearch, rows, isLoading, answer } = useSearchedRows(refreshCount, listAdminAccounts);
  return (
    <>
      <AdminSearchInput
        value={search}
        onChange={setSearch}
        placeholder="Buscar por e-mail, nome, cidade ou UF"
      />
      {isLoading && <p className={styles.small}>Carregando…</p>}
      <AdminReadFailure answers={[answer]} onRetry={onRetry} />
      {answer?.data?.length === 0 && <p className={styles.small}>Nenhuma conta.</p>}
      {rows.length === mostListed && (
        <p className={styles.small}>As {mostListed} vistas por último. Busque para achar as outras.</p>
      )}
      {rows.map((account) => (
        <AdminAccountCard
          key={account.user_id}
          account={account}
          isOwn={!!currentEmail && account.email?.toLowerCase() === currentEmail.toLowerCase()}
          onAsk={onAsk}
        />
      ))}
    </>
  );
}

/**
 * The blocked state is taken from the row when the button is pressed, so question, success text
 * and call agree even if the list is read again meanwhile.
 */
function askToBlock({ user_id, email, blocked }: AdminAccount): AdminAction {
  const name = email || 'esta conta';
  return {
    question: blocked
      ? `Desbloquear ${name}?`
      : `Bloquear ${name}? Ela perde os recursos do app até ser desbloqueada.`,
    successText: blocked ? 'Conta desbloqueada.' : 'Conta bloqueada.',
    // Sends the wanted state and not a toggle: a blocked account sends false, an unblocked one
    // true.
    run: () => setAccountBlocked(user_id, !blocked),
  };
}

/**
 * Without an e-mail the question shows the user id, where blocking says "esta conta": a deletion
 * cannot be undone, so the text still tells which account goes.
 */
function askToDelete({ user_id, email }: AdminAccount): AdminAction {
  return {
    question: `EXCLUIR DEFINITIVAMENTE a conta ${email || user_id}? O login e os dados do app serão apagados. Esta ação NÃO pode ser desfeita.`,
    successText: 'Conta excluída definitivamente.',
    run: () => deleteAccountAsAdmin(user_id),
  };
}

interface AdminAccountCardProps {
  account: AdminAccount;
  isOwn: boolean;
  onAsk: (action: AdminAction) => void;
}

/**
 * On the administrator's own card both buttons are disabled, so the console offers no way to block
 * or delete the account in use.
 */
export function AdminAccountCard({ account, isOwn, onAsk }: AdminAccountCardProps) {
  // Missing parts are dropped before joining, so no stray slash is left: no city and uf "GO" give
  // "GO", and neither gives an empty string.
  const place = [account.city, account.uf].filter(Boolean).join('/').slice(0, longestProfileText);
  return (
    <article className={styles.card}>
      <div>
        <h3 className={styles.name}>
          {account.full_name?.slice(0, longestProfileText) || '(sem nome)'}
          {isOwn && ' · você'}
        </h3>
        <p className={styles.small}>{formatTextOrDash(account.email)}</p>
      </div>
      {(isOwn || account.blocked) && (
        <div className={styles.chips}>
          {isOwn && <Chip tone="info">admin · dono</Chip>}
          {account.blocked && <Chip tone="error">bloqueada</Chip>}
        </div>
      )}
      <div className={`${styles.small} ${styles.details}`}>
        <span>
          Local: <AdminValueText value={place} />
        </span>
        <span>
          IP: <AdminValueText value={account.last_ip_masked} />
        </span>
        <span className={styles.wide}>
          Visto: <AdminValueText value={formatAdminDateTime(account.last_seen)} />
        </span>
      </div>
      <div className={styles.actions}>
        <AdminActionButton
          variant={account.blocked ? 'default' : 'danger'}
          disabled={isOwn}
          onClick={() => onAsk(askToBlock(account))}
        >
          {account.blocked ? 'Desbloquear' : 'Bloquear'}
        </AdminActionButton>
        <AdminActionButton variant="danger" disabled={isOwn} onClick={() => onAsk(askToDelete(account))}>
          Excluir conta
        </AdminActionButton>
      </div>
    </article>
  );
}
