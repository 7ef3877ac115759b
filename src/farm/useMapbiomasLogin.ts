import { useEffect, useRef, useState } from 'react';
import { recordToolUsage } from '../platform/usageLog';
import {
  connectMapbiomasAccount,
  loadMapbiomasAccount,
  type MapbiomasAccount,
  saveMapbiomasAccount,
} from './mapbiomasAccount';
import type { MapbiomasCredentials } from './mapbiomasService';

const failures = {
  refused: 'O MapBiomas Alerta não aceitou este e-mail com esta senha. Confira os dois.',
  failed: 'O MapBiomas Alerta não respondeu, e a conta não foi conectada. Tente de novo com internet.',
  'not-kept':
    'Este aparelho não permite guardar o acesso com segurança. Saia da navegação anônima ou use o aplicativo instalado.',
  'not-removed': 'Este aparelho não apagou o acesso, e a conta continua conectada. Tente de novo.',
};

export interface MapbiomasLogin {
  /** Undefined until the device has said whether there is one. */
  account: MapbiomasAccount | null | undefined;
  /** Whether the user has asked for the form. */
  isOpen: boolean;
  open: () => void;
  isBusy: boolean;
  /** What stands in the form. */
  typed: MapbiomasCredentials;
  type: (changed: Partial<MapbiomasCredentials>) => void;
  /** Why the last try connected or disconnected nothing; empty without one. */
  failure: string;
  connect: () => void;
  /** Ends a sign-in that is under way, and closes the form. */
  cancel: () => void;
  disconnect: () => void;
}

/** The account, read anew after each check, and the form that connects one once the service takes it. */
export function useMapbiomasLogin(checkCount: number): MapbiomasLogin {
  const [account, setAccount] = useState<MapbiomasAccount | null>();
  const [isOpen, setIsOpen] = useState(false);
  const [isBusy, setIsBusy] = useState(false);
  const [typed, setTyped] = useState<MapbiomasCredentials>({ email: '', senha: '' });
  const [failure, setFailure] = useState('');
  const type = (changed: Partial<MapbiomasCredentials>) => setTyped((former) => ({ ...former, ...changed }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: a check may find that the login has ended
  useEffect(() => {
    void loadMapbiomasAccount().then((stored) => {
      setAccount(stored);
      if (stored?.isRefused) setTyped(({ email, senha }) => ({ email: email || stored.email, senha }));
    });
  }, [checkCount]);

  const signingIn = useRef<AbortController>(undefined);
  const connect = async () => {
    if (isBusy) return;
    setIsBusy(true);
    setFailure('');
    signingIn.current = new AbortController();
    const credentials = { email: typed.email.trim(), senha: typed.senha };
    const answer = await connectMapbiomasAccount(credentials, signingIn.current.signal);
    setIsBusy(false);
    if (answer === 'canceled') return;
    if (answer === 'connected') {
      type({ senha: '' });
      setAccount(await loadMapbiomasAccount());
    } else {
      setFailure(failures[answer]);
    }
    recordToolUsage('home', 'mapbiomas_connect', 'save', { label: 'Conectar MapBiomas' });
  };
  const cancel = () => {
    signingIn.current?.abort();
    setIsOpen(false);
    setFailure('');
  };
  const disconnect = async () => {
    cancel();
    if (await saveMapbiomasAccount(null)) setAccount(null);
    else setFailure(failures['not-removed']);
  };
  return {
    account,
    isOpen,
    open: () => setIsOpen(true),
    isBusy,
    typed,
    type,
    failure,
    connect: () => void connect(),
    cancel,
    disconnect: () => void disconnect(),
  };
}
