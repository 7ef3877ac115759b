/*
 * Builds the actions on polygons over one session: they read the state with latest, alter the
 * survey through change and the rest of the state through update. A drawn outline is taken from
 * the ground and either joins the survey or replaces the polygon being reshaped. An import waits
 * several times, for the bytes, the reader and the saving, so it fixes the chosen year, class and
 * observation at its start but takes the survey afresh before adding to it.
 */
import { decodeText } from '../../../core/files/decodeText';
import { openRing } from '../../../core/geometry/ring';
import { tellFailure } from '../../../platform/logs/failureText';
import { recordToolUsage } from '../../../platform/logs/usageLog';
import { changeSurvey, withObservations } from '../record/surveyChanges';
import type { TemporalVector } from '../record/surveyModel';
import { describeOutside } from '../record/surveyTexts';
import type { PolygonActions, SurveySession } from '../surveySession';
import { buildDrawnVector, takeOutline } from './drawnVector';
import { addImportedVectors, describeImport } from './importedVectors';

/** The actions on the polygons: drawing, correcting, deleting and importing them. */
export function buildPolygonActions(session: SurveySession): PolygonActions {
  // The ground must exist when the actions are built, since its undo is picked out right then and
  // not at the first use.
  const { ground, latest, update, change, tell, clearDrawing, findActive } = session;
  return {
    setClass: (activeClass) => update((now) => ({ ...now, activeClass })),
    commitPolygon() {
      const { survey, activeClass, reshapedId, feature: property } = latest();
      // Without a match, as when nothing is being reshaped, the outline is added as a new polygon
      // and the others are the whole list.
      const reshaped = survey.vectors.find(({ id }) => id === reshapedId);
      const others = survey.vectors.filter((vector) => vector !== reshaped);
      const drawn = buildDrawnVector({
        corners: ground.drawn(),
        observation: findActive(),
        classe: activeClass,
        others,
      });
      // There are three outcomes: nothing to commit, a text that says why not, or a polygon. The
      // first two leave the drawing as it is, so that it can be continued.
      if (!drawn) return;
      if (typeof drawn === 'string') {
        tell(drawn);
        return;
      }
      const finished = reshaped ? takeOutline(reshaped, drawn) : drawn;
      const vectors = reshaped
        ? survey.vectors.map((vector) => (vector === reshaped ? finished : vector))
        : [...survey.vectors, finished];
      change((now) => changeSurvey(now, { vectors }));
      clearDrawing();
      // This is a remark and no refusal: the polygon is already in the survey when it is told.
      const outside = property && describeOutside(property.geometry, finished);
      if (outside) tell(outside);
    },
    undoVertex: ground.undo,
    clearPending: clearDrawing,
    // Besides leaving the list, the polygon has its id added to removed, behind those already
    // there.
    deleteVector: (id) =>
      change((now) =>
        changeSurvey(now, {
          vectors: now.vectors.filter((vector) => vector.id !== id),
          removed: [...(now.removed ?? []), id],
        }),
      ),
    setVectorClass(id, classe) {
      const updatedAt = new Date().toISOString();
      const correct = (vector: TemporalVector) =>
        vector.id === id ? { ...vector, classe, updatedAt } : vector;
      change((now) => changeSurvey(now, { vectors: now.vectors.map(correct) }));
      // The corrected class is probably meant for the next polygon, too.
      update((now) => ({ ...now, activeClass: classe }));
    },
    reshapeVector(id) {
      const vector = latest().survey.vectors.find((one) => one.id === id);
      if (!vector) return;
      const [outer = []] = vector.rings;
      // Just the outer ring goes back to the ground; holes aren't offered for correction. Rings
      // hold longitude first, while the ground takes named fields.
      ground.replace(openRing(outer).map(([lon, lat]) => ({ lat, lon })));
      update((now) => ({
        ...now,
        activeClass: vector.classe,
        activeObservationId: vector.observationId ?? now.activeObservationId,
        reshapedId: id,
        isFormOpen: false,
        told: undefined,
      }));
    },
    importFile: (file) => importPolygons(session, file),
  };
}

/** Adds the polygons of a file that another program has made. */
async function importPolygons({ latest, change, tell, save }: SurveySession, file: File): Promise<void> {
  const { name } = file;
  recordToolUsage('satellite', 'temporal_survey_import', 'import', {
    label: 'Importar vetorizacao temporal',
    metadata: { name },
  });
  if (/\.kmz$/i.test(name)) {
    tell('KMZ ainda não é aceito neste levantamento. Exporte como KML ou GeoJSON e tente novamente.');
    return;
  }
  // The polygons get the year and class that are chosen now, even if others are chosen while the file is read.
  const { key, activeYear, activeClass, activeObservationId } = latest();
  // A failed read becomes undefined here, which gives it a message of its own, apart from the one
  // for a file that was read but not understood.
  const bytes = await file.arrayBuffer().catch(() => undefined);
  if (bytes === undefined) {
    tell('Não foi possível ler o arquivo selecionado.');
    return;
  }
  try {
    // Loaded inside the try block, so that a reader that can't be fetched is told like any other
    // failure.
    const { importTemporalVectors } = await import('./temporalVectorImport');
    // The survey may have been closed meanwhile.
    if (!key || latest().key !== key) return;
    const text = decodeText(new Uint8Array(bytes));
    const found = importTemporalVectors(text, name, { year: activeYear, classe: activeClass });
    // The survey is read again, as it may have changed during the waits. Nothing is awaited
    // between this and the change below, so the new list isn't built on an outdated one.
    const imported = addImportedVectors(latest().survey, found.vectors, activeObservationId);
    const { added, vectors, observations } = imported;
    const told = describeImport(found, imported);
    if (added.length === 0) {
      tell(told);
      return;
    }
    change((now) => withObservations(now, observations, { vectors }));
    // Saved at once: storing thousands of polygons takes longer than a page has while it is being closed.
    const refusal = await save();
    // A refusal doesn't take the polygons back: they stay in the open survey, and the reason
    // follows the report of the import.
    if (refusal === undefined) tell(told, true);
    else tell(`${told} ${refusal}`);
  } catch (error) {
    tell(tellFailure(error, 'Não foi possível ler este arquivo de vetorização.'));
  }
}
