/*
 * Asks for confirmation and reports the choice through `answer`: true for replacing, false for
 * closing the dialog in whatever way it calls `onClose`.
 */
import { ConfirmDialog } from '../../ui/ConfirmDialog';
import type { SheetProps } from '../groups';
import type { RoomQuestion } from './useDrawnArea';

/** Asks before something replaces a drawing that isn't a project yet. */
export function ReplaceAreaDialog({
  map: { area },
  subject: { reason, answer },
}: SheetProps<NonNullable<RoomQuestion['roomAsked']>>) {
  // Shown only if `reason` is null or undefined; `??` would keep an empty one.
  const loss = `A área desenhada, com ${area.vertices.length} vértices, ainda não virou projeto e será apagada.`;
  return (
    <ConfirmDialog
      title="Substituir o desenho do mapa?"
      verb="Substituir"
      wayBack="Manter o desenho"
      onClose={() => answer(false)}
      onConfirm={() => answer(true)}
    >
      <p>{reason ?? loss}</p>
    </ConfirmDialog>
  );
}
