import { type ComponentProps, Suspense, useEffect, useLayoutEffect, useState } from 'react';
import { isPasswordRecoveryUrl, type SessionLink } from '../../account/sessionLink';
import { hasRequiredInfo } from '../../core/memorial/propertyInfo';
import { resumeTrackSession, useTrackSessionText } from '../../field/track/trackSession';
import { loadManualDraft } from '../../manual/manualDraft';
import { noteFirstScreen } from '../../platform/device/backGesture';
import { addBreadcrumb } from '../../platform/logs/errorLog';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { isStoreReadable, readText, writeText } from '../../platform/store/keyValueStore';
import { loadCompanyProfile } from '../../project/companyProfile';
import { focusHeading } from '../../ui/focus';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { type App, type AppState, emptyAppState, goTo } from '../appState';
import { allowNewVersion } from '../installed/newVersion';
import { usePersistence } from '../openProject/keeping/usePersistence';
import { type Account, useAccount } from '../session/useAccount';
import type { StepProps } from '../stepProps';
import {
  type AppStep,
  authSteps,
  hasVerticesFor,
  laterStep,
  stepWithinReach,
  supportButtonSteps,
  wizardStepIds,
  wizardTarget,
} from '../steps';
import { placeAtStart, useLastPlace } from '../useLastPlace';
import type { AccountBlockedScreen } from './AccountBlockedScreen';
import styles from './AppShell.module.css';
import { type LazyPart, LazyScreen, LoadingSign } from './LazyScreen';
import { LossWarnings } from './LossWarnings';
import { ShellOverlays } from './ShellOverlays';
import { StepScreen } from './StepScreen';
import { useShownStep } from './useShownStep';
import { WizardProgress } from './WizardProgress';

const accountBlocked: LazyPart<ComponentProps<typeof AccountBlockedScreen>> = {
  load: async () => (await import('./AccountBlockedScreen')).AccountBlockedScreen,
};

/** The root screen: it alone knows which screen is shown and holds the open project. */
export function AppShell({ foreignLink = null }: { foreignLink?: SessionLink | null }) {
  const app = useLatestState(firstState);
  const persistence = usePersistence(app);
  useLastPlace(app, persistence);
  const account = useAccount(app, persistence.switchUserScope, foreignLink);
  const tutorial = useTutorial();
  const step = useShownStep(app);
  useScreenChanges(app, step);
  const leaveQuestion = useLeaveQuestion(step);
  const isIdle = isNothingOpen(app.value) && !tutorial.isOpen && account.barrier !== 'sign-in';
  useEffect(() => (isIdle ? allowNewVersion() : undefined), [isIdle]);
  useEffect(() => {
    noteFirstScreen();
    void resumeTrackSession();
  }, []);

  const recordingText = useTrackSessionText();
  const barrier = barrierOf(account, step, recordingText !== undefined);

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
          <StepFrame
            step={step}
            isCovered={barrier === 'sign-in'}
            app={app}
            persistence={persistence}
            account={account}
            onShowTour={tutorial.open}
            onDiscard={leaveQuestion.open}
          />
        )}
      </Suspense>
      <ShellOverlays {...{ app, account, persistence, step, barrier, tutorial, leaveQuestion }} />
    </>
  );
}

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

const tutorialKey = 'velunor:tutorial:v3';

/** The tutorial opens by itself until it was closed once. */
export function useTutorial() {
  const [isOpen, setOpen] = useState(() => isStoreReadable() && readText(tutorialKey) !== 'done');
  return {
    isOpen,
    open: () => setOpen(true),
    close() {
      writeText(tutorialKey, 'done');
      setOpen(false);
      // At the first start no button opened it that could have the focus back.
      requestAnimationFrame(() => {
        if (document.activeElement === document.body) focusHeading();
      });
    },
  };
}

/** What goes with each change of screens; `shown` follows once the screen that was asked for is there. */
function useScreenChanges(app: App, shown: AppStep) {
  const { step } = app.value;
  useEffect(() => {
    addBreadcrumb(`step:${step}`);
    recordToolUsage('screen', `screen:${step}`, 'view', { label: `Tela ${step}` });
  }, [step]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each screen begins at its top
  useLayoutEffect(() => {
    window.scrollTo(0, 0);
  }, [shown]);
  // Active as soon as another screen is asked for: going back also stops waiting for one that still loads.
  useBackGesture(step === 'home' ? undefined : () => goTo(app, 'home'), true);
}

/** Whether the user is asked to confirm that the open project may be left. */
function useLeaveQuestion(step: AppStep) {
  const [askedOn, setAskedOn] = useState<AppStep | null>(null);
  const isOpen = askedOn === step;
  // The step can change under the question, as when the user signs out in another window.
  if (askedOn && !isOpen) setAskedOn(null);
  return { isOpen, open: () => setAskedOn(step), close: () => setAskedOn(null) };
}

/** A newer version reloads the page: only where nothing is open and nothing typed. */
const isNothingOpen = ({ step, project, isOpening }: AppState) =>
  step === 'home' && !isOpening && !project.meta;

/** What stands in the way of a screen: the sign-in over it, or the news of a blocked account in its place. */
function barrierOf({ barrier }: Account, step: AppStep, isRecording: boolean): Account['barrier'] {
  if (authSteps.includes(step)) return undefined;
  // While a track is being recorded, a blocked account keeps the map: the recording would be lost.
  return barrier === 'blocked' && isRecording && step === 'satellite-draw' ? undefined : barrier;
}

interface StepFrameProps extends StepProps {
  step: AppStep;
  isCovered: boolean;
}

/** The step's screen, under the wizard's header if it is one of the wizard's. */
export function StepFrame({ step, isCovered, ...props }: StepFrameProps) {
  const furthestStep = useFurthestStep(props.app.value);
  const isWizardStep = wizardStepIds.includes(step);
  const frameStyles = [
    isWizardStep && styles.underWizard,
    supportButtonSteps.includes(step) && styles.withSupport,
  ];
  return (
    <>
      {isWizardStep && (
        <div className={styles.wizard}>
          <WizardProgress
            currentStep={step}
            furthestStep={furthestStep}
            onNavigate={(target) => goTo(props.app, wizardTarget(step, target, furthestStep))}
          />
        </div>
      )}
      <div className={frameStyles.filter(Boolean).join(' ')} inert={isCovered}>
        <StepScreen key={props.persistence.autoSave.replacedCount} step={step} {...props} />
      </div>
    </>
  );
}

/** The furthest wizard step that the user may go to in the open project. */
export function useFurthestStep({ step, project }: AppState): AppStep {
  const projectId = project.meta?.id;
  const [visited, setVisited] = useState({ projectId, step });
  const furthestVisited = visited.projectId === projectId ? laterStep(step, visited.step) : step;
  if (visited.projectId !== projectId || visited.step !== furthestVisited) {
    setVisited({ projectId, step: furthestVisited });
  }
  const vertexCount = project.orderedVertices.length;
  // The perimeter may have lost vertices since.
  const furthest = hasVerticesFor(furthestVisited, vertexCount) ? furthestVisited : step;
  if (!projectId) return furthest;
  return laterStep(stepWithinReach(vertexCount, hasRequiredInfo(project.propertyInfo)), furthest);
}
