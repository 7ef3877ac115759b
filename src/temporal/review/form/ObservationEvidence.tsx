/*
 * Shows the before and after pictures of one observation and lets the user attach, replace, remove
 * and describe them. The scenes' data come from the observation, while previews, busy flags and
 * the error text come from the review session. ObservationEvidence draws a SceneEvidenceCard and a
 * SceneMetadataForm for each role in editedRoles and binds the role into their callbacks. Edits go
 * up to the session and return as new props, so the only state here is whether a card is asking to
 * confirm a removal.
 */
import { History } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../../../ui/Button';
import { ConfirmDialog } from '../../../ui/ConfirmDialog';
import { TextAreaField, TextField } from '../../../ui/fields/Field';
import { describeUnseen, isSeenInPart } from '../../imagery/releases/shownYear';
import { isInFuture } from '../record/surveyIssues';
import {
  type EditedRole,
  editedRoles,
  sceneOfRole,
  type TemporalObservation,
  type TemporalScene,
} from '../record/surveyModel';
import type { OpenTemporalSurvey } from '../surveySession';
import styles from './ObservationEvidence.module.css';
import { FilePick, NumberDraftField } from './surveyFields';
import formStyles from './surveyForm.module.css';

interface ObservationEvidenceProps {
  /**
   * Files go to attachEvidence and removeEvidence by role alone, while updateScene is also given
   * the observation's id.
   */
  review: OpenTemporalSurvey;
  observation: TemporalObservation;
  /** Opens the timeline of old pictures, to choose the pair there. */
  onChoosePictures: () => void;
}

/** The two pictures that prove a change, or that there was none. */
export function ObservationEvidence({ review, observation, onChoosePictures }: ObservationEvidenceProps) {
  // A role without an entry in busyRoles counts as not busy.
  const { previews, busyRoles, evidenceError } = review;
  // The id is also part of each metadata form's key. Switching to another observation therefore
  // remounts the forms, and a refused number still held as a draft in NumberDraftField can't turn
  // up under the other year.
  const { id, year } = observation;
  // Both dates are undefined when the scene is missing or has no acquisition date yet.
  const from = sceneOfRole(observation, 'anterior')?.acquisitionDate;
  const to = sceneOfRole(observation, 'posterior')?.acquisitionDate;
  // The text is shown only when there is one; an incomplete pair of dates is passed on as it is.
  const unseen = describeUnseen(year, from, to);
  // Only a pair with both dates known can raise the caution style. With just one date, a text from
  // describeUnseen is shown as a plain hint.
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

interface SceneEvidenceCardProps {
  role: EditedRole;
  observation: TemporalObservation;
  /**
   * Null while there is no picture to show, which is not the same as none being attached: see
   * isAttached.
   */
  preview: string | null;
  /**
   * Blocks both the file button and the remove button, so that a second change to this role can't
   * be started from the card meanwhile.
   */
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
  // The remove button only sets this; onRemove runs after the dialog is confirmed.
  const [isAsking, setAsking] = useState(false);
  // Used as the caption and in the image's alternative text, and in lower case in the remove
  // button's name: "Cena anterior" becomes "Remover cena anterior".
  const title = `Cena ${role}`;
  // The record counts as well as the preview. With an attachmentId but a null preview, the card
  // shows the placeholder and "Anexar imagem", yet still offers "Remover".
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
            // The card stays on screen after its picture is gone, so its state isn't reset by
            // unmounting; clearing the flag is what takes the dialog away.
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

interface SceneMetadataFormProps {
  role: EditedRole;
  observation: TemporalObservation;
  /**
   * Each call carries just the one field that changed, not the whole scene.
   */
  onChange: (fields: Partial<TemporalScene>) => void;
}

/**
 * Each entry is a label, a scene field and a placeholder. The const assertion keeps the field
 * names as literal types, so that indexing the scene with them type-checks.
 */
const textFields = [
  ['Fonte/provedor', 'provider', 'Ex.: USGS EarthExplorer'],
  ['Satélite/sensor', 'sensor', 'Ex.: Landsat 8 / OLI'],
  ['Produto', 'product', 'Ex.: Collection 2 L2'],
] as const;

/** The fields that identify a scene, so that another expert can find the same picture. */
export function SceneMetadataForm({ role, observation, onChange }: SceneMetadataFormProps) {
  // May be undefined when the observation has no scene for this role; the inputs then fall back to
  // empty values.
  const scene = sceneOfRole(observation, role);
  // Only the attachment and the date decide the summary's wording. A scene with provider, sensor
  // and product filled in but no date still reads "incompleta". A cleared date is handed on as
  // undefined and a cleared text as an empty string; cloud cover accepts both 0 and 100, while a
  // resolution of 0 is refused.
  const isIdentified = scene?.attachmentId && scene.acquisitionDate;
  return (
    <details className={formStyles.more}>
      <summary>
        Metadados da cena {role} · {isIdentified ? 'identificada' : 'incompleta'}
      </summary>
      {textFields.map(([label, field, placeholder]) => (
        <TextField
          key={field}
          label={label}
          placeholder={placeholder}
          value={scene?.[field] ?? ''}
          onChange={(text) => onChange({ [field]: text })}
        />
      ))}
      <TextField
        label="Data de aquisição"
        type="date"
        value={scene?.acquisitionDate ?? ''}
        error={
          scene?.acquisitionDate && isInFuture(scene.acquisitionDate)
            ? 'Esta data ainda não chegou.'
            : undefined
        }
        onChange={(date) => onChange({ acquisitionDate: date || undefined })}
      />
      <NumberDraftField
        label="Resolução espacial (m)"
        placeholder="30"
        value={scene?.spatialResolutionM}
        accepts={(metres) => metres === undefined || metres > 0}
        error="Informe metros por pixel, acima de 0."
        onChange={(spatialResolutionM) => onChange({ spatialResolutionM })}
      />
      <NumberDraftField
        label="Cobertura de nuvens (%)"
        placeholder="0–100"
        value={scene?.cloudCoverPct}
        accepts={(percent) => percent === undefined || (percent >= 0 && percent <= 100)}
        error="Informe uma porcentagem de 0 a 100."
        onChange={(cloudCoverPct) => onChange({ cloudCoverPct })}
      />
      <TextField
        label="Referência, ID da cena ou catálogo"
        placeholder="Ex.: LC08_L2SP_224064_20240720_02_T1"
        value={scene?.reference ?? ''}
        onChange={(reference) => onChange({ reference })}
      />
      <TextField
        label="URL da fonte"
        type="url"
        placeholder="https://…"
        value={scene?.sourceUrl ?? ''}
        onChange={(sourceUrl) => onChange({ sourceUrl })}
      />
      <TextAreaField
        label="Notas da cena"
        rows={2}
        value={scene?.notes ?? ''}
        onChange={(notes) => onChange({ notes })}
      />
    </details>
  );
}
