/*
 * Lists the polygons of one observation with their area inside the property, and lets the user
 * reclassify, reshape or remove each. PolygonList picks the polygons by observation id, measures
 * them against the property's geometry and hands each one to a PolygonRow. Class and outline
 * changes go from the row straight to the review session, while a removal first goes back up to
 * the list, which asks for confirmation.
 */
import { useState } from 'react';
import type { FeatureGeometry } from '../../../core/earth/publicFeature';
import { formatTemporalArea } from '../../../core/format/formatHectares';
import { ConfirmDialog } from '../../../ui/ConfirmDialog';
import { measureVector } from '../record/surveyAreas';
import type { TemporalObservation, TemporalVector } from '../record/surveyModel';
import { noteOutside, summarizePolygons } from '../record/surveyTexts';
import type { OpenTemporalSurvey } from '../surveySession';
import styles from './PolygonList.module.css';
import { ClassSelect } from './surveyFields';
import formStyles from './surveyForm.module.css';

interface PolygonListProps {
  review: OpenTemporalSurvey;
  observation: TemporalObservation;
}

/** Longer lists are cut, since an import may bring thousands of polygons. */
const mostListed = 100;

/** The polygons of an observation, with the areas that the report counts. */
export function PolygonList({ review, observation }: PolygonListProps) {
  // Holds the polygon awaiting confirmation, so that one dialog serves all rows and can name its
  // year; undefined means no dialog.
  const [asked, setAsked] = useState<TemporalVector>();
  const { id, year, status } = observation;
  const property = review.feature?.geometry;
  // Without the property's geometry no inside area can be measured, so nothing is drawn. This
  // return must stay below the useState call, since hooks have to run in the same order on each
  // render.
  if (!property) return null;
  const vectors = review.survey.vectors.filter(({ observationId }) => observationId === id);
  // Exactly 100 polygons are still listed whole; the 101st makes the list cut.
  const isCut = vectors.length > mostListed;
  const listed = vectors.slice(0, mostListed);
  // Adds up the listed polygons only. With 250 polygons that would be the area of the first 100,
  // so the heading is given undefined instead of a misleading total, though still the full count
  // of 250. An empty list sums to 0.
  const listedHa = listed.reduce((sum, vector) => sum + measureVector(property, vector).insideHa, 0);
  return (
    <section className={styles.polygons}>
      <h3>
        Polígonos de {year}
        <span>{summarizePolygons(vectors.length, isCut ? undefined : listedHa, status)}</span>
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
      {isCut && (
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
            // Closes the dialog before the polygon is deleted; the list itself stays mounted.
            setAsked(undefined);
            review.deleteVector(asked.id);
          }}
        />
      )}
    </section>
  );
}

interface PolygonRowProps {
  review: OpenTemporalSurvey;
  property: FeatureGeometry;
  vector: TemporalVector;
  /**
   * Only asks for the removal; the deletion happens in PolygonList once confirmed.
   */
  onRemove: () => void;
}

function PolygonRow({ review, property, vector, onRemove }: PolygonRowProps) {
  const { id, classe, label, source, year } = vector;
  const area = measureVector(property, vector);
  const outside = noteOutside(area);
  // Collects only the parts that exist: an imported polygon labelled "Lote 3" reads "Lote 3 ·
  // importado", and one with neither gets no line at all.
  const details = [...(label ? [label] : []), ...(source === 'importado' ? ['importado'] : [])];
  return (
    <li>
      <ClassSelect
        name={`Classe do polígono de ${year}`}
        value={classe}
        onChange={(chosen) => review.setVectorClass(id, chosen)}
      />
      <strong>{formatTemporalArea(area.insideHa)}</strong>
      {details.length > 0 && <small>{details.join(' · ')}</small>}
      {outside && <small className={formStyles.caution}>{outside}</small>}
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
