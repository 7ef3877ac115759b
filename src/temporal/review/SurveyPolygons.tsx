/*
 * Lists the polygons of one observation and lets the user change their class, reshape or remove
 * them. Areas are measured against the property's outline, and the part inside it is what the
 * heading adds up. The rows change class and shape directly in the open survey, but removal goes
 * back up to the list, which holds the one polygon being asked about and shows a single dialog for
 * it.
 */
import { useState } from 'react';
import { countOf } from '../../core/format';
import { formatTemporalArea } from '../../core/formatHectares';
import type { FeatureGeometry } from '../../core/publicFeature';
import { ConfirmDialog } from '../../ui/ConfirmDialog';
import styles from './SurveyPolygons.module.css';
import { isWhollyOutside, measureVector, reachesOutside } from './surveyAreas';
import formStyles from './surveyForm.module.css';
import { temporalClassLabels, temporalClassOrder } from './surveyLabels';
import type { TemporalClass, TemporalObservation, TemporalVector } from './surveyModel';
import type { OpenTemporalSurvey } from './surveySession';

interface PolygonListProps {
  review: OpenTemporalSurvey;
  observation: TemporalObservation;
}

/** Longer lists are cut, since an import may bring thousands of polygons. */
const mostListed = 100;

/** The polygons of an observation, with the areas that the report counts. */
export function PolygonList({ review, observation }: PolygonListProps) {
  // The polygon whose removal is being confirmed; undefined means that no dialog is open.
  const [asked, setAsked] = useState<TemporalVector>();
  const { id, year, status } = observation;
  const property = review.feature?.geometry;
  // Without the property's outline no inside area can be worked out, so nothing is drawn. The
  // state hook has to stay above this return, because React needs the same hooks at each render.
  if (!property) return null;
  const vectors = review.survey.vectors.filter(({ observationId }) => observationId === id);
  const listed = vectors.slice(0, mostListed);
  // Measures the listed polygons alone, which bounds the work at each render. The result is a true
  // total just while nothing has been cut from the list.
  const insideHa = listed.reduce((sum, vector) => sum + measureVector(property, vector).insideHa, 0);
  const nothing =
    status === 'revisado_sem_ocorrencia'
      ? 'revisão confirmada · sem ocorrência'
      : 'nenhum polígono nesta observação';
  const count = countOf(vectors.length, 'polígono');
  // With 80 polygons the heading gives their count and their area. With 250 it gives the count
  // alone, because `insideHa` would cover just the first 100 and pass for the whole.
  const sum = vectors.length > mostListed ? '' : ` · ${formatTemporalArea(insideHa)} no imóvel`;
  return (
    <section className={styles.polygons}>
      <h3>
        Polígonos de {year}
        <span>{vectors.length > 0 ? `${count}${sum}` : nothing}</span>
      </h3>
      <ul>
        {listed.map((vector) => (
          <PolygonRow
            key={vector.id}
            review={review}
            property={property}
            vector={vector}
            onRemove={() => setAsked(vector)}
          />
        ))}
      </ul>
      {vectors.length > mostListed && (
        <p className={formStyles.hint}>
          Os primeiros {mostListed} estão na lista; no relatório entram todos.
        </p>
      )}
      {asked && (
        <ConfirmDialog
          title={`Remover o polígono de ${asked.year}?`}
          verb="Remover"
          onClose={() => setAsked(undefined)}
          onConfirm={() => {
            // Closes the dialog before deleting; `asked` in this closure still holds the polygon,
            // so its id can be read after the reset.
            setAsked(undefined);
            review.deleteVector(asked.id);
          }}
        />
      )}
    </section>
  );
}

/**
 * The outline is required here, since the list has already returned when there is none.
 */
interface PolygonRowProps {
  review: OpenTemporalSurvey;
  property: FeatureGeometry;
  vector: TemporalVector;
  onRemove: () => void;
}

/**
 * A row with the area inside the property and at most one remark: wholly outside is tested first,
 * and partly outside just when that fails. The class select offers the entries of
 * `temporalClassOrder`, which is what makes the cast of its value hold.
 */
function PolygonRow({ review, property, vector, onRemove }: PolygonRowProps) {
  const { id, classe, label, source, year } = vector;
  const area = measureVector(property, vector);
  // An empty label is dropped and the source is named just for imported polygons, so a drawn one
  // without a label gets no details line.
  const details = [...(label ? [label] : []), ...(source === 'importado' ? ['importado'] : [])];
  return (
    <li>
      <select
        aria-label={`Classe do polígono de ${year}`}
        value={classe}
        onChange={({ target }) => review.setVectorClass(id, target.value as TemporalClass)}
      >
        {temporalClassOrder.map((option) => (
          <option key={option} value={option}>
            {temporalClassLabels[option]}
          </option>
        ))}
      </select>
      <strong>{formatTemporalArea(area.insideHa)}</strong>
      {details.length > 0 && <small>{details.join(' · ')}</small>}
      {isWhollyOutside(area) ? (
        <small className={formStyles.caution}>Fora do imóvel: não é contado no relatório.</small>
      ) : (
        reachesOutside(area) && (
          <small className={formStyles.caution}>
            {formatTemporalArea(area.drawnHa)} desenhados; só a parte dentro do imóvel conta.
          </small>
        )
      )}
      <button type="button" onClick={() => review.reshapeVector(id)}>
        Corrigir contorno
      </button>
      <button
        type="button"
        className={formStyles.error}
        aria-label={`Remover polígono de ${year}`}
        onClick={onRemove}
      >
        Remover
      </button>
    </li>
  );
}
