import { Component, type ErrorInfo, type ReactNode } from 'react';
import { logClientError } from '../../platform/logs/errorLog';
import { appVersion } from '../../platform/settings';
import { notePlace } from '../../platform/store/lastPlace';
import { Button } from '../../ui/Button';
import styles from './RecoveryScreen.module.css';

/** So much of the error is shown, for a photo sent to the support. */
const longestMessage = 120;

interface State {
  error: Error | null;
}

const toError = (thrown: unknown) => (thrown instanceof Error ? thrown : new Error(String(thrown)));

/** A fault while drawing ends in a screen with a way back, never in a blank page. */
export class ErrorBoundary extends Component<{ children: ReactNode }, State> {
  state: State = { error: null };

  static getDerivedStateFromError(thrown: unknown): State {
    return { error: toError(thrown) };
  }

  componentDidCatch(thrown: unknown, info: ErrorInfo) {
    const error = toError(thrown);
    const stack = `${error.stack ?? ''}\n--componentStack--${info.componentStack ?? ''}`;
    logClientError(`render: ${error.message}`, stack);
    // The reload leads home, not to the screen that failed.
    notePlace(null);
  }

  render() {
    const { error } = this.state;
    if (!error) return this.props.children;
    return (
      <main className={styles.screen}>
        <span className={styles.sign} aria-hidden="true">
          😕
        </span>
        <h1>Algo deu errado nesta tela</h1>
        <p>
          O problema foi registrado automaticamente para a equipe corrigir. Seus projetos salvos estão seguros
          — toque abaixo para voltar.
        </p>
        <Button variant="primary" block onClick={() => location.reload()}>
          Recarregar o aplicativo
        </Button>
        <footer className={styles.footer}>
          v{appVersion} · {error.message.slice(0, longestMessage)}
        </footer>
      </main>
    );
  }
}
