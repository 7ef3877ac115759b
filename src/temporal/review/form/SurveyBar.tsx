/*
 * Controls drawing over the map: the active year and class, and either the buttons for the polygon
 * in progress or the way into the form. SurveyBar reads the year, class and drawing state from the
 * review session and sends each action back to it. The number of pending vertices selects the
 * lower line: DrawingLine above zero, FormButton at zero. Two drafts live here only briefly, the
 * typed year in YearInput and the open question in DropButton.
 */
import { Check, ClipboardList, Minus, Plus, Trash2, Undo2, X } from 'lucide-react';
import { useState } from 'react';
import { clampValue } from '../../../core/numbers';
import { prodesYearColor } from '../../../core/prodesYears';
import { ConfirmDialog } from '../../../ui/ConfirmDialog';
import { useBackGesture } from '../../../ui/hooks/useBackGesture';
import { SpokenOnly } from '../../../ui/SpokenOnly';
import { spokenName } from '../../../ui/spokenName';
import { describeFinish } from '../polygons/describeDrawing';
import { latestYearBeside, minSurveyYear } from '../record/surveyModel';
import type { OpenTemporalSurvey } from '../surveySession';
import { describeProgress } from './reportReadiness';
import styles from './SurveyBar.module.css';
import { ClassSelect, leaveOnEnter } from './surveyFields';

interface SurveyBarProps {
  review: OpenTemporalSurvey;
  /** How many corners the polygon being drawn has. */
  pendingVertices: number;
  /** Removes the selected corner; undefined when none is selected. */
  onRemoveVertex?: () => void;
}

/** The bar over the map while polygons are drawn: the year and class of the next one, and the buttons to finish it. */
export function SurveyBar(props: SurveyBarProps) {
  const { review, pendingVertices } = props;
  const { activeYear, activeClass } = review;
  // Ties the back gesture to closing the review for as long as the bar is mounted.
  useBackGesture(review.close);
  // Recomputed from the active year, so the limit may move when the year does.
  const latestYear = latestYearBeside(activeYear);
  // The step buttons and the typed year share this path. The clamp matters for typing, as an
  // input's min and max don't stop a number outside them from being entered.
  const setYear = (year: number) => review.setYear(clampValue(year, minSurveyYear, latestYear));
  // A polygon that is corrected stays in its year.
  const isYearFixed = isCorrecting(review);
  return (
    <section className={styles.bar} aria-label="Desenho do levantamento" data-map-control>
      <div className={styles.line}>
        <div className={styles.stepper} style={{ borderBottomColor: prodesYearColor(activeYear) }}>
          <button
            type="button"
            aria-label="Ano anterior"
            disabled={isYearFixed || activeYear <= minSurveyYear}
            onClick={() => setYear(activeYear - 1)}
          >
            <Minus size={18} aria-hidden="true" />
          </button>
          <YearInput
            name="Ano ativo da vetorização"
            year={activeYear}
            latest={latestYear}
            isDisabled={isYearFixed}
            onChange={setYear}
          />
          <button
            type="button"
            aria-label="Próximo ano"
            disabled={isYearFixed || activeYear >= latestYear}
            onClick={() => setYear(activeYear + 1)}
          >
            <Plus size={18} aria-hidden="true" />
          </button>
        </div>
        <ClassSelect
          className={styles.class}
          name="Classe da intervenção"
          value={activeClass}
          onChange={review.setClass}
        />
      </div>
      {pendingVertices > 0 ? <DrawingLine {...props} /> : <FormButton review={review} />}
    </section>
  );
}

interface YearInputProps {
  name: string;
  year: number;
  /**
   * The last year allowed, inclusive.
   */
  latest: number;
  isDisabled: boolean;
  onChange: (year: number) => void;
}

/** A bare input for a year, which is taken over when it is left. */
function YearInput({ name, year, latest, isDisabled, onChange }: YearInputProps) {
  // Undefined means nothing is being typed, and the input then follows the active year, also when
  // the step buttons change it.
  const [draft, setDraft] = useState<string>();
  return (
    <input
      type="number"
      inputMode="numeric"
      aria-label={name}
      min={minSurveyYear}
      max={latest}
      disabled={isDisabled}
      value={draft ?? year}
      onChange={({ target }) => setDraft(target.value)}
      onKeyDown={leaveOnEnter}
      onBlur={() => {
        // An untouched or emptied field gives NaN, so leaving it changes nothing. Decimals are cut
        // off: "2015.7" is taken as 2015.
        const typed = Number.parseInt(draft ?? '', 10);
        // Cleared whatever was typed, so that the input returns to the active year. Unlike
        // NumberDraftField, it shows no error: a year out of range is clamped by the parent.
        setDraft(undefined);
        if (Number.isFinite(typed)) onChange(typed);
      }}
    />
  );
}

/** A finished polygon's outline is being changed, not a new one drawn. */
const isCorrecting = ({ reshapedId }: OpenTemporalSurvey) => reshapedId !== undefined;

/**
 * The left button depends on the state: with a corner selected it deletes that corner, otherwise
 * it undoes the last point, and during a correction without a selected corner there is none.
 */
function DrawingLine({ review, pendingVertices: count, onRemoveVertex }: SurveyBarProps) {
  // One call yields both the button's text and whether it may be pressed, so the two agree. The
  // status is undefined when the active year has no observation.
  const { text, canFinish } = describeFinish(review.activeObservation?.status, count);
  return (
    <div className={styles.line}>
      {onRemoveVertex ? (
        <button type="button" aria-label="Excluir o ponto escolhido" onClick={onRemoveVertex}>
          <Trash2 size={20} aria-hidden="true" />
        </button>
      ) : (
        // The outline of a finished polygon has no last point to undo.
        !isCorrecting(review) && (
          <button type="button" aria-label="Desfazer último ponto" onClick={review.undoVertex}>
            <Undo2 size={20} aria-hidden="true" />
          </button>
        )
      )}
      <button
        type="button"
        className={`${styles.main} ${canFinish ? styles.ready : ''}`}
        aria-label={spokenName(text, 'Concluir o polígono desenhado e adicionar ao ano ativo')}
        disabled={!canFinish}
        onClick={review.commitPolygon}
      >
        {canFinish && <Check size={20} aria-hidden="true" />}
        {text}
      </button>
      <DropButton count={count} isCorrection={isCorrecting(review)} onDrop={review.clearPending} />
    </div>
  );
}

/** Up to this many points are discarded without a question, since they are quickly drawn again. */
const mostUnasked = 4;

interface DropButtonProps {
  count: number;
  /** A finished polygon is being corrected: discarding only drops the correction. */
  isCorrection: boolean;
  /**
   * Runs at once for short outlines, otherwise from the dialog's confirmation.
   */
  onDrop: () => void;
}

/**
 * Four points are dropped at once, five bring up the question. The same limit holds for a
 * correction, where only the wording of the dialog differs.
 */
function DropButton({ count, isCorrection, onDrop }: DropButtonProps) {
  // Lives only as long as DrawingLine does: when the pending vertices return to zero, SurveyBar
  // swaps in FormButton and this state goes too.
  const [isAsking, setAsking] = useState(false);
  return (
    <>
      <button
        type="button"
        className={styles.drop}
        aria-label="Descartar o polígono em desenho"
        onClick={() => (count > mostUnasked ? setAsking(true) : onDrop())}
      >
        <X size={20} aria-hidden="true" />
      </button>
      {isAsking && (
        <ConfirmDialog
          title={isCorrection ? 'Descartar a correção?' : `Descartar os ${count} pontos?`}
          verb="Descartar"
          onClose={() => setAsking(false)}
          onConfirm={onDrop}
        >
          <p>
            {isCorrection
              ? 'O polígono fica com o contorno que tinha.'
              : 'O contorno que está sendo desenhado não volta. Os polígonos concluídos ficam.'}
          </p>
        </ConfirmDialog>
      )}
    </>
  );
}

/**
 * Stands in the place of DrawingLine while nothing is being drawn, so opening the form from here
 * can't interrupt an outline.
 */
function FormButton({ review }: Pick<SurveyBarProps, 'review'>) {
  // The title uses activeYear rather than the observation's year, because the active year may have
  // no observation yet.
  const { activeObservation, activeYear, survey } = review;
  return (
    <button type="button" className={styles.form} aria-expanded={false} onClick={() => review.openForm(true)}>
      <ClipboardList size={20} aria-hidden="true" />
      <span>
        <strong>Ficha de {activeYear}</strong>
        <small>{describeProgress(activeObservation, survey.vectors)}</small>
      </span>
      <SpokenOnly>Expandir painel do levantamento</SpokenOnly>
    </button>
  );
}
