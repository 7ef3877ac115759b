/*
 * Asks for a reset mail and then blocks the button for a minute. One press runs `send`, shows the
 * answer's message as a neutral notice, ends the busy state and starts the countdown. The
 * countdown is a chain of renders: each second changes `secondsLeft`, which sets the timer for the
 * next one.
 */
import { useEffect, useState } from 'react';
import { settings } from '../../platform/settings';
import type { AuthResult } from '../authResult';
import { AuthScreenLayout } from './AuthScreenLayout';
import { AuthLink, AuthNotice, AuthPrimaryButton, EmailField } from './authWidgets';
import styles from './authWidgets.module.css';
import { useAuthRequest } from './useAuthRequest';
import { useTypedEmail } from './useTypedEmail';

const passwordResendCooldownS = 60;

interface ForgotPasswordScreenProps {
  onSubmit: (email: string) => Promise<AuthResult>;
  onLogin: () => void;
  onBack: () => void;
}

export function ForgotPasswordScreen({ onSubmit, onLogin, onBack }: ForgotPasswordScreenProps) {
  const [email, setEmail] = useTypedEmail();
  // Null until the first answer; this also decides whether the button offers to send or to send
  // again.
  const [info, setInfo] = useState<string | null>(null);
  const [secondsLeft, setSecondsLeft] = useState(0);
  const { isBusy, send, release } = useAuthRequest();

  useEffect(() => {
    if (secondsLeft === 0) return;
    // The timer may use the `secondsLeft` of its own render because each change runs the effect
    // anew. The cleanup stops the pending tick when the screen is left.
    const timer = setTimeout(() => setSecondsLeft(secondsLeft - 1), 1000);
    return () => clearTimeout(timer);
  }, [secondsLeft]);

  const submit = async () => {
    // Every answer looks alike, so that the screen never tells which addresses have an account.
    const { message } = await send(() => onSubmit(email));
    setInfo(message);
    release();
    // Starts after a failure too: a wait that came only after a success would tell the two apart.
    setSecondsLeft(passwordResendCooldownS);
  };

  // Being busy goes before the countdown, and the countdown before the resting label. The wait
  // starts as `0:60`, and 7 seconds left are padded to `0:07`.
  let action = info === null ? 'Enviar instruções' : 'Reenviar instruções';
  if (isBusy) action = 'Enviando…';
  else if (secondsLeft > 0) action = `Reenviar em 0:${String(secondsLeft).padStart(2, '0')}`;

  return (
    <AuthScreenLayout
      title="Esqueci minha senha"
      subtitle="Informe seu e-mail e enviaremos as instruções para redefinir sua senha."
      onBack={onBack}
      footer={
        <>
          <AuthLink onClick={onLogin}>Voltar para o login</AuthLink>
          <p>
            Precisa de ajuda?
            <a className={styles.link} href={`mailto:${settings.supportEmail}`}>
              {settings.supportEmail}
            </a>
          </p>
        </>
      }
    >
      {info !== null && <AuthNotice kind="info">{info}</AuthNotice>}
      <EmailField value={email} onChange={setEmail} />
      <AuthPrimaryButton disabled={isBusy || secondsLeft > 0 || !email.trim()} onClick={submit}>
        {action}
      </AuthPrimaryButton>
    </AuthScreenLayout>
  );
}
