import { useState } from 'react';
import { joinWords } from '../../core/texts';
import { useRefusedWrites } from '../../platform/store/refusedWrites';
import { ShellNotice } from './ShellNotice';

/** Tells on every screen what the device had no room to store. Once closed, it returns with the next refused write. */
export function RefusedWritesNotice() {
  const refused = useRefusedWrites();
  const [lastRead, setLastRead] = useState(refused);
  if (refused.length === 0 || refused === lastRead) return null;
  return (
    <ShellNotice isLasting onClose={() => setLastRead(refused)}>
      {`O aparelho está sem espaço para guardar ${joinWords(refused)}. Exporte o que é novo antes de sair e depois exclua projetos antigos.`}
    </ShellNotice>
  );
}
