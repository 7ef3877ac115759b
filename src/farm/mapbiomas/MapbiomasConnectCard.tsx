import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import { TextField } from '../../ui/Field';
import { Notice } from '../../ui/Notice';
import styles from './MapbiomasConnectCard.module.css';
import { type MapbiomasLogin, useMapbiomasLogin } from './useMapbiomasLogin';

const signUpAddress = 'https://plataforma.alerta.mapbiomas.org/sign-up';

/** Connects the user's own account at the deforestation-alerts service. A check may find that its login has ended. */
export function MapbiomasConnectCard({
  checkCount = 0,
  onConnected,
}: {
  checkCount?: number;
  onConnected?: () => void;
}) {
  const login = useMapbiomasLogin(checkCount, onConnected);
  const { account, isOpen, open, disconnect, failure } = login;
  if (account === undefined) return null;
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
