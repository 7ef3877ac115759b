import { useState } from 'react';
import { joinWords } from '../core/format';
import { useRefusedWrites } from '../platform/refusedWrites';
import { ShellNotice } from './ShellNotice';

/** What the device has no room for, on whatever screen the user is; read once, it comes again with the next. */
export function RefusedWritesNotice() {
  const refused = useRefusedWrites();
  const [read, setRead] = useState(refused);
  if (refused.length === 0 || refused === read) return null;
  return (
    <ShellNotice isLasting onClose={() => setRead(refused)}>
      {`O aparelho está sem espaço para guardar ${joinWords(refused)}. Exporte o que é novo antes de sair e depois exclua projetos antigos.`}
    </ShellNotice>
  );
}
