/*
 * Leads through setting a new password in three views: the form, the confirmation, and the notice
 * that the link no longer works. `ResetPasswordScreen` owns the view, and its parts report back
 * through callbacks. The form can end in either of the other views, and neither of them leads back
 * to it. An ordinary failure stays in the form as an error.
 */
import { type CSSProperties, useEffect, useEffectEvent, useState } from 'react';
import { type AuthResult, invalidRecoveryLinkMessage } from '../authResult';
import { AuthScreenLayout } from './AuthScreenLayout';
import { AuthNotice, AuthPrimaryButton, AuthTextField } from './authWidgets';
import { minPasswordLengths } from './passwordLengths';
import {
  bestPasswordScore,
  isPasswordAcceptable,
  type PasswordLevel,
  passwordStrength,
  refusePassword,
} from './passwordPolicy';
import styles from './ResetPasswordScreen.module.css';
import { useAuthRequest } from './useAuthRequest';

const leaveDelayMs = 2000;
/**
 * The `Record` type makes the compiler demand a color for each level.
 */
const levelColors: Record<PasswordLevel, string> = { weak: '#ef4444', medium: '#fbbf24', strong: '#34d399' };

interface ResetPasswordScreenProps {
  /** The followed link was used before or is too old: nobody has to type a password first to learn it. */
  isLinkRefused?: boolean;
  onSubmit: (password: string) => Promise<AuthResult>;
  onDone: () => void;
  /**
   * Without it the notice about the refused link stands alone, with no button below it.
   */
  onRequestNewReset?: () => void;
}

/** What a password-reset link opens. */
export function ResetPasswordScreen({
  isLinkRefused = false,
  onSubmit,
  onDone,
  onRequestNewReset,
}: ResetPasswordScreenProps) {
  // `isLinkRefused` counts only for the first render. Later the view changes through the form's
  // callbacks alone.
  const [view, setView] = useState<'form' | 'done' | 'link'>(isLinkRefused ? 'link' : 'form');
  return (
    <AuthScreenLayout title="Redefinir senha" subtitle="Crie uma nova senha para acessar sua conta Velunor.">
      {view === 'form' && (
        <NewPasswordForm
          onSubmit={onSubmit}
          onAccepted={() => setView('done')}
          onLinkRefused={() => setView('link')}
        />
      )}
      {view === 'done' && <PasswordUpdated onDone={onDone} />}
      {view === 'link' && (
        <>
          <AuthNotice kind="error">{invalidRecoveryLinkMessage}</AuthNotice>
          {onRequestNewReset && (
            <AuthPrimaryButton onClick={onRequestNewReset}>Solicitar nova recuperação</AuthPrimaryButton>
          )}
        </>
      )}
    </AuthScreenLayout>
  );
}

interface NewPasswordFormProps extends Pick<ResetPasswordScreenProps, 'onSubmit'> {
  onAccepted: () => void;
  onLinkRefused: () => void;
}

function NewPasswordForm({ onSubmit, onAccepted, onLinkRefused }: NewPasswordFormProps) {
  const [password, setPassword] = useState('');
  const [confirmation, setConfirmation] = useState('');
  const { isBusy, error, send } = useAuthRequest();
  // Two empty fields match as well, so the button also asks `isPasswordAcceptable`.
  const isMatching = password === confirmation;

  const submit = async () => {
    // No `release` follows: after a success or a refused link this form is unmounted. After any
    // other failure the hook's `error` is shown and both entries stay, ready for another try.
    const result = await send(() => onSubmit(password));
    if (result.ok) onAccepted();
    else if (result.isLinkRefused) onLinkRefused();
  };

  return (
    <>
      {error && <AuthNotice kind="error">{error}</AuthNotice>}
      <AuthTextField
        label="Nova senha"
        type="password"
        name="password"
        autoComplete="new-password"
        placeholder={`Mínimo ${minPasswordLengths.change} caracteres`}
        value={password}
        onChange={setPassword}
      />
      {password !== '' && <PasswordRating password={password} />}
      <AuthTextField
        label="Confirmar nova senha"
        type="password"
        name="confirm"
        autoComplete="new-password"
        placeholder="Repita a nova senha"
        value={confirmation}
        onChange={setConfirmation}
      />
      {confirmation !== '' && !isMatching && <p className={styles.refusal}>As senhas não conferem.</p>}
      <AuthPrimaryButton disabled={isBusy || !isPasswordAcceptable(password) || !isMatching} onClick={submit}>
        {isBusy ? 'Atualizando…' : 'Atualizar senha'}
      </AuthPrimaryButton>
    </>
  );
}

/** How strong the password is, and why it won't do. */
function PasswordRating({ password }: { password: string }) {
  // Strength and refusal are judged separately, and a fair score doesn't make a password
  // acceptable: a common one can be rated `Média` and still be refused. The bar shows the score as
  // a share of the best one, so half of `bestPasswordScore` fills 50%.
  const { score, level, label } = passwordStrength(password);
  const refusal = refusePassword(password);
  return (
    <>
      <div className={styles.strength} style={{ '--level': levelColors[level] } as CSSProperties}>
        <div className={styles.track}>
          <div className={styles.fill} style={{ width: `${(100 * score) / bestPasswordScore}%` }} />
        </div>
        Força: {label}
      </div>
      {refusal && <p className={styles.refusal}>{refusal}</p>}
    </>
  );
}

/** Leads on when its button is pressed or after a moment, and only once. */
function PasswordUpdated({ onDone }: { onDone: () => void }) {
  // Both ways out only set this flag, and nothing sets it back. If the button called `onDone`
  // directly, the pending timer could call it a second time.
  const [isLeaving, setLeaving] = useState(false);
  // Calls the latest `onDone` without making it a dependency. As a dependency, a parent that
  // passes a new function on each render would restart the delay each time.
  const leave = useEffectEvent(onDone);
  // The first run sets the timer. Once the button or the timer sets the flag, the cleanup clears
  // what is pending and the second run leaves.
  useEffect(() => {
    if (isLeaving) {
      leave();
      return;
    }
    const timer = setTimeout(() => setLeaving(true), leaveDelayMs);
    return () => clearTimeout(timer);
  }, [isLeaving]);
  return (
    <>
      <AuthNotice kind="info">Senha atualizada com sucesso.</AuthNotice>
      <AuthPrimaryButton disabled={isLeaving} onClick={() => setLeaving(true)}>
        Ir para o login
      </AuthPrimaryButton>
    </>
  );
}
