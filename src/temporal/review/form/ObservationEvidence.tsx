import { History } from 'lucide-react';
import { Button } from '../../../ui/Button';
import { describeUnseen, isSeenInPart } from '../../imagery/releases/shownYear';
import { editedRoles, sceneOfRole, type TemporalObservation } from '../record/surveyModel';
import type { OpenTemporalSurvey } from '../surveySession';
import styles from './ObservationEvidence.module.css';
import { SceneEvidenceCard } from './SceneEvidenceCard';
import { SceneMetadataForm } from './SceneMetadataForm';
import formStyles from './surveyForm.module.css';

interface ObservationEvidenceProps {
  review: OpenTemporalSurvey;
  observation: TemporalObservation;
  /** Opens the timeline of old pictures, to choose the pair there. */
  onChoosePictures: () => void;
}

/** The two pictures that prove a change, or that there was none. */
export function ObservationEvidence({ review, observation, onChoosePictures }: ObservationEvidenceProps) {
  const { previews, busyRoles, evidenceError } = review;
  const { id, year } = observation;
  const from = sceneOfRole(observation, 'anterior')?.acquisitionDate;
  const to = sceneOfRole(observation, 'posterior')?.acquisitionDate;
  const unseen = describeUnseen(year, from, to);
  const isWarning = from !== undefined && to !== undefined && isSeenInPart(year, [from, to]);
  return (
    <section className={formStyles.section}>
      <h3>Evidências históricas anterior e posterior</h3>
      <p className={formStyles.hint}>
        Uma imagem de antes e outra de depois mostram a mudança. O mapa de fundo é atual e não serve de prova.
      </p>
      <Button icon={<History size={20} aria-hidden="true" />} onClick={onChoosePictures}>
        Escolher nas imagens históricas
      </Button>
      <div className={styles.scenes}>
        {editedRoles.map((role) => (
          <SceneEvidenceCard
            key={role}
            role={role}
            observation={observation}
            preview={previews[role]}
            isBusy={busyRoles[role] ?? false}
            onAttach={(file) => review.attachEvidence(role, file)}
            onRemove={() => review.removeEvidence(role)}
          />
        ))}
      </div>
      {previews.anterior && previews.posterior && (
        <p className={formStyles.done}>
          Comparação antes/depois pronta: as duas evidências serão apresentadas lado a lado.
        </p>
      )}
      {unseen && <p className={isWarning ? formStyles.caution : formStyles.hint}>{unseen}</p>}
      {evidenceError && (
        <p className={formStyles.error} role="alert">
          {evidenceError}
        </p>
      )}
      {editedRoles.map((role) => (
        <SceneMetadataForm
          key={`${id} ${role}`}
          role={role}
          observation={observation}
          onChange={(fields) => review.updateScene(id, role, fields)}
        />
      ))}
    </section>
  );
}
