/*
 * Lists the survey points as cards and lets the user add, replace, annotate and remove a photo for
 * each. The parent owns the map of photos; the screen hands it a changed copy. Adding takes two
 * steps: a card sets the point, then the dialog picks the source and useAddPhoto does the rest.
 * While that hook is working, finishing is disabled and going back is put off until the photo is
 * there.
 */
import { useEffect, useState } from 'react';
import { countOf } from '../core/format/format';
import type { PhotoEntry, PhotoMap, SurveyPoint } from '../core/records';
import { recordToolUsage } from '../platform/logs/usageLog';
import type { PhotoSource } from '../platform/pictures/photos';
import { ActionNotice } from '../ui/ActionNotice';
import { Button } from '../ui/Button';
import { Dialog } from '../ui/Dialog';
import { Progress } from '../ui/Notice';
import { WindowedList } from '../ui/WindowedList';
import { WizardScreen } from '../ui/WizardScreen';
import { PhotoCard } from './PhotoCard';
import styles from './PhotoReportScreen.module.css';
import { useAddPhoto } from './useAddPhoto';

interface PhotoReportScreenProps {
  /** All points of the survey, not only the perimeter. */
  points: SurveyPoint[];
  /**
   * Keyed by point id. Not changed in place: a new Map goes to onPhotosChange, so that React sees
   * a different value.
   */
  photos: PhotoMap;
  onPhotosChange: (photos: PhotoMap) => void;
  onDone: () => void;
  onBack: () => void;
}

/** In pixels, until a card has been on the screen. */
const cardHeights = { withPhoto: 480, empty: 230 };

/** A photo and a note for each point that the report shall show. */
export function PhotoReportScreen({
  points,
  photos,
  onPhotosChange,
  onDone,
  onBack,
}: PhotoReportScreenProps) {
  // The point whose source is being chosen. The dialog is open exactly while this is set.
  const [pointToAdd, setPointToAdd] = useState<string>();
  const { addPhoto, isWorking, hasFailed, clearFailure } = useAddPhoto(photos, onPhotosChange);
  // biome-ignore lint/correctness/useExhaustiveDependencies: counted once, when the screen opens
  useEffect(() => {
    recordToolUsage('export', 'photo_report_page', 'open', {
      label: 'Relatorio fotografico',
      metadata: { points: points.length, photos: photos.size },
    });
  }, []);

  const startAdding = (pointId: string) => {
    recordToolUsage('export', 'photo_report_add_photo', 'open', { label: 'Adicionar foto ao ponto' });
    // An old error must not stand beside a new attempt.
    clearFailure();
    setPointToAdd(pointId);
  };
  const chooseSource = (source: PhotoSource) => {
    recordToolUsage('export', `photo_report_source_${source}`, 'select', {
      label: source === 'camera' ? 'Camera' : 'Galeria',
    });
    setPointToAdd(undefined);
    // Still the point of this render, since the setter above takes effect only in the next one. It
    // is defined because the dialog that calls this is shown only for a point.
    void addPhoto(pointToAdd!, source);
  };
  const removePhoto = (pointId: string) => {
    recordToolUsage('export', 'photo_report_remove_photo', 'delete', { label: 'Remover foto do relatorio' });
    // The note is part of the entry, so it goes with the photo.
    const rest = new Map(photos);
    rest.delete(pointId);
    onPhotosChange(rest);
  };
  // Setting an existing key keeps its position in the map; only the note of this entry changes.
  const changeNote = (photo: PhotoEntry, note: string) =>
    onPhotosChange(new Map(photos).set(photo.pointId, { ...photo, note }));

  const leave = useLeaveWithPhoto(isWorking, hasFailed, onBack);
  const goBack = () => {
    // Counts each tap, also one that only begins the wait and the second one that ends it.
    recordToolUsage('export', 'photo_report_back', 'navigate', { label: 'Voltar do relatorio fotografico' });
    leave();
  };
  const finish = () => {
    recordToolUsage('export', 'photo_report_done', 'complete', {
      label: 'Concluir relatorio fotografico',
      metadata: { photos: photos.size },
    });
    onDone();
  };

  return (
    <WizardScreen
      title="Relatório Fotográfico"
      subtitle="Associe fotos aos vértices do levantamento"
      onBack={goBack}
      footer={
        <Button variant="primary" block disabled={isWorking} onClick={finish}>
          {describeDone(photos.size)}
        </Button>
      }
    >
      <PhotoCount photoCount={photos.size} pointCount={points.length} />
      <p className={styles.kept}>As fotos ficam só neste aparelho.</p>
      {(isWorking || hasFailed) && <PhotoNews isWorking={isWorking} onClose={clearFailure} />}
      <WindowedList
        items={points}
        idOf={({ id }) => id}
        estimateHeight={({ id }) => (photos.has(id) ? cardHeights.withPhoto : cardHeights.empty)}
        renderItem={(point) => (
          <PhotoCard
            point={point}
            photo={photos.get(point.id)}
            onAdd={startAdding}
            onRemove={removePhoto}
            onNoteChange={changeNote}
          />
        )}
      />
      {pointToAdd !== undefined && (
        <SourceDialog onChoose={chooseSource} onCancel={() => setPointToAdd(undefined)} />
      )}
    </WizardScreen>
  );
}

function describeDone(photoCount: number): string {
  // No photo is needed to finish. One photo gives "Concluir com 1 foto →", two give "Concluir com
  // 2 fotos →".
  if (photoCount === 0) return 'Concluir →';
  return `Concluir com ${countOf(photoCount, 'foto')} →`;
}

function PhotoCount({ photoCount, pointCount }: { photoCount: number; pointCount: number }) {
  return (
    <div className={styles.summary}>
      <p>
        <strong>{photoCount}</strong> de {pointCount} pontos com foto
      </p>
      <p>
        {photoCount > 0
          ? 'Incluídas automaticamente no ZIP'
          : 'Sem fotos — relatório fotográfico não será gerado'}
      </p>
    </div>
  );
}

/** How it goes with the photo that was just chosen. */
function PhotoNews({ isWorking, onClose }: { isWorking: boolean; onClose: () => void }) {
  // Progress goes before the error: if one photo has failed while another is being processed, the
  // message appears when the work is over. The caller renders this only if one of the two holds,
  // so not working means failed.
  return (
    <div className={styles.news}>
      {isWorking ? (
        <Progress label="Processando imagem…" />
      ) : (
        <ActionNotice tone="error" action="Fechar" onAction={onClose}>
          Não foi possível processar a imagem. Tente novamente.
        </ActionNotice>
      )}
    </div>
  );
}

interface SourceDialogProps {
  onChoose: (source: PhotoSource) => void;
  onCancel: () => void;
}

function SourceDialog({ onChoose, onCancel }: SourceDialogProps) {
  return (
    <Dialog place="sheet" title="Adicionar foto" onClose={onCancel}>
      <Button block onClick={() => onChoose('camera')}>
        Tirar foto com a câmera
      </Button>
      <Button block onClick={() => onChoose('gallery')}>
        Escolher do álbum/galeria
      </Button>
      <Button variant="quiet" block onClick={onCancel}>
        Cancelar
      </Button>
    </Dialog>
  );
}

/**
 * Going back waits for a photo that is still being processed, which would be lost. If that photo can't be read the
 * screen stays, so that the user sees it. A second tap leaves at once.
 */
export function useLeaveWithPhoto(isWorking: boolean, hasFailed: boolean, onBack: () => void): () => void {
  // True from a tap on back during processing until that processing ends.
  const [isLeaving, setLeaving] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: decided once, when the photo is there
  useEffect(() => {
    // Runs on mount and when the wait begins as well, and does nothing then. It goes on only once
    // a wait was asked for and the work has ended.
    if (!isLeaving || isWorking) return;
    // Reset even when the screen stays, or the next tap during another photo would leave at once
    // instead of waiting.
    setLeaving(false);
    // Reads hasFailed from the render in which isWorking turned false, so the failure must be set
    // by then. Set a render later, it would be missed and the screen left.
    if (!hasFailed) onBack();
  }, [isLeaving, isWorking]);
  // With nothing in progress this leaves directly. During processing the first tap starts the
  // wait, and the second calls onBack without the photo.
  return () => (isWorking && !isLeaving ? setLeaving(true) : onBack());
}
