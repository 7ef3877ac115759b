/*
 * Asks before a farm leaves the watchlist and says how many stored alerts go with it. On
 * confirmation the farm is removed first and the caller told afterwards, so that a caller who
 * rereads the stores then finds them changed.
 */
import { ConfirmDialog } from '../ui/ConfirmDialog';
import { loadFarmAlerts, unwatchFarm } from './watchlist';

interface StopWatchingDialogProps {
  farm: { id: string; name: string };
  onClose: () => void;
  onStopped: () => void;
}

/** The way back to a farm leads over the map, and its alerts are gone for good. */
export function StopWatchingDialog({ farm: { id, name }, onClose, onStopped }: StopWatchingDialogProps) {
  // Read from the store at each render; at zero neither sentence about alerts appears.
  const alertCount = loadFarmAlerts().filter(({ farmId }) => farmId === id).length;
  return (
    <ConfirmDialog
      title={`Parar de monitorar ${name}?`}
      verb="Parar"
      wayBack="Continuar monitorando"
      onClose={onClose}
      onConfirm={() => {
        unwatchFarm(id);
        onStopped();
      }}
    >
      <p>
        Esta fazenda deixa de ser verificada.
        {alertCount === 1 && ' O alerta dela é apagado.'}
        {alertCount > 1 && ` Os ${alertCount} alertas dela são apagados.`}
      </p>
    </ConfirmDialog>
  );
}
