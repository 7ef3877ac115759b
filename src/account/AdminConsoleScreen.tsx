/*
 * Shows the admin console: four tabs, a notice on the last action and a question before an action
 * runs. The accounts tab hands an action up through onAsk, the dialog confirms it, and
 * useAdminActions runs it and raises refreshCount. That counter goes to the overview's read and to
 * the open list, which ties them to what has just changed. Searches and filters live in the
 * screen, because a tab is unmounted when another is chosen.
 */
import { useState } from 'react';
import { BackButton } from '../ui/BackButton';
import { Button } from '../ui/Button';
import { StatCard } from '../ui/Card';
import { Dialog } from '../ui/Dialog';
import { useLatestAnswer } from '../ui/hooks/useLatestAnswer';
import { MobileFrame } from '../ui/MobileFrame';
import { Notice } from '../ui/Notice';
import { AdminAccountsTab, type AdminAction } from './AdminAccountsTab';
import styles from './AdminConsoleScreen.module.css';
import { AdminErrorsTab } from './AdminErrorsTab';
import { AdminToolsTab, initialToolFilter } from './AdminToolsTab';
import {
  type AdminAnswer,
  type AdminOverview,
  type ClientErrorRow,
  describeRefusal,
  fetchAdminOverview,
} from './adminProcedures';
import { AdminChip, AdminReadFailure } from './adminWidgets';
import widgets from './adminWidgets.module.css';
import { authBackground } from './authBackground';

/**
 * The const assertion keeps the ids as literal types, so the tab state accepts no other value. A
 * new entry gets its chip from here but also needs its own branch in the screen.
 */
const tabs = [
  { id: 'overview', label: 'Visão geral' },
  { id: 'accounts', label: 'Contas' },
  { id: 'tools', label: 'Ferramentas' },
  { id: 'errors', label: 'Erros' },
] as const;

interface AdminConsoleScreenProps {
  currentEmail: string | null;
  onBack: () => void;
}

export function AdminConsoleScreen({ currentEmail, onBack }: AdminConsoleScreenProps) {
  const [tab, setTab] = useState<(typeof tabs)[number]['id']>('overview');
  const [accountSearch, setAccountSearch] = useState('');
  const [errorSearch, setErrorSearch] = useState('');
  // Kept here like the searches, so the opened error is still open after a visit to another tab.
  const [openErrorId, setOpenErrorId] = useState<ClientErrorRow['id'] | null>(null);
  const [toolFilter, setToolFilter] = useState(initialToolFilter);
  const { isBusy, outcome, refreshCount, refresh, runAdminAction } = useAdminActions();
  // The action waiting for confirmation; null means that no dialog is shown.
  const [asked, setAsked] = useState<AdminAction | null>(null);
  // Read by the screen and not by the Overview component, so switching tabs neither drops the
  // answer nor asks for it again.
  const overview = useLatestAnswer([refreshCount], fetchAdminOverview);

  return (
    <MobileFrame>
      <main className={styles.screen} style={{ background: authBackground }}>
        <header>
          <BackButton onClick={onBack}>Voltar à conta</BackButton>
          <h1 className={styles.title}>Painel administrativo</h1>
          <p className={widgets.small}>Contas, uso das ferramentas e erros dos aparelhos.</p>
        </header>
        <nav className={styles.tabs}>
          {tabs.map(({ id, label }) => (
            <AdminChip key={id} isChosen={id === tab} onClick={() => setTab(id)}>
              {label}
            </AdminChip>
          ))}
        </nav>
        {outcome && <Notice tone={outcome.tone}>{outcome.text}</Notice>}

        {tab === 'overview' && <Overview answer={overview} onRetry={refresh} />}
        {tab === 'accounts' && (
          <AdminAccountsTab
            search={accountSearch}
            onSearch={setAccountSearch}
            currentEmail={currentEmail}
            refreshCount={refreshCount}
            onRetry={refresh}
            onAsk={setAsked}
          />
        )}
        {tab === 'tools' && (
          <AdminToolsTab
            filter={toolFilter}
            onFilter={setToolFilter}
            refreshCount={refreshCount}
            onRetry={refresh}
          />
        )}
        {tab === 'errors' && (
          <AdminErrorsTab
            search={errorSearch}
            onSearch={setErrorSearch}
            openId={openErrorId}
            onOpen={setOpenErrorId}
            refreshCount={refreshCount}
            onRetry={refresh}
          />
        )}
      </main>
      {asked && (
        <ActionQuestion
          question={asked.question}
          isBusy={isBusy}
          onCancel={() => setAsked(null)}
          onConfirm={() => {
            // Closes the dialog before the action starts. The handler still holds the old value of
            // asked, so the next line runs the action that was confirmed.
            setAsked(null);
            void runAdminAction(asked);
          }}
        />
      )}
    </MobileFrame>
  );
}

interface OverviewProps {
  /** None while it is being read. */
  answer: AdminAnswer<AdminOverview> | undefined;
  onRetry: () => void;
}

/**
 * No answer yet shows the loading line, and a failed read is left to AdminReadFailure. The card
 * depends on data being there and not on the number, so a total of 0 still reaches it.
 */
function Overview({ answer, onRetry }: OverviewProps) {
  return (
    <>
      <h2 className={styles.group}>Usuários</h2>
      {!answer && <p className={widgets.small}>Carregando…</p>}
      <AdminReadFailure answers={[answer]} onRetry={onRetry} />
      {answer?.data && <StatCard label="Total" value={answer.data.total_users} />}
    </>
  );
}

interface ActionQuestionProps {
  question: string;
  isBusy: boolean;
  onCancel: () => void;
  onConfirm: () => void;
}

/**
 * A second action can be asked for while the first is running, but its buttons stay disabled until
 * isBusy falls. That is what keeps actions one at a time.
 */
function ActionQuestion({ question, isBusy, onCancel, onConfirm }: ActionQuestionProps) {
  return (
    <Dialog
      title="Confirmar ação"
      onClose={onCancel}
      actions={
        <>
          <Button disabled={isBusy} onClick={onCancel}>
            Cancelar
          </Button>
          <Button variant="danger" disabled={isBusy} onClick={onConfirm}>
            Confirmar
          </Button>
        </>
      }
    >
      <p className={widgets.small}>{question}</p>
    </Dialog>
  );
}

/** Runs one confirmed action at a time, says how it went and has every open list read again. */
function useAdminActions() {
  const [isBusy, setBusy] = useState(false);
  const [outcome, setOutcome] = useState<{ tone: 'info' | 'error'; text: string }>();
  const [refreshCount, setRefreshCount] = useState(0);

  // Counts up from the latest value, since runAdminAction calls this after an await, when the
  // count it was rendered with may be old.
  const refresh = () => setRefreshCount((count) => count + 1);

  async function runAdminAction({ run, successText }: AdminAction) {
    setBusy(true);
    // Takes away the notice of the previous action, so it can't be read as the result of this one.
    setOutcome(undefined);
    const result = await run();
    setBusy(false);
    setOutcome(
      result.ok
        ? { tone: 'info', text: successText }
        : { tone: 'error', text: describeRefusal(result.reason) },
    );
    // Reached after a refusal as well as after a success, so the lists are read again either way.
    refresh();
  }

  return { isBusy, outcome, refreshCount, refresh, runAdminAction };
}
