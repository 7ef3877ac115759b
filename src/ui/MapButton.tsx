import { Button } from './Button';
import { Icon } from './drawing/icons';

/** Shows the open project where it lies: its corners are staked out there. */
export function MapButton({ onClick }: { onClick: () => void }) {
  return (
    <Button variant="quiet" icon={<Icon name="satellite" size={18} />} onClick={onClick}>
      Ver no satélite
    </Button>
  );
}
