/*
 * Draws what lies over the current step: buttons, notices, the sign-in and the questions. What is
 * open is decided elsewhere, in the app's state, the account and the two overlays handed in, and
 * the handlers here only report back to them. The order of the elements matters, since later ones
 * are meant to cover earlier ones. The sign-in, the question about a link and the tutorial load
 * their code when first shown.
 */
import { WaitingFileDialog } from '../../delivery/WaitingFileDialog';
import { useTrackSessionText } from '../../field/track/trackSession';
import { closeProject, dropNotice } from '../appState';
import { BrowserTabWarning } from '../installed/BrowserTabWarning';
import { LeaveProjectQuestion } from '../openProject/LeaveProjectQuestion';
import type { Account } from '../session/useAccount';
import type { StepProps } from '../stepProps';
import { type AppStep, steps, supportButtonSteps } from '../steps';
import styles from './AppShell.module.css';
import { InstallAppButton } from './InstallAppButton';
import { type LazyPart, LazyScreen, LoadingSign } from './LazyScreen';
import { RefusedWritesNotice } from './RefusedWritesNotice';
import type { SessionLinkQuestionProps } from './SessionLinkQuestion';
import { ShellNotice } from './ShellNotice';
import { SupportButton } from './SupportButton';

/**
 * These parts stand outside the component because LazyScreen stores the loaded component in them.
 * An object made anew at each render would lose it and start loading again.
 */
const tutorialOverlay: LazyPart<{ onClose: () => void }> = {
  load: async () => (await import('../../academy/TutorialOverlay')).TutorialOverlay,
};
const signIn: LazyPart<Pick<StepProps, 'app' | 'account'>> = {
  load: async () => (await import('../screens/login')).Screen,
};
const sessionLinkQuestion: LazyPart<SessionLinkQuestionProps> = {
  load: async () => (await import('./SessionLinkQuestion')).SessionLinkQuestion,
};

interface Overlay {
  isOpen: boolean;
  close: () => void;
}

/**
 * The barrier comes in beside the account because the shell narrows it: it is undefined on the
 * authSteps, and for a blocked account on the map while a track is recorded. The account's own
 * barrier may still be set then.
 */
interface ShellOverlaysProps extends Pick<StepProps, 'app' | 'account' | 'persistence'> {
  step: AppStep;
  /** What stands in the way of the screen. */
  barrier: Account['barrier'];
  tutorial: Overlay;
  leaveQuestion: Overlay;
}

/** All that may lie over the screen, the uppermost last. */
export function ShellOverlays({
  app,
  account,
  persistence,
  step,
  barrier,
  tutorial,
  leaveQuestion,
}: ShellOverlaysProps) {
  const { notice, isOpening } = app.value;
  // Needed over the sign-in, because the shell hides its own recording button as soon as there is
  // a barrier.
  const recordingText = useTrackSessionText();
  return (
    <>
      {supportButtonSteps.includes(step) && !barrier && !leaveQuestion.isOpen && (
        <SupportButton context={step} />
      )}
      <InstallAppButton />
      {isOpening && <LoadingSign />}
      <RefusedWritesNotice />
      <WaitingFileDialog />
      {steps[step].isOnlyHere && !barrier && <BrowserTabWarning />}
      {notice && (
        <ShellNotice told={notice} onClose={() => dropNotice(app)}>
          {notice.text}
        </ShellNotice>
      )}
      {barrier === 'sign-in' && (
        <div className={styles.login}>
          {recordingText && <p className={styles.recording}>● {recordingText} — entre para voltar ao mapa</p>}
          <LazyScreen part={signIn} props={{ app, account }} />
        </div>
      )}
      {account.linkQuestion && <LazyScreen part={sessionLinkQuestion} props={account.linkQuestion} />}
      {leaveQuestion.isOpen && (
        <LeaveProjectQuestion
          isUnsaved={persistence.autoSave.isSaveRefused}
          onStay={leaveQuestion.close}
          onLeave={() => {
            leaveQuestion.close();
            // The save is asked for before the project is closed, while the app's state still
            // holds it.
            persistence.autoSave.saveNow();
            app.update(closeProject);
          }}
        />
      )}
      {tutorial.isOpen && <LazyScreen part={tutorialOverlay} props={{ onClose: tutorial.close }} />}
    </>
  );
}
