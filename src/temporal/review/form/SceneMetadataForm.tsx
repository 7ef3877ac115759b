/*
 * Edits the descriptive fields of one scene inside a collapsible block whose summary tells whether
 * the scene is identified. Values are read from the observation on each render, and each edit goes
 * to the parent as a patch with a single field. Numbers wait in NumberDraftField until they are
 * left and accepted; the other fields pass on each change.
 */
import { TextAreaField, TextField } from '../../../ui/Field';
import { isInFuture } from '../record/surveyIssues';
import {
  type EditedRole,
  sceneOfRole,
  type TemporalObservation,
  type TemporalScene,
} from '../record/surveyModel';
import { NumberDraftField } from './NumberDraftField';
import formStyles from './surveyForm.module.css';

interface SceneMetadataFormProps {
  role: EditedRole;
  observation: TemporalObservation;
  /**
   * The receiver has to merge the patch into the scene, since the other fields aren't sent along.
   */
  onChange: (fields: Partial<TemporalScene>) => void;
}

/**
 * Three plain text fields that differ only in label, key and placeholder. Without the const
 * assertion the keys would widen to string and could no longer index the scene's type.
 */
const textFields = [
  ['Fonte/provedor', 'provider', 'Ex.: USGS EarthExplorer'],
  ['Satélite/sensor', 'sensor', 'Ex.: Landsat 8 / OLI'],
  ['Produto', 'product', 'Ex.: Collection 2 L2'],
] as const;

/** The fields that identify a scene, so that another expert can find the same picture. */
export function SceneMetadataForm({ role, observation, onChange }: SceneMetadataFormProps) {
  // The form also works without a scene: every field then starts out empty.
  const scene = sceneOfRole(observation, role);
  // Both the attachment and the acquisition date are needed; the remaining fields don't affect the
  // summary. A date in the future gets an error text but is still passed on and still counts here.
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
