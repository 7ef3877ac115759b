/*
 * Lets the user connect, renew or remove the account, and picks what to show from two values: the
 * stored account and whether the form was asked for. One hook keeps these together with the typed
 * login, the busy flag and the last failure in a single state object, and hands its actions to the
 * card and the form. Submitting goes through connectMapbiomasAccount, which stores the account
 * only after the service takes it; the card then reads it back from the store. Raising checkCount
 * makes the hook read the store again.
 */
import { useEffect, useRef, useState } from 'react';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import { TextField } from '../../ui/fields/Field';
import { Notice } from '../../ui/Notice';
import styles from './MapbiomasConnectCard.module.css';
import {
  connectMapbiomasAccount,
  loadMapbiomasAccount,
  type MapbiomasAccount,
  type MapbiomasCredentials,
  saveMapbiomasAccount,
} from './mapbiomasAccount';

const signUpAddress = 'https://plataforma.alerta.mapbiomas.org/sign-up';

/** Connects the user's own account at the deforestation-alerts service. A check may find that its login has ended. */
export function MapbiomasConnectCard({
  checkCount = 0,
  onConnected,
}: {
  /**
   * Only a change of this number matters: it makes the hook load the account again, which is how a
   * refusal noted during a check reaches the card.
   */
  checkCount?: number;
  onConnected?: () => void;
}) {
  const login = useMapbiomasLogin(checkCount, onConnected);
  const { account, isOpen, open, disconnect, failure } = login;
  // Until the store has answered, nothing is drawn; otherwise a connected user would briefly see
  // the invitation to connect.
  if (account === undefined) return null;
  // A refused account fails this test and the next one too, so it reaches the form without the
  // user having opened it.
  if (account && !account.isRefused) {
    return (
      <div className={styles.connected}>
        <span>🌳 MapBiomas Alerta conectado — desmatamento com foto antes/depois ativo</span>
        <Button variant="quiet" onClick={disconnect}>
          desconectar
        </Button>
        {failure && <p role="alert">{failure}</p>}
      </div>
    );
  }
  if (!account && !isOpen) {
    return (
      <button type="button" className={styles.connect} onClick={open}>
        <strong>🌳 Ativar alertas de DESMATAMENTO com foto</strong>
        <span>
          Conecte sua conta gratuita do MapBiomas Alerta e receba os alertas validados com imagem de satélite
          antes/depois (Planet ~3,7 m) das suas fazendas. Toque para conectar.
        </span>
      </button>
    );
  }
  return <LoginForm {...login} />;
}

/**
 * Serves a first connection and a renewal alike. An account here can only be a refused one, since
 * the card handles an accepted one earlier; with it the second button removes the account instead
 * of just closing the form.
 */
function LoginForm(login: MapbiomasLogin) {
  const { account, isBusy, typed, type, failure, connect, cancel, disconnect } = login;
  const { email, senha } = typed;
  return (
    <Card title={account ? 'Entrar de novo no MapBiomas Alerta' : 'Conectar MapBiomas Alerta'}>
      {account && (
        <Notice tone="warn">
          O MapBiomas Alerta não aceita mais o login de {account.email}: o desmatamento das suas fazendas não
          está sendo verificado.
        </Notice>
      )}
      <p>
        1. Crie a conta grátis em{' '}
        <a href={signUpAddress} target="_blank" rel="noopener noreferrer" className={styles.link}>
          {new URL(signUpAddress).host}
        </a>{' '}
        · 2. Informe o login aqui (fica só no seu aparelho):
      </p>
      <form
        className={styles.form}
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and reload the page.
          event.preventDefault();
          connect();
        }}
      >
        <TextField
          label="E-mail"
          type="email"
          placeholder="E-mail"
          autoComplete="off"
          value={email}
          onChange={(changed) => type({ email: changed })}
        />
        <TextField
          label="Senha"
          type="password"
          placeholder="Senha"
          autoComplete="off"
          value={senha}
          onChange={(changed) => type({ senha: changed })}
          error={failure}
        />
        <div className={styles.buttons}>
          <Button onClick={account ? disconnect : cancel}>{account ? 'Desconectar' : 'Cancelar'}</Button>
          <Button variant="primary" type="submit" disabled={isBusy || !email.trim() || !senha}>
            {isBusy ? 'Conferindo…' : 'Conectar'}
          </Button>
        </div>
      </form>
    </Card>
  );
}

/**
 * The first three keys are the answers of connectMapbiomasAccount other than 'connected' and
 * 'canceled', so its answer can be used as the index. The last one belongs to disconnecting.
 */
const failures = {
  refused: 'O MapBiomas Alerta não aceitou este e-mail com esta senha. Confira os dois.',
  failed: 'O MapBiomas Alerta não respondeu, e a conta não foi conectada. Tente de novo com internet.',
  'not-kept':
    'Este aparelho não permite guardar o acesso com segurança. Saia da navegação anônima ou use o aplicativo instalado.',
  'not-removed': 'Este aparelho não apagou o acesso, e a conta continua conectada. Tente de novo.',
};

interface LoginState {
  /** Undefined until the device has said whether there is one. */
  account: MapbiomasAccount | null | undefined;
  /** Whether the user has asked for the form. */
  isOpen: boolean;
  /**
   * True from submitting until the sign-in has settled; meanwhile a second submit does nothing.
   */
  isBusy: boolean;
  /** What stands in the form. */
  typed: MapbiomasCredentials;
  /** Why the last try connected or disconnected nothing; empty without one. */
  failure: string;
}

export interface MapbiomasLogin extends LoginState {
  open: () => void;
  type: (changed: Partial<MapbiomasCredentials>) => void;
  connect: () => void;
  /** Ends a sign-in that is under way, and closes the form. */
  cancel: () => void;
  disconnect: () => void;
}

const untouched: LoginState = {
  account: undefined,
  isOpen: false,
  isBusy: false,
  typed: { email: '', senha: '' },
  failure: '',
};

/** The account, read anew after each check, and the form that connects one once the service takes it. */
export function useMapbiomasLogin(checkCount: number, onConnected?: () => void): MapbiomasLogin {
  const [state, setState] = useState(untouched);
  // Merges into the state as it is when the update runs, not as it was at rendering. After an
  // await the captured state may be old, and spreading that would undo what was typed meanwhile.
  const change = (changed: Partial<LoginState>) => setState((former) => ({ ...former, ...changed }));
  const type = (changed: Partial<MapbiomasCredentials>) =>
    setState((former) => ({ ...former, typed: { ...former.typed, ...changed } }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: a check may find that the login has ended
  useEffect(() => {
    void loadMapbiomasAccount().then((account) => setState((former) => withAccount(former, account)));
  }, [checkCount]);

  // Kept in a ref so that cancel, though created in a later render, reaches the controller of the
  // sign-in that is running.
  const signingIn = useRef<AbortController>(undefined);
  const connect = async () => {
    if (state.isBusy) return;
    change({ isBusy: true, failure: '' });
    // Each try needs a new controller, because an aborted one stays aborted and would end the next
    // sign-in at once.
    signingIn.current = new AbortController();
    const { email, senha } = state.typed;
    // Spaces around the e-mail are dropped, but the password goes out exactly as typed, since
    // spaces may belong to it.
    const answer = await connectMapbiomasAccount({ email: email.trim(), senha }, signingIn.current.signal);
    // Comes before the check for cancelling, so that a canceled try also leaves the form ready for
    // another.
    change({ isBusy: false });
    if (answer === 'canceled') return;
    // The password leaves the form once it is stored. The account is read back rather than put
    // together here, so the card shows what the store really holds, now without a refusal mark.
    if (answer === 'connected') {
      type({ senha: '' });
      change({ account: await loadMapbiomasAccount() });
      onConnected?.();
    } else {
      change({ failure: failures[answer] });
    }
    // Reached after success and failure alike; only a canceled try returns before it.
    recordToolUsage('home', 'mapbiomas_connect', 'save', { label: 'Conectar MapBiomas' });
  };
  // The abort makes the waiting connect return 'canceled', so it stores nothing. What was typed
  // stays for the next opening.
  const cancel = () => {
    signingIn.current?.abort();
    change({ isOpen: false, failure: '' });
  };
  const disconnect = async () => {
    // Must come before the removal: a sign-in still under way could otherwise store an account
    // right after it. It also resets isOpen, which stays true after connecting through the form,
    // so the card goes back to the invitation and not to the form.
    cancel();
    const isRemoved = await saveMapbiomasAccount(null);
    // When the removal fails the account stays in the state, and the card goes on showing it along
    // with the reason.
    change(isRemoved ? { account: null } : { failure: failures['not-removed'] });
  };
  return {
    ...state,
    open: () => change({ isOpen: true }),
    type,
    connect: () => void connect(),
    cancel,
    disconnect: () => void disconnect(),
  };
}

/** Of a login that has ended only the password has to be typed again. */
function withAccount(state: LoginState, account: MapbiomasAccount | null): LoginState {
  const { email, senha } = state.typed;
  const known = account?.isRefused ? account.email : '';
  return { ...state, account, typed: { email: email || known, senha } };
}
