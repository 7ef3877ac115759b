/*
 * Asks before a farm is taken off the watchlist and says how many alerts go with it. The removal
 * answers whether it worked: if so the caller is told, if not the dialog stays with a message and
 * the same button tries again.
 */
import { useState } from 'react';
import { ConfirmDialog } from '../../ui/ConfirmDialog';
import { loadFarmAlerts, unwatchFarm } from '../watchlist';

interface StopWatchingDialogProps {
  farm: { id: string; name: string };
  onClose: () => void;
  onStopped: () => void;
}

/** The way back to a farm leads over the map, and its alerts are gone for good. */
export function StopWatchingDialog({ farm: { id, name }, onClose, onStopped }: StopWatchingDialogProps) {
  const alertCount = loadFarmAlerts().filter(({ farmId }) => farmId === id).length;
  // Never set back, so the message stays through further refusals until the caller takes the
  // dialog away.
  const [isRefused, setIsRefused] = useState(false);
  return (
    <ConfirmDialog
      title={`Parar de monitorar ${name}?`}
      verb="Parar"
      wayBack="Continuar monitorando"
      onClose={onClose}
      onConfirm={() => {
        if (unwatchFarm(id)) onStopped();
        else setIsRefused(true);
      }}
    >
      <p>
        Esta fazenda deixa de ser verificada.
        {alertCount === 1 && ' O alerta dela é apagado.'}
        {alertCount > 1 && ` Os ${alertCount} alertas dela são apagados.`}
      </p>
      {isRefused && (
        <p role="alert">
          O aparelho não gravou a mudança: a fazenda continua sendo monitorada. Tente de novo.
        </p>
      )}
    </ConfirmDialog>
  );
}
