/*
 * Shows one picture of the before and after pair and passes file choices and confirmed removals to
 * its parent. The picture and the busy flag come in as props; only the open or closed state of the
 * removal dialog is kept here.
 */
import { useState } from 'react';
import { ConfirmDialog } from '../../../ui/ConfirmDialog';
import { type EditedRole, sceneOfRole, type TemporalObservation } from '../record/surveyModel';
import { FilePick } from './FilePick';
import styles from './SceneEvidenceCard.module.css';

interface SceneEvidenceCardProps {
  role: EditedRole;
  observation: TemporalObservation;
  /**
   * Null makes the card draw the placeholder text instead of an image.
   */
  preview: string | null;
  isBusy: boolean;
  onAttach: (file: File) => void;
  onRemove: () => void;
}

/** One picture of the pair, with the buttons to attach, replace and remove it. */
export function SceneEvidenceCard({
  role,
  observation,
  preview,
  isBusy,
  onAttach,
  onRemove,
}: SceneEvidenceCardProps) {
  // Set by the remove button and cleared on either way out of the dialog.
  const [isAsking, setAsking] = useState(false);
  const title = `Cena ${role}`;
  // Either sign is enough: a preview, or an attachmentId in the scene's record. This keeps a
  // picture removable even while it has no preview to show.
  const isAttached = preview !== null || sceneOfRole(observation, role)?.attachmentId !== undefined;
  return (
    <figure className={styles.scene}>
      <div className={styles.picture}>
        {preview ? (
          <img src={preview} alt={`${title} da observação de ${observation.year}`} />
        ) : (
          <span>Nenhuma imagem histórica anexada</span>
        )}
        <figcaption>{title}</figcaption>
        {isBusy && <p>Carregando evidência…</p>}
      </div>
      <FilePick
        accept="image/jpeg,image/png"
        inputName={`Selecionar imagem histórica ${role}`}
        disabled={isBusy}
        onPick={onAttach}
      >
        {preview ? 'Substituir imagem' : 'Anexar imagem'}
      </FilePick>
      {isAttached && (
        <button
          type="button"
          aria-label={`Remover ${title.toLowerCase()}`}
          disabled={isBusy}
          onClick={() => setAsking(true)}
        >
          Remover
        </button>
      )}
      {isAsking && (
        <ConfirmDialog
          title={`Remover a cena ${role} de ${observation.year}?`}
          verb="Remover imagem"
          onClose={() => setAsking(false)}
          onConfirm={() => {
            // Cleared by hand, since removing the picture doesn't unmount the card.
            setAsking(false);
            onRemove();
          }}
        >
          <p>Ela é apagada deste aparelho. Se for a única cópia, não há como recuperá-la.</p>
        </ConfirmDialog>
      )}
    </figure>
  );
}
