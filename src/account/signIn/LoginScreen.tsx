/*
 * Collects address and password and hands them to `onSignIn`. The request hook holds the busy
 * state and the error; the screen keeps only what is typed, so a refused attempt can be corrected
 * without typing everything again. It doesn't move on by itself after a success: whoever renders
 * it has to replace it.
 */
import { useState } from 'react';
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
import { useAuthRequest } from './useAuthRequest';
import { useTypedEmail } from './useTypedEmail';

interface LoginScreenProps {
  onSignIn: (email: string, password: string) => Promise<AuthResult>;
  onForgot: () => void;
  onSignup: () => void;
  /** None where the screen covers the program: nothing lies behind it. */
  onBack?: () => void;
  /**
   * Says why the sign-in is asked for. It gives way to an error, so the two are never shown
   * together.
   */
  notice?: string;
}

export function LoginScreen({ onSignIn, onForgot, onSignup, onBack, notice }: LoginScreenProps) {
  // The address outlives this screen: the one for a forgotten password starts with what was typed
  // here.
  const [email, setEmail] = useTypedEmail();
  const [password, setPassword] = useState('');
  // `release` is left out on purpose of the flow: after a success the button stays locked until
  // the screen is replaced, so a second press can't sign in twice. A failure unlocks it without
  // help.
  const { isBusy, error, send } = useAuthRequest();
  // The address must hold more than blanks, but the password is only checked for being empty,
  // since blanks may be part of it: a single blank is sent as it is.
  return (
    <AuthScreenLayout
      title="Entrar no Velunor"
      subtitle="Acesse seus projetos salvos em qualquer aparelho. Depois de entrar, você trabalha sem internet."
      onBack={onBack}
      footer={
        <>
          Não tem conta?
          <AuthLink onClick={onSignup}>Criar conta grátis</AuthLink>
          <PrivacyLink />
        </>
      }
    >
      {notice && !error && <AuthNotice kind="info">{notice}</AuthNotice>}
      {error && <AuthNotice kind="error">{error}</AuthNotice>}
      <EmailField value={email} onChange={setEmail} />
      <AuthTextField
        label="Senha"
        type="password"
        name="password"
        autoComplete="current-password"
        placeholder="Sua senha"
        value={password}
        onChange={setPassword}
      />
      <AuthLink onClick={onForgot} isAtEnd>
        Esqueci minha senha
      </AuthLink>
      <AuthPrimaryButton
        disabled={isBusy || !email.trim() || !password}
        onClick={() => send(() => onSignIn(email, password))}
      >
        {isBusy ? 'Entrando…' : 'Entrar'}
      </AuthPrimaryButton>
    </AuthScreenLayout>
  );
}
