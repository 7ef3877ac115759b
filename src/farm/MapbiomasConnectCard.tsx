import { useEffect, useState } from 'react';
import { recordToolUsage } from '../platform/usageLog';
import { Button } from '../ui/Button';
import { Card } from '../ui/Card';
import { TextField } from '../ui/Field';
import styles from './FarmAlertsCenter.module.css';
import { loadMapbiomasAccount, type MapbiomasAccount, saveMapbiomasAccount } from './mapbiomas';

const signUpAddress = 'https://plataforma.alerta.mapbiomas.org/sign-up';

/** Connects the user's own account at the deforestation-alerts service. */
export function MapbiomasConnectCard() {
  /** None until the device has said. */
  const [account, setAccount] = useState<MapbiomasAccount | null>();
  const [isOpen, setIsOpen] = useState(false);
  const [email, setEmail] = useState('');
  const [senha, setSenha] = useState('');
  const [error, setError] = useState('');
  useEffect(() => {
    void loadMapbiomasAccount().then(setAccount);
  }, []);

  const connect = async () => {
    const isKept = await saveMapbiomasAccount({ email: email.trim(), senha });
    setError(isKept ? '' : 'Este aparelho não permite guardar o acesso com segurança.');
    setAccount(await loadMapbiomasAccount());
    if (isKept) setSenha('');
    recordToolUsage('home', 'mapbiomas_connect', 'save', { label: 'Conectar MapBiomas' });
  };
  const disconnect = async () => {
    await saveMapbiomasAccount(null);
    setAccount(null);
    setIsOpen(false);
  };

  if (account === undefined) return null;
  if (account) {
    return (
      <div className={styles.connected}>
        <span>🌳 MapBiomas Alerta conectado — desmatamento com foto antes/depois ativo</span>
        <Button variant="quiet" onClick={() => void disconnect()}>
          desconectar
        </Button>
      </div>
    );
  }
  if (!isOpen) {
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
  return (
    <Card title="Conectar MapBiomas Alerta">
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
          <Button onClick={() => setIsOpen(false)}>Cancelar</Button>
          <Button variant="primary" type="submit" disabled={!email.trim() || !senha}>
            Conectar
          </Button>
        </div>
      </form>
    </Card>
  );
}
