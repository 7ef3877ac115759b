import { ConfirmDialog } from '../../ui/ConfirmDialog';
import type { SheetProps } from '../sheets';

/** Asks before something replaces a drawing that isn't a project yet. */
export function ReplaceAreaDialog({
  map: { area },
  subject: answer,
}: SheetProps<(isAgreed: boolean) => void>) {
  return (
    <ConfirmDialog
      title="Substituir o desenho do mapa?"
      verb="Substituir"
      wayBack="Manter o desenho"
      onClose={() => answer(false)}
      onConfirm={() => answer(true)}
    >
      <p>A área desenhada, com {area.vertices.length} vértices, ainda não virou projeto e será apagada.</p>
    </ConfirmDialog>
  );
}
