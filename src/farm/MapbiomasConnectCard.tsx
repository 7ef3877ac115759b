/*
 * Lets the user connect, renew or drop an account at the deforestation-alert service. A hook holds
 * the stored account, the form's fields and the running sign-in, and the card picks its view from
 * them: nothing, a connected line, an invitation or the form. After a successful sign-in the
 * account is read back from the device, and that reading is what switches the view.
 */
import { useEffect, useRef, useState } from 'react';
import { recordToolUsage } from '../platform/usageLog';
import { Button } from '../ui/Button';
import { Card } from '../ui/Card';
import { TextField } from '../ui/Field';
import { Notice } from '../ui/Notice';
import styles from './FarmAlertsCenter.module.css';
import {
  connectMapbiomasAccount,
  loadMapbiomasAccount,
  type MapbiomasAccount,
  saveMapbiomasAccount,
} from './mapbiomas';

const signUpAddress = 'https://plataforma.alerta.mapbiomas.org/sign-up';

/**
 * `connect` looks its answer up here once 'connected' and 'canceled' are dealt with, so each other
 * answer needs a text under its own key.
 */
const failures = {
  refused: 'O MapBiomas Alerta não aceitou este e-mail com esta senha. Confira os dois.',
  failed: 'O MapBiomas Alerta não respondeu, e a conta não foi conectada. Tente de novo com internet.',
  'not-kept':
    'Este aparelho não permite guardar o acesso com segurança. Saia da navegação anônima ou use o aplicativo instalado.',
};

/** The account, and the form that connects one once the service takes it. */
function useMapbiomasLogin(checkCount: number) {
  /** None until the device has said. */
  const [account, setAccount] = useState<MapbiomasAccount | null>();
  const [isOpen, setIsOpen] = useState(false);
  const [isBusy, setIsBusy] = useState(false);
  const [email, setEmail] = useState('');
  const [senha, setSenha] = useState('');
  const [error, setError] = useState('');
  // biome-ignore lint/correctness/useExhaustiveDependencies: read anew after each check
  useEffect(() => {
    // The refused account's address fills the field only while it is empty. The updater sees the
    // current value, so an address typed while the device was being read is not overwritten.
    void loadMapbiomasAccount().then((stored) => {
      setAccount(stored);
      if (stored?.isRefused) setEmail((typed) => typed || stored.email);
    });
  }, [checkCount]);

  // A ref, so that `cancel` reaches the controller of the running sign-in whichever render it was
  // created in.
  const signingIn = useRef<AbortController>(undefined);
  const connect = async () => {
    // One sign-in at a time: the ref holds a single controller, and a second run would put the
    // first out of reach of `cancel`.
    if (isBusy) return;
    setIsBusy(true);
    setError('');
    signingIn.current = new AbortController();
    // Spaces around the address are dropped, but the password goes out exactly as typed, since a
    // space may belong to it.
    const answer = await connectMapbiomasAccount({ email: email.trim(), senha }, signingIn.current.signal);
    setIsBusy(false);
    // A canceled sign-in shows no error, keeps what was typed and is not recorded as usage.
    if (answer === 'canceled') return;
    if (answer === 'connected') {
      // The password leaves the state once it has served; after a failure it stays, so the user
      // can correct it.
      setSenha('');
      setAccount(await loadMapbiomasAccount());
    } else {
      setError(failures[answer]);
    }
    recordToolUsage('home', 'mapbiomas_connect', 'save', { label: 'Conectar MapBiomas' });
  };
  const cancel = () => {
    // Does nothing when no sign-in was ever started or the last one has already ended.
    signingIn.current?.abort();
    setIsOpen(false);
  };
  const disconnect = async () => {
    // Aborting comes first, so that a sign-in still under way is told to stop before the stored
    // account is erased. It also closes the form, and the card then falls back to the invitation.
    cancel();
    await saveMapbiomasAccount(null);
    setAccount(null);
  };
  const form = { email, setEmail, senha, setSenha, error };
  return { account, isOpen, setIsOpen, isBusy, ...form, connect, cancel, disconnect };
}

/** Connects the user's own account at the deforestation-alerts service. A check may find that its login has ended. */
export function MapbiomasConnectCard({ checkCount = 0 }: { checkCount?: number }) {
  const login = useMapbiomasLogin(checkCount);
  const { account, isOpen, setIsOpen, disconnect } = login;
  // Undefined means the device has not answered yet, null that it holds no account. Showing
  // nothing until then keeps the invitation from flashing up for a user who is already connected.
  if (account === undefined) return null;
  if (account && !account.isRefused) {
    return (
      <div className={styles.connected}>
        <span>🌳 MapBiomas Alerta conectado — desmatamento com foto antes/depois ativo</span>
        <Button variant="quiet" onClick={() => void disconnect()}>
          desconectar
        </Button>
      </div>
    );
  }
  // A refused account skips this branch and gets the form even when `isOpen` is false, so only a
  // user without an account sees the invitation.
  if (!account && !isOpen) {
    return (
      <button type="button" className={styles.connect} onClick={() => setIsOpen(true)}>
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
 * Any account that gets here has been refused. It decides the title, the warning and whether the
 * left button erases the account or merely closes the form.
 */
function LoginForm(login: ReturnType<typeof useMapbiomasLogin>) {
  const { account, isBusy, email, setEmail, senha, setSenha, error, connect, cancel, disconnect } = login;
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
          // Without this the browser would submit the form itself and reload the page, ending the
          // sign-in.
          event.preventDefault();
          void connect();
        }}
      >
        <TextField
          label="E-mail"
          type="email"
          placeholder="E-mail"
          autoComplete="off"
          value={email}
          onChange={setEmail}
        />
        <TextField
          label="Senha"
          type="password"
          placeholder="Senha"
          autoComplete="off"
          value={senha}
          onChange={setSenha}
          error={error}
        />
        <div className={styles.buttons}>
          <Button onClick={() => (account ? void disconnect() : cancel())}>
            {account ? 'Desconectar' : 'Cancelar'}
          </Button>
          <Button variant="primary" type="submit" disabled={isBusy || !email.trim() || !senha}>
            {isBusy ? 'Conferindo…' : 'Conectar'}
          </Button>
        </div>
      </form>
    </Card>
  );
}
