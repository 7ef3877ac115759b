/*
 * Asks for the SIGEF answers and makes the ODS spreadsheet from them. The card keeps no answers
 * itself: an edit goes up through onChange as a whole new object and returns as sigef, along with
 * a state that decides on the button and the notice. The options of the selects are built once,
 * when the module loads. Each required field has an id from sigefFieldId, by which the screen's
 * checklist can put the focus on it.
 */
import type { ReactNode } from 'react';
import { odsMediaType } from '../../core/files/odsElements';
import { sanitizeFileBase } from '../../core/format/fileNames';
import type { DocumentContext } from '../../core/memorial/documentContext';
import type { SigefData } from '../../core/records';
import { sigefBoundaryTypeCodes, sigefPositioningMethodCodes } from '../../core/survey/incraCodes';
import { methodWords, readMethod } from '../../core/survey/positioningMethods';
import { useExportJob } from '../../delivery/useExportJob';
import { tellFailure } from '../../platform/logs/failureText';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { Button } from '../../ui/Button';
import { SelectField, TextField } from '../../ui/fields/Field';
import { Notice } from '../../ui/Notice';
import type { SurveyedProperty } from '../exportProject';
import { readType, riverType } from '../sigef/sigefCodes';
import {
  describeHeights,
  describeLimitTypes,
  describePositioning,
  describeRegistryCode,
} from '../sigef/sigefHints';
import { buildSigefOds } from '../sigef/sigefOds';
import type { SigefState } from '../sigef/sigefRequirements';
import { CardNote, ExportCard, Outcome, Readiness } from './ExportCard';
import styles from './SigefOdsCard.module.css';

export function SigefOdsCard({
  context,
  sigef,
  state: { isSheetReady, gaps },
  onChange,
  onShowMissing,
  info,
  parsedData,
}: SigefOdsCardProps) {
  // This card words its failures itself and shows job.alert in a notice below, where the memorial
  // cards use ExportAlert.
  const job = useExportJob((error) => tellFailure(error, 'Erro ao gerar planilha SIGEF.'));
  // Depends on the format of the survey's file as well as on the vertices; when there is nothing
  // to tell, the note is left out.
  const heightNote = describeHeights(context.vertices, parsedData.format);
  // Called with a field's name, it gives the handler for that field. The copy preserves the other
  // answers, and its new identity is what makes the screen compute the SIGEF state again.
  const change = (field: keyof SigefData) => (value: string) => onChange({ ...sigef, [field]: value });
  const download = () => {
    recordToolUsage('export', 'sigef_ods', 'download', { label: 'Planilha SIGEF ODS' });
    // Context and answers are those of the render that was clicked, so typing on while the file is
    // made doesn't change it.
    void job.start(async () => ({
      filename: `planilha-sigef-${sanitizeFileBase(info.nomeImovel)}.ods`,
      mimeType: odsMediaType,
      data: await buildSigefOds(context, sigef),
    }));
  };
  const isWorking = job.state === 'working';
  // The selects show the stored answer as readMethod and readType read it; when these give
  // nothing, 'Selecionar...' stands there. The button asks only for isSheetReady, whereas the
  // notice counts as ready only without gaps, so a sheet with gaps left can be downloaded under a
  // warning.
  return (
    <ExportCard
      icon="layers"
      title="Planilha SIGEF ODS"
      sub="Preenche automaticamente o modelo oficial do SIGEF"
    >
      <TextField
        id={sigefFieldId('cns')}
        label={<Required>CNS do Cartório</Required>}
        placeholder="Ex.: 0024237"
        value={sigef.cns}
        onChange={change('cns')}
        hint={describeRegistryCode(sigef.cns)}
      />
      <SelectField
        id={sigefFieldId('metodoPosicionamento')}
        label={<Required>Método de Posicionamento</Required>}
        value={readMethod(sigef.metodoPosicionamento) ?? ''}
        options={methodOptions}
        onChange={change('metodoPosicionamento')}
        hint={describePositioning(context.vertices)}
      />
      <SelectField
        id={sigefFieldId('tipoLimite')}
        label={<Required>Tipo de Limite</Required>}
        value={readType(sigef.tipoLimite) ?? ''}
        options={limitOptions}
        onChange={change('tipoLimite')}
        hint={describeLimitTypes(context.segments)}
      />
      <TextField
        label="SNCR / Código INCRA (opcional)"
        placeholder="Ex.: PA-150220-000001-X"
        value={sigef.sncr}
        onChange={change('sncr')}
      />
      <Readiness
        title={
          isSheetReady
            ? 'A planilha pode ser baixada, mas o SIGEF ainda vai pedir mais'
            : 'Complete os dados SIGEF antes de gerar a planilha'
        }
        isReady={isSheetReady && gaps.length === 0}
        onShowMissing={onShowMissing}
        context={context}
      />
      {heightNote && <CardNote>{heightNote}</CardNote>}
      {job.alert && <Notice tone="error">{job.alert}</Notice>}
      <Button block disabled={!isSheetReady} isBusy={isWorking} onClick={download}>
        {isWorking ? 'Gerando…' : 'Baixar Planilha SIGEF (.ODS)'}
      </Button>
      <Outcome state={job.state} />
    </ExportCard>
  );
}

/**
 * Puts the empty choice first, so that a select without an answer doesn't seem to have one. A code
 * without words stands alone, because the filter drops the undefined part before the dash is set:
 * with words for X only, say 'rio', the labels are 'X — rio' and 'Y'.
 */
const codeOptions = (codes: readonly string[], words: Readonly<Record<string, string>>) => [
  { value: '', label: 'Selecionar...' },
  ...codes.map((code) => ({ value: code, label: [code, words[code]].filter(Boolean).join(' — ') })),
];
const methodOptions = codeOptions(sigefPositioningMethodCodes, methodWords);
/**
 * Only the river type gets words here; any other boundary code is shown bare.
 */
const limitOptions = codeOptions(sigefBoundaryTypeCodes, { [riverType]: 'curso d’água' });

/**
 * Takes in all of SurveyedProperty so that the screen can spread its project into the card, though
 * only info and parsedData are read from it.
 */
interface SigefOdsCardProps extends SurveyedProperty {
  context: DocumentContext;
  sigef: SigefData;
  state: SigefState;
  onChange: (data: SigefData) => void;
  onShowMissing: () => void;
}

/** By which the list of what is missing leads to one of the card's fields. */
export const sigefFieldId = (name: keyof SigefData) => `sigef-${name}`;

/**
 * The asterisk is just a mark for the reader. Whether the sheet can be made is decided by the
 * state that comes in, so a change here doesn't make a field required.
 */
function Required({ children }: { children: ReactNode }) {
  return (
    <>
      {children} <span className={styles.required}>*</span>
    </>
  );
}
