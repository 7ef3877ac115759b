/*
 * Draws the administration console and holds what its tabs share: the chosen tab, the action
 * waiting for confirmation, the outcome of the last one and the count that triggers readings. A
 * tab hands up an action, which opens the question. Confirming it closes the dialog, runs the
 * call, shows the outcome above the tabs and raises refreshCount. That count goes down to each
 * tab, and the retry button of a failed reading raises it too.
 */
import { Activity, useState } from 'react';
import { BackButton } from '../../ui/BackButton';
import { Button } from '../../ui/Button';
import { StatCard } from '../../ui/Card';
import { Dialog } from '../../ui/Dialog';
import { useLatestAnswer } from '../../ui/hooks/useLatestAnswer';
import { MobileFrame } from '../../ui/MobileFrame';
import { Notice } from '../../ui/Notice';
import { authBackground } from '../signIn/AuthScreenLayout';
import { AdminAccountsTab, type AdminAction } from './AdminAccountsTab';
import styles from './AdminConsoleScreen.module.css';
import { AdminErrorsTab } from './AdminErrorsTab';
import { AdminToolsTab } from './AdminToolsTab';
import { describeRefusal, fetchAdminOverview } from './adminProcedures';
import { AdminChip, AdminReadFailure, type AdminReading } from './adminWidgets';
import widgets from './adminWidgets.module.css';

/**
 * The literal ids form the type of the chosen tab and are the keys into contents, so a tab added
 * here needs an entry there before the code type-checks.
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
  const [shownTab, setShownTab] = useState<(typeof tabs)[number]['id']>('overview');
  const { isBusy, outcome, refreshCount, refresh, runAdminAction } = useAdminActions();
  // Null means no question is open.
  const [asked, setAsked] = useState<AdminAction | null>(null);
  const reading = { refreshCount, onRetry: refresh };
  const contents = {
    overview: <Overview {...reading} />,
    accounts: <AdminAccountsTab {...reading} currentEmail={currentEmail} onAsk={setAsked} />,
    tools: <AdminToolsTab {...reading} />,
    errors: <AdminErrorsTab {...reading} />,
  };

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
            <AdminChip key={id} isChosen={id === shownTab} onClick={() => setShownTab(id)}>
              {label}
            </AdminChip>
          ))}
        </nav>
        {outcome && <Notice tone={outcome.tone}>{outcome.text}</Notice>}
        {/* A hidden tab reads nothing and keeps what was searched for. */}
        {tabs.map(({ id }) => (
          <Activity key={id} mode={id === shownTab ? 'visible' : 'hidden'}>
            {contents[id]}
          </Activity>
        ))}
      </main>
      {asked && (
        <ActionQuestion
          question={asked.question}
          isBusy={isBusy}
          onCancel={() => setAsked(null)}
          onConfirm={() => {
            // Closing first takes the question away before the call starts, so it cannot be
            // confirmed twice. The next line still has the action, because asked keeps this
            // render's value.
            setAsked(null);
            void runAdminAction(asked);
          }}
        />
      )}
    </MobileFrame>
  );
}

/**
 * A failed reading carries no data, so the card is left out and no total is shown in its place.
 */
function Overview({ refreshCount, onRetry }: AdminReading) {
  const answer = useLatestAnswer([refreshCount], fetchAdminOverview);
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
 * Confirming closes the dialog at once, so isBusy is true here when a new question is opened while
 * an earlier action still runs. Both buttons then wait, which keeps a second action from starting
 * beside it.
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
  // The number itself has no meaning; a change of it is what asks for a new reading.
  const [refreshCount, setRefreshCount] = useState(0);

  // Counts from the current state and not from the render's value, because runAdminAction calls it
  // after a wait. If the count was 3 at the start and a retry made it 4, this gives 5; a
  // remembered 3 would give 4 again and trigger nothing.
  const refresh = () => setRefreshCount((count) => count + 1);

  async function runAdminAction({ run, successText }: AdminAction) {
    setBusy(true);
    // Clears the previous outcome, so its text is not taken for that of the action now running.
    setOutcome(undefined);
    const result = await run();
    setBusy(false);
    setOutcome(
      result.ok
        ? { tone: 'info', text: successText }
        : { tone: 'error', text: describeRefusal(result.reason) },
    );
    // Also after a refusal, since the list may no longer match what the backend holds.
    refresh();
  }

  return { isBusy, outcome, refreshCount, refresh, runAdminAction };
}
