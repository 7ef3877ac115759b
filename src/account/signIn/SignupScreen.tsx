/*
 * Collects name, address and a password typed twice, and creates an account through `onSignUp`.
 * What is missing is named below the button, which stays disabled meanwhile; differing passwords
 * are reported only when it is pressed. There are two good endings: with a session the screen
 * stays busy until it is replaced, and without one it shows the message and can be used again.
 */
import { useState } from 'react';
import { joinWords } from '../../core/texts';
import type { SignUpRequest } from '../accountOperations';
import type { AuthResult } from '../authResult';
import { AuthScreenLayout } from './AuthScreenLayout';
import {
  AuthLink,
  AuthNotice,
  AuthPrimaryButton,
  AuthTextField,
  EmailField,
  PrivacyLink,
} from './authWidgets';
import { minPasswordLengths } from './passwordLengths';
import styles from './SignupScreen.module.css';
import { useAuthRequest } from './useAuthRequest';
import { useTypedEmail } from './useTypedEmail';

/**
 * The sign-up has its own minimum, apart from the one for changing a password.
 */
const minPasswordLength = minPasswordLengths.signUp;

interface SignupScreenProps {
  onSignUp: (request: SignUpRequest) => Promise<AuthResult>;
  onLogin: () => void;
  onBack: () => void;
}

export function SignupScreen({ onSignUp, onLogin, onBack }: SignupScreenProps) {
  const [name, setName] = useState('');
  const [email, setEmail] = useTypedEmail();
  const [password, setPassword] = useState('');
  const [confirmation, setConfirmation] = useState('');
  // The message of a success without a session, such as a request to confirm the address. Failures
  // go to the hook's `error`.
  const [info, setInfo] = useState<string | null>(null);
  const { isBusy, error, setError, send, release } = useAuthRequest();

  const submit = async () => {
    // Removes the notice of an earlier attempt, which would otherwise stand beside a new error.
    setInfo(null);
    // Checked before `send`, so nothing is requested and the button never gets busy.
    if (password !== confirmation) return setError('As senhas não conferem.');
    const result = await send(() => onSignUp({ name, email, password }));
    // Only this case needs `release`: a failure frees the button by itself, and after a success
    // with a session it should stay locked.
    if (result.ok && !result.hasSession) {
      setInfo(result.message);
      release();
    }
  };

  // Serves both the button and the hint, so they can't disagree. With the name `Ana`, no address
  // and the password `12345`, the name yields false and is filtered out, while `o e-mail` and the
  // demand for 6 characters remain. The confirmation isn't part of it.
  const missing = [
    !name.trim() && 'o nome',
    !email.trim() && 'o e-mail',
    password.length < minPasswordLength && `uma senha de ${minPasswordLength} caracteres ou mais`,
  ].filter((part) => part !== false);

  return (
    <AuthScreenLayout
      title="Crie sua conta grátis"
      subtitle="Seus projetos ficam disponíveis em qualquer aparelho."
      onBack={onBack}
      footer={
        <>
          Já tem conta?
          <AuthLink onClick={onLogin}>Entrar</AuthLink>
          <PrivacyLink />
        </>
      }
    >
      {info && <AuthNotice kind="info">{info}</AuthNotice>}
      {error && <AuthNotice kind="error">{error}</AuthNotice>}
      <AuthTextField
        label="Nome"
        name="name"
        autoComplete="name"
        placeholder="Seu nome completo"
        value={name}
        onChange={setName}
      />
      <EmailField value={email} onChange={setEmail} />
      <AuthTextField
        label="Senha"
        type="password"
        name="password"
        autoComplete="new-password"
        placeholder={`Mínimo ${minPasswordLength} caracteres`}
        value={password}
        onChange={setPassword}
      />
      <AuthTextField
        label="Confirmar senha"
        type="password"
        name="confirm"
        autoComplete="new-password"
        placeholder="Repita a senha"
        value={confirmation}
        onChange={setConfirmation}
      />
      <p className={styles.assurance}>
        Sua conta guarda uma cópia dos seus projetos. Fotos, trilhas e desenhos do CAD ficam só neste
        aparelho: exporte-os.
      </p>
      <AuthPrimaryButton disabled={isBusy || missing.length > 0} onClick={submit}>
        {isBusy ? 'Criando…' : 'Criar conta grátis'}
      </AuthPrimaryButton>
      {missing.length > 0 && <p className={styles.missing}>Falta informar {joinWords(missing)}.</p>}
    </AuthScreenLayout>
  );
}
