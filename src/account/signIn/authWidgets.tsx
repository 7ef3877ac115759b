/*
 * Builds the form pieces of the sign-in screens on the shared ui components. Nothing here keeps
 * state: values and handlers come in as props, and each change goes back out through a callback.
 * EmailField is a preset of AuthTextField, which adds typing rules to TextField.
 */
import type { ReactNode } from 'react';
import { Button } from '../../ui/Button';
import { bringIntoView } from '../../ui/bringIntoView';
import { TextField } from '../../ui/fields/Field';
import { Notice } from '../../ui/Notice';
import { privacyPolicyUrl } from '../legalPages';
import { longestProfileText } from '../profile/userProfile';
import styles from './authWidgets.module.css';

interface AuthTextFieldProps {
  label: string;
  type?: 'text' | 'email' | 'password' | 'tel';
  value: string;
  onChange: (value: string) => void;
  onBlur?: () => void;
  placeholder?: string;
  autoComplete?: string;
  name?: string;
}

export function AuthTextField({ type = 'text', ...rest }: AuthTextFieldProps) {
  // E-mails and passwords must reach the backend exactly as typed, so capitalizing and spell
  // checking are off. They get no maxLength either, since a browser would cut a long pasted
  // password without a word. Text and phone fields stop at longestProfileText.
  const isName = type === 'email' || type === 'password';
  return (
    <TextField
      type={type}
      autoCapitalize={isName ? 'none' : undefined}
      spellCheck={isName ? false : undefined}
      maxLength={isName ? undefined : longestProfileText}
      {...rest}
    />
  );
}

export function EmailField({ value, onChange }: Pick<AuthTextFieldProps, 'value' | 'onChange'>) {
  return (
    <AuthTextField
      label="E-mail"
      type="email"
      name="email"
      autoComplete="email"
      placeholder="voce@suaempresa.com.br"
      value={value}
      onChange={onChange}
    />
  );
}

/**
 * React calls the ref when the div mounts, so a notice scrolls into view when it appears, not when
 * its text changes.
 */
export function AuthNotice({ kind, children }: { kind: 'error' | 'info'; children: ReactNode }) {
  return (
    <div ref={bringIntoView}>
      <Notice tone={kind} role="alert">
        {children}
      </Notice>
    </div>
  );
}

interface AuthPrimaryButtonProps {
  children: ReactNode;
  onClick: () => void;
  disabled?: boolean;
}

/**
 * Inside a form, Enter in a field clicks the submit button, so onClick runs for the keyboard too.
 */
export function AuthPrimaryButton(props: AuthPrimaryButtonProps) {
  return <Button type="submit" variant="primary" block {...props} />;
}

/**
 * The explicit button type keeps a click from submitting a form around it.
 */
export function AuthLink({
  onClick,
  isAtEnd = false,
  children,
}: {
  onClick: () => void;
  isAtEnd?: boolean;
  children: ReactNode;
}) {
  return (
    <button
      type="button"
      className={isAtEnd ? `${styles.link} ${styles.end}` : styles.link}
      onClick={onClick}
    >
      {children}
    </button>
  );
}

/** Can be read before anything is typed. */
export function PrivacyLink() {
  return (
    <p>
      <a className={styles.link} href={privacyPolicyUrl} target="_blank" rel="noopener noreferrer">
        Política de Privacidade
      </a>
    </p>
  );
}
