/*
 * Draws what the map screen shows while one property is reviewed: a header, a panel at the foot
 * and a form. The components keep no state of their own. They read the shared `survey`, `area` and
 * `imagery` groups and hand the actions of these groups to the buttons and forms, so the state of
 * a review outlives any of them.
 */
import { X } from 'lucide-react';
import { lazy, Suspense } from 'react';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { yearOfPicture } from '../../temporal/imagery/releases/releases';
import { identifyProperty } from '../../temporal/reportParts/reportProperty';
import { SurveyBar } from '../../temporal/review/form/SurveyBar';
import { describeDrawing } from '../../temporal/review/polygons/describeDrawing';
import { nameOfReviewed } from '../../temporal/review/record/prepareSurvey';
import type { MapGroups, SheetProps } from '../groups';
import { FramedGround } from '../view/FramedGround';
import { featuresBounds } from '../view/featuresBounds';
import styles from './SurveyPanels.module.css';

/**
 * `lazy` expects a module with a default export, so the named one is wrapped in such an object.
 * The form's code is loaded when the form is first shown.
 */
const TemporalSurveyPanel = lazy(async () => ({
  default: (await import('../../temporal/review/form/TemporalSurveyPanel')).TemporalSurveyPanel,
}));

type SurveyHeadProps = Pick<MapGroups, 'survey' | 'surface'> & { feature: PublicFeature };

/** The header while a property is reviewed: its name, and the button that closes the review. */
export function SurveyHead({ survey, surface, feature }: SurveyHeadProps) {
  // The close button is disabled while the report is busy, so a review can't be closed from here
  // in the middle of that work.
  return (
    <>
      <button
        type="button"
        aria-label="Fechar levantamento temporal"
        disabled={survey.report.isBusy}
        onClick={survey.close}
      >
        <X size={20} aria-hidden="true" />
      </button>
      <h2 className={styles.name}>
        <span>{nameOfReviewed(feature)}</span>
      </h2>
      {/* Not beside the panel, which is there anew after each look at the old pictures. */}
      <FramedGround
        surface={surface}
        findBox={() => featuresBounds([feature])}
        subject={feature.id}
        fit="filling"
      />
    </>
  );
}

/** The review of a property through the years. */
export function SurveyPanel({ map: { survey, area, imagery } }: { map: MapGroups }) {
  // The hint and the bar get the same count of pending corners, so they agree. The selection is
  // compared with undefined and not tested for truth, so a value of 0 would count as selected.
  return (
    <footer className={styles.panel}>
      <p className={styles.hint} data-map-control>
        {describeDrawing(survey, {
          pendingVertices: area.vertices.length,
          hasChosen: area.selected !== undefined,
          pictureYear: imagery.displayed && yearOfPicture(imagery.displayed),
        })}
      </p>
      <SurveyBar
        review={survey}
        pendingVertices={area.vertices.length}
        onRemoveVertex={area.selected === undefined ? undefined : area.removeSelected}
      />
    </footer>
  );
}

/** The form with everything that is written in the review. */
export function SurveyFormSheet({ map: { survey, imagery }, subject: feature }: SheetProps<PublicFeature>) {
  // The sheet's row asks for an open form and a feature under review, so `feature` is there
  // whenever this is drawn. Nothing is shown until the form's code has arrived.
  return (
    <Suspense fallback={null}>
      <TemporalSurveyPanel
        title={nameOfReviewed(feature)}
        code={identifyProperty(feature).code}
        review={survey}
        onChoosePictures={() => {
          survey.openForm(false);
          imagery.open();
        }}
      />
    </Suspense>
  );
}
