import { Button } from '../ui/Button';
import { Dialog } from '../ui/Dialog';
import { loadFarmAlerts, unwatchFarm } from './watchlist';

interface StopWatchingDialogProps {
  farm: { id: string; name: string };
  onClose: () => void;
  onStopped: () => void;
}

/** The way back to a farm leads over the map, and its alerts are gone for good. */
export function StopWatchingDialog({ farm: { id, name }, onClose, onStopped }: StopWatchingDialogProps) {
  const alertCount = loadFarmAlerts().filter(({ farmId }) => farmId === id).length;
  return (
    <Dialog
      title={`Parar de monitorar ${name}?`}
      onClose={onClose}
      actions={
        <>
          <Button onClick={onClose}>Continuar monitorando</Button>
          <Button
            variant="danger"
            onClick={({ detail }) => {
              // A double tap asks, and doesn't answer itself.
              if (detail > 1) return;
              unwatchFarm(id);
              onStopped();
            }}
          >
            Parar
          </Button>
        </>
      }
    >
      <p>
        Esta fazenda deixa de ser verificada.
        {alertCount === 1 && ' O alerta dela é apagado.'}
        {alertCount > 1 && ` Os ${alertCount} alertas dela são apagados.`}
      </p>
    </Dialog>
  );
}
