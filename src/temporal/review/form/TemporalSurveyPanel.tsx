/*
 * Draws the written part of a temporal survey as one sheet: the active observation with its
 * polygons and pictures, the report, the campaign and the import of files. Nothing in this file
 * holds state: the sections read from the `review` object and call its methods, and an edit comes
 * back as a new value through the same object. The sections about a single observation appear
 * while one is active; the others don't depend on it. The report section validates the survey
 * while rendering, and that result decides whether the report can be made.
 */
import { Button } from '../../../ui/Button';
import { Dialog } from '../../../ui/Dialog';
import { SelectField, TextAreaField, TextField } from '../../../ui/fields/Field';
import { SpokenOnly } from '../../../ui/SpokenOnly';
import { spokenName } from '../../../ui/spokenName';
import { validateTemporalSurvey } from '../record/surveyIssues';
import { campaignStatusLabels, listObservationsByYear, optionsOf } from '../record/surveyModel';
import { nameMethod, observationOptionLabel, summarizeReview } from '../record/surveyTexts';
import type { OpenTemporalSurvey, TemporalSaveState } from '../surveySession';
import { ObservationEvidence } from './ObservationEvidence';
import { ObservationReview } from './ObservationReview';
import { PolygonList } from './PolygonList';
import { describeLeftOut, describeMissing } from './reportReadiness';
import { FilePick } from './surveyFields';
import formStyles from './surveyForm.module.css';
import styles from './TemporalSurveyPanel.module.css';

interface TemporalSurveyPanelProps {
  /** The name and the code of the property under review. */
  title: string;
  /**
   * An empty text leaves the code's paragraph out of the page.
   */
  code: string;
  review: OpenTemporalSurvey;
  /** Opens the timeline of old pictures, to choose the pair of the active observation. */
  onChoosePictures: () => void;
}

interface SectionProps {
  review: OpenTemporalSurvey;
}

/** The form with everything that is written in a review, as one long page over the map. */
export function TemporalSurveyPanel({ title, code, review, onChoosePictures }: TemporalSurveyPanelProps) {
  // `told` may be absent; when there is one, it stands at the end of the page as an alert, so that
  // assistive technology reads it out. The key on `ObservationReview` makes React mount it afresh
  // when another observation becomes active, so state kept inside it can't carry over from one
  // observation to the next.
  const { told, activeObservation: observation } = review;
  return (
    <Dialog
      title={title}
      place="sheet"
      closeLabel="Recolher painel do levantamento"
      onClose={() => review.openForm(false)}
    >
      <div className={styles.page}>
        <div className={styles.code}>
          {code && <p>{code}</p>}
          <p>{summarizeReview(review.survey)}</p>
        </div>
        <ObservationChoice review={review} />
        {observation && (
          <>
            <ObservationReview key={observation.id} review={review} observation={observation} />
            <PolygonList review={review} observation={observation} />
            <ObservationEvidence
              review={review}
              observation={observation}
              onChoosePictures={onChoosePictures}
            />
          </>
        )}
        <ReportSection review={review} />
        <CampaignFields review={review} />
        <OtherSources review={review} />
        <Button block onClick={() => review.openForm(false)}>
          Voltar ao mapa
        </Button>
        {told && (
          <p className={`${styles.told} ${told.isDone ? formStyles.done : formStyles.error}`} role="alert">
            {told.text}
          </p>
        )}
      </div>
    </Dialog>
  );
}

function ObservationChoice({ review }: SectionProps) {
  const { observations } = review.survey;
  // The label is built from the observation together with the whole list, so it may depend on the
  // other observations as well.
  const options = listObservationsByYear(observations).map((observation) => ({
    value: observation.id,
    label: observationOptionLabel(observation, observations),
  }));
  // With no observations the select gets one option with an empty value, so that it shows a text
  // instead of standing blank. The button adds an observation in `review.activeYear`, which is
  // read from the review and not from the active observation, so it doesn't need one to exist.
  return (
    <section className={styles.choice}>
      <SelectField
        label={
          <>
            Observação ativa<SpokenOnly>Selecionar observação temporal</SpokenOnly>
          </>
        }
        value={review.activeObservationId}
        options={options.length > 0 ? options : [{ value: '', label: 'Nenhuma observação' }]}
        onChange={review.selectObservation}
      />
      <Button
        aria-label={`Adicionar observação em ${review.activeYear}`}
        data-taps="once"
        onClick={() => review.addObservation(review.activeYear)}
      >
        + Observação
      </Button>
    </section>
  );
}

function CampaignFields({ review: { survey, updateCampaign } }: SectionProps) {
  // `reviewer` can be missing from a survey; the empty default keeps its field controlled from the
  // first render.
  const { name, reviewer = '', status, method } = survey.campaign;
  // Each field sends just its own key, so `updateCampaign` has to merge the part into the campaign
  // and not replace it. The method is shown through `nameMethod` but stored as typed: that
  // function must hand typed text back as it is, blanks at the end included, or words couldn't be
  // written one after the other.
  return (
    <section className={formStyles.section}>
      <h3>Conjunto de fotointerpretação</h3>
      <TextField
        label="Nome da campanha *"
        placeholder="Ex.: Série histórica 2008–2026"
        value={name}
        onChange={(text) => updateCampaign({ name: text })}
      />
      <TextField
        label="Responsável pela interpretação"
        placeholder="Nome do intérprete"
        value={reviewer}
        onChange={(text) => updateCampaign({ reviewer: text })}
      />
      <SelectField
        label="Situação do conjunto"
        value={status}
        options={optionsOf(campaignStatusLabels)}
        onChange={(value) => updateCampaign({ status: value })}
      />
      <TextAreaField
        label="Método empregado"
        rows={2}
        placeholder="Ex.: comparação visual multitemporal e vetorização manual"
        value={nameMethod(method)}
        onChange={(text) => updateCampaign({ method: text })}
      />
    </section>
  );
}

/** The import of polygons from other programs, and a field that only older surveys use. */
function OtherSources({ review }: SectionProps) {
  // The picked file goes to `review.importFile` as it is. The imagery text below belongs to the
  // survey as a whole, not to a scene, and sits in a closed `details`: older values stay readable
  // and editable without standing among the main fields.
  return (
    <>
      <FilePick
        accept=".geojson,.json,.kml"
        className={styles.import}
        name="Importar vetorização pronta (GeoJSON ou KML)"
        onPick={review.importFile}
      >
        <strong>Importar vetorização (GeoJSON/KML)</strong>
        <span>Ano e classe são lidos dos atributos ou do nome; sem eles, entram no ano/classe ativos</span>
      </FilePick>
      <details className={formStyles.more}>
        <summary>Descrição geral da série (compatibilidade)</summary>
        <TextField
          label="Fonte das imagens utilizadas na vetorização"
          placeholder="Ex.: Landsat 5/8 e Sentinel-2, série 2008–2024"
          value={review.survey.imagerySource}
          onChange={review.setImagery}
        />
        <p>
          Mantido para levantamentos antigos; cada cena deve ser identificada nos campos auditáveis acima.
        </p>
      </details>
    </>
  );
}

/**
 * Typed as a full record, so a new save state without a text here fails to compile.
 */
const saveTexts: Record<TemporalSaveState, string> = {
  idle: 'As alterações serão salvas neste aparelho',
  saving: 'Salvando levantamento neste aparelho…',
  saved: 'Levantamento salvo neste aparelho',
  error: 'Falha ao salvar neste aparelho — exporte ou libere espaço antes de fechar',
};

/** The button that makes the report, with who signs it, what is still missing and what won't be in it. */
export function ReportSection({ review }: { review: OpenTemporalSurvey }) {
  const { survey, saveState, staysHere, report } = review;
  // Runs at each render, so the button and the sentences follow every edit. Only the first issue
  // is told; once it is mended, the next render brings up the one after it.
  const { ok: isComplete, issues } = validateTemporalSurvey(survey);
  const [missing] = issues;
  // An issue may concern the campaign and name no observation, and a complete survey has no issue
  // at all. In both cases the search compares with undefined, finds nothing, and no shortcut
  // button is drawn.
  const incomplete = survey.observations.find(({ id }) => id === missing?.observationId);
  const leftOut = describeLeftOut(survey);
  // `isLaudo` changes the wording here and nothing else: the same `report.make` runs for both
  // titles.
  const label = report.issuer.isLaudo
    ? 'Gerar Laudo Técnico Temporal (PDF)'
    : 'Gerar Relatório Preliminar de Fotointerpretação (PDF)';
  // Only an issue from the validation, or a report already being made, disables the button.
  // Polygons left out and a campaign still in draft are told as warnings, and the report can be
  // made in spite of them. The shortcut to the incomplete observation is hidden when that one is
  // already active, as it would lead nowhere.
  return (
    <section className={styles.report}>
      <h3>Relatório</h3>
      {!isComplete && <p>{describeMissing(missing, survey)}</p>}
      {incomplete && incomplete.id !== review.activeObservationId && (
        <Button onClick={() => review.selectObservation(incomplete.id)}>
          Abrir a ficha de {incomplete.year}
        </Button>
      )}
      {leftOut && <p className={formStyles.caution}>{leftOut}</p>}
      {isComplete && survey.campaign.status === 'rascunho' && (
        <p>
          O relatório dirá que o conjunto está em “Rascunho”: se a revisão terminou, mude a situação abaixo.
        </p>
      )}
      <p>{report.issuer.text}</p>
      <Button
        block
        variant={isComplete ? 'primary' : 'secondary'}
        aria-label={spokenName(label, 'Gerar o relatório temporal em PDF')}
        disabled={report.isBusy || !isComplete}
        onClick={report.make}
      >
        {report.isBusy ? 'Montando o documento…' : label}
      </Button>
      <p className={saveState === 'error' ? formStyles.error : formStyles.done} aria-live="polite">
        {saveTexts[saveState]}
      </p>
      {staysHere && (
        <p>Este levantamento é grande demais para ser copiado para a sua conta: fica só neste aparelho.</p>
      )}
    </section>
  );
}
