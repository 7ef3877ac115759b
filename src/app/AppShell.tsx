/*
 * Holds the program's state and draws the current step together with all that can lie around or
 * over it: warnings, sign-in, tutorial and questions. One app object is shared by the persistence,
 * last-place and account hooks, and goTo and app.update change it. The step asked for,
 * app.value.step, is kept apart from the step shown, which can lag behind while its screen loads.
 * From the shown step, findBarrier decides whether the screen is usable, covered by the sign-in or
 * replaced by the news of a blocked account.
 */
import { type ComponentProps, Suspense, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { isPasswordRecoveryUrl } from '../account/recoveryUrl';
import type { SessionLink } from '../account/sessionLink';
import { hasRequiredInfo } from '../core/propertyInfo';
import { WaitingFileDialog } from '../delivery/WaitingFileDialog';
import { resumeTrackSession, useTrackSessionText } from '../field/trackSession';
import { loadManualDraft } from '../manual/manualDraft';
import { noteFirstScreen } from '../platform/backGesture';
import { addBreadcrumb } from '../platform/errorLog';
import { isStoreReadable, readText, writeText } from '../platform/keyValueStore';
import { settings } from '../platform/settings';
import { recordToolUsage } from '../platform/usageLog';
import { loadCompanyProfile } from '../project/companyProfile';
import { useBackGesture } from '../ui/hooks/useBackGesture';
import { useLatestState } from '../ui/hooks/useLatestState';
import type { AccountBlockedScreen } from './AccountBlockedScreen';
import styles from './AppShell.module.css';
import { type AppState, closeProject, emptyAppState, goTo, notify, type StepProps } from './appState';
import { InstallAppButton, SupportButton } from './floatingButtons';
import { BrowserTabWarning } from './installed/BrowserTabWarning';
import { allowNewVersion } from './installed/installedProgram';
import { type LazyPart, LazyScreen, LoadingSign } from './LazyScreen';
import { LeaveProjectQuestion } from './openProject/LeaveProjectQuestion';
import { usePersistence } from './openProject/usePersistence';
import { RefusedWritesNotice } from './RefusedWritesNotice';
import type { SessionLinkQuestion } from './SessionLinkQuestion';
import { ShellNotice } from './ShellNotice';
import { StepScreen, useShownStep } from './StepScreen';
import {
  type AppStep,
  authSteps,
  laterStep,
  steps,
  stepWithinReach,
  supportButtonSteps,
  wizardStepIds,
  wizardTarget,
} from './steps';
import { type Account, useAccount } from './useAccount';
import { placeAtStart, useLastPlace } from './useLastPlace';
import { WizardProgress } from './WizardProgress';

/**
 * The parts below load their code only when they are drawn, which keeps them out of the program's
 * first download.
 */
const tutorial: LazyPart<{ onClose: () => void }> = {
  load: async () => (await import('../academy/TutorialOverlay')).TutorialOverlay,
};
const loginCover: LazyPart<Pick<StepProps, 'app' | 'account'>> = {
  load: async () => (await import('./screens/login')).Screen,
};
const accountBlocked: LazyPart<ComponentProps<typeof AccountBlockedScreen>> = {
  load: async () => (await import('./AccountBlockedScreen')).AccountBlockedScreen,
};
const sessionLinkQuestion: LazyPart<ComponentProps<typeof SessionLinkQuestion>> = {
  load: async () => (await import('./SessionLinkQuestion')).SessionLinkQuestion,
};

/**
 * Only the stored value "done" keeps the tutorial shut at the start. Changing this key would show
 * it again to everybody who has already closed it.
 */
const tutorialKey = 'velunor:tutorial:v3';

/**
 * A password recovery address comes before the remembered place: otherwise somebody who follows a
 * reset link could land on an old step instead of the form for the new password. Without either,
 * the program starts at home.
 */
function firstState(): AppState {
  const companyProfile = loadCompanyProfile() ?? emptyAppState.companyProfile;
  return {
    ...emptyAppState,
    step: isPasswordRecoveryUrl(location) ? 'reset-password' : (placeAtStart()?.step ?? 'home'),
    companyInfo: companyProfile,
    companyProfile,
    manualDraft: loadManualDraft(),
  };
}

function useStepLog(step: AppStep) {
  // Depends on the step alone, so other renders of the shell add no entries.
  useEffect(() => {
    addBreadcrumb(`step:${step}`);
    recordToolUsage('screen', `screen:${step}`, 'view', { label: `Tela ${step}` });
  }, [step]);
}

/** The furthest step that the user has reached with the open project, as long as its perimeter still allows it. */
function useFurthestStep({ step, project }: AppState): AppStep {
  // A ref rather than state: it is brought up to date during the render that uses it, and so needs
  // no second render.
  const reached = useRef<{ projectId?: string; step: AppStep }>({ step });
  const projectId = project.meta?.id;
  // Another project id discards the old progress and starts from the current step, so one
  // project's progress never opens steps in the next.
  const before = reached.current.projectId === projectId ? reached.current.step : step;
  reached.current = { projectId, step: laterStep(step, before) };
  const vertexCount = project.orderedVertices.length;
  // The ref keeps the reached step even while the perimeter is too small for it. If a polygon step
  // was reached and the vertices drop from 3 to 2, the current step stands in; with the third
  // vertex back, the remembered step counts again.
  const isReachable = !steps[reached.current.step].needsPolygon || vertexCount >= 3;
  const furthest = isReachable ? reached.current.step : step;
  if (!projectId) return furthest;
  // An open project may allow more than was visited, for instance when it was loaded with its
  // perimeter and details complete. The later of the two steps wins.
  return laterStep(stepWithinReach(vertexCount, hasRequiredInfo(project.propertyInfo)), furthest);
}

/** What the user may lose: the use of the account, or what the full device can't store. */
function LossWarnings({ app, account, persistence }: Pick<StepProps, 'app' | 'account' | 'persistence'>) {
  // The warnings don't exclude one another. A refused save matters only with an open project, and
  // lost photos only when there is at least one.
  const { project, photos } = app.value;
  return (
    <>
      {account.isBlocked && (
        <div className={styles.blocked} role="alert">
          ⚠️ Sua conta está bloqueada — recursos indisponíveis. Contato: {settings.supportEmail}
        </div>
      )}
      {persistence.isSaveRefused && project.meta && (
        <div className={styles.unsaved} role="alert">
          A memória do aparelho está cheia: este projeto não está sendo salvo. Exporte os documentos antes de
          sair e depois exclua projetos antigos.
        </div>
      )}
      {!persistence.arePhotosKept && photos.size > 0 && (
        <div className={styles.unsaved} role="alert">
          A memória do aparelho está cheia: as fotos deste projeto serão perdidas ao fechar o aplicativo. Gere
          o relatório fotográfico antes ou libere espaço.
        </div>
      )}
    </>
  );
}

/** What stands in the way of the program: the sign-in over the screen, or the news of a blocked account in its place. */
function findBarrier(
  account: Account,
  step: AppStep,
  recordingText: string | undefined,
): 'sign-in' | 'blocked' | undefined {
  // Must come first: the steps for signing up or resetting a password are used without a session,
  // and a sign-in cover over them would lock the user out of both.
  if (authSteps.includes(step)) return undefined;
  // Signing in comes before the news of a blocked account when both apply.
  if (account.needsLogin) return 'sign-in';
  // While a track is being recorded, a blocked account keeps the map: the recording would be lost.
  return account.isBlocked && !(recordingText && step === 'satellite-draw') ? 'blocked' : undefined;
}

/** The root screen: it alone knows which screen is shown and holds the open project. */
export function AppShell({ foreignLink = null }: { foreignLink?: SessionLink | null }) {
  const app = useLatestState(firstState);
  const persistence = usePersistence(app);
  useLastPlace(app, persistence);
  const account = useAccount(app, persistence, foreignLink);
  const [isLeaving, setLeaving] = useState(false);
  // With an unreadable store the tutorial stays shut, because a "done" could be neither found nor
  // kept and it would open at every start. The function form reads the store for the first render
  // only.
  const [isTutorialOpen, setTutorialOpen] = useState(
    () => isStoreReadable() && readText(tutorialKey) !== 'done',
  );
  const { notice, isOpening } = app.value;
  // Logs the step asked for, even if its screen is still loading or never gets shown.
  useStepLog(app.value.step);
  const shownStep = useShownStep(app);
  // As long as no screen has been shown, the step asked for stands in.
  const step = shownStep ?? app.value.step;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each screen begins at its top
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so the new screen doesn't flash at the old
    // scroll position.
    window.scrollTo(0, 0);
  }, [shownStep]);
  // A newer version reloads the page: only where nothing is open and nothing typed.
  const isAtHome = app.value.step === 'home' && step === 'home';
  // Each condition guards something that a reload would interrupt: a screen on its way, a file
  // being opened, an open project, the tutorial or a sign-in being typed.
  const isIdle = isAtHome && !isOpening && !app.value.project.meta && !isTutorialOpen && !account.needsLogin;
  // If allowNewVersion returns a function, React runs it as the cleanup once the program is no
  // longer idle.
  useEffect(() => (isIdle ? allowNewVersion() : undefined), [isIdle]);
  // Active as soon as another screen is asked for: going back also stops waiting for one that still loads.
  useBackGesture(isAtHome ? undefined : () => goTo(app, 'home'), true);
  useEffect(noteFirstScreen, []);
  // The void operator drops the promise, since an effect may return only a cleanup function or
  // nothing.
  useEffect(() => void resumeTrackSession(), []);
  // The step can change under the open question, as when the user signs out in another window.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of the step closes the question
  useEffect(() => setLeaving(false), [step]);

  const furthestStep = useFurthestStep(app.value);
  // The frame and the buttons follow the shown step, so they change together with the screen and
  // not before it.
  const isWizardStep = wizardStepIds.includes(step);
  const hasSupport = supportButtonSteps.includes(step);
  const frameClass = `${isWizardStep ? styles.underWizard : ''} ${hasSupport ? styles.withSupport : ''}`;
  const recordingText = useTrackSessionText();
  const barrier = findBarrier(account, step, recordingText);

  // The two barriers treat the screen differently. The sign-in leaves StepScreen mounted but
  // inert, so its local state is still there afterwards, while a blocked account unmounts it. A
  // new replacedCount changes the key, which makes React build the screen afresh instead of
  // keeping local state from the replaced project. The wizard bar passes its targets through
  // wizardTarget, so a click leads no further than that function allows.
  return (
    <>
      <LossWarnings app={app} account={account} persistence={persistence} />
      {recordingText && step !== 'satellite-draw' && !barrier && (
        <button type="button" className={styles.recording} onClick={() => goTo(app, 'satellite-draw')}>
          ● {recordingText} — toque para voltar ao mapa
        </button>
      )}
      <Suspense fallback={<LoadingSign />}>
        {barrier === 'blocked' ? (
          <LazyScreen
            part={accountBlocked}
            props={{ onRefresh: account.refresh, onSignOut: account.signOutAndReset }}
          />
        ) : (
          <>
            {isWizardStep && (
              <div className={styles.wizard}>
                <WizardProgress
                  currentStep={step}
                  furthestStep={furthestStep}
                  onNavigate={(target) => goTo(app, wizardTarget(step, target, furthestStep))}
                />
              </div>
            )}
            <div className={frameClass} inert={barrier === 'sign-in'}>
              <StepScreen
                key={persistence.replacedCount}
                step={shownStep}
                app={app}
                persistence={persistence}
                account={account}
                onShowTour={() => setTutorialOpen(true)}
                onDiscard={() => setLeaving(true)}
              />
            </div>
          </>
        )}
      </Suspense>
      {hasSupport && !barrier && !isLeaving && <SupportButton context={step} />}
      <InstallAppButton />
      {isOpening && <LoadingSign />}
      <RefusedWritesNotice />
      <WaitingFileDialog />
      {steps[step].isOnlyHere && !barrier && <BrowserTabWarning />}
      {notice && <ShellNotice onClose={() => notify(app, null)}>{notice}</ShellNotice>}
      {barrier === 'sign-in' && (
        <div className={styles.login}>
          {recordingText && <p className={styles.recording}>● {recordingText} — entre para voltar ao mapa</p>}
          <LazyScreen part={loginCover} props={{ app, account }} />
        </div>
      )}
      {account.sessionLink && (
        <LazyScreen
          part={sessionLinkQuestion}
          props={{
            link: account.sessionLink,
            onAccept: account.acceptSessionLink,
            onRefuse: account.refuseSessionLink,
          }}
        />
      )}
      {isLeaving && (
        <LeaveProjectQuestion
          isUnsaved={persistence.isSaveRefused}
          onStay={() => setLeaving(false)}
          onLeave={() => {
            setLeaving(false);
            // Saving must come before closeProject: afterwards the state no longer holds the
            // project that is to be saved.
            persistence.saveNow();
            app.update(closeProject);
          }}
        />
      )}
      {isTutorialOpen && (
        <LazyScreen
          part={tutorial}
          props={{
            // Stores the mark before closing, so the next start doesn't open the tutorial.
            // onShowTour can still reopen it, as it doesn't look at the mark.
            onClose: () => {
              writeText(tutorialKey, 'done');
              setTutorialOpen(false);
            },
          }}
        />
      )}
    </>
  );
}
