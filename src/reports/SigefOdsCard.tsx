/*
 * Collects the four answers that the SIGEF spreadsheet needs beyond the survey and builds the ODS
 * file from both. The answers belong to the parent: each edit goes up through onChange and comes
 * back as a prop, upon which the requirements are checked again. Missing requirements disable the
 * download, whereas gaps that remain after that are only listed. Hints beside the fields are
 * derived from the survey's own vertices and segments.
 */
import type { ReactNode } from 'react';
import { sanitizeFileBase } from '../core/fileNames';
import type { SigefData } from '../core/records';
import { odsMediaType, sigefBoundaryTypeCodes, sigefPositioningMethodCodes } from '../core/sigefSheet';
import { useExportJob } from '../delivery/useExportJob';
import { tellFailure } from '../platform/failureText';
import { recordToolUsage } from '../platform/usageLog';
import { Button } from '../ui/Button';
import { SelectField, TextField } from '../ui/Field';
import { Notice } from '../ui/Notice';
import { CardNote, ExportCard, Outcome, Readiness } from './ExportCard';
import type { SurveyedProperty } from './exportProject';
import styles from './SigefOdsCard.module.css';
import { readMethod, readType } from './sigefCodes';
import { describeHeights, describeLimitTypes, describePositioning, describeRegistryCode } from './sigefHints';
import { buildSigefOds } from './sigefOds';
import { describeSigefIssue, listPendingItems } from './sigefPendingItems';
import { checkSigefOdsRequirements } from './sigefRequirements';
import { listSigefGaps } from './sigefRows';
import { useDocumentContext } from './useDocumentContext';

/**
 * The leading empty value is what the selects fall back to when a stored answer is not recognised.
 * Without it there would be no option to match '' and the field could not show as unanswered.
 */
const codeOptions = (codes: readonly string[]) => [
  { value: '', label: 'Selecionar...' },
  ...codes.map((code) => ({ value: code, label: code })),
];
/**
 * Both lists depend on constants alone, so they are built once, when the module loads.
 */
const methodOptions = codeOptions(sigefPositioningMethodCodes);
const limitOptions = codeOptions(sigefBoundaryTypeCodes);

/**
 * Only draws the asterisk. What is really required is decided by checkSigefOdsRequirements, which
 * controls the download button.
 */
function Required({ children }: { children: ReactNode }) {
  return (
    <>
      {children} <span className={styles.required}>*</span>
    </>
  );
}

interface SigefOdsCardProps extends SurveyedProperty {
  sigef: SigefData;
  onChange: (data: SigefData) => void;
}

export function SigefOdsCard({ sigef, onChange, ...property }: SigefOdsCardProps) {
  // The mapper turns a thrown error into the text for job.alert, with the given sentence as its
  // fallback.
  const job = useExportJob((error) => tellFailure(error, 'Erro ao gerar planilha SIGEF.'));
  const context = useDocumentContext(property);
  const requirements = checkSigefOdsRequirements(context, sigef);
  // The notice has two stages. While requirements are unmet it lists what blocks the file. Once
  // they are met it lists what the file will still lack for SIGEF, and the download stays enabled.
  const missing = requirements.pronto
    ? {
        title: 'A planilha pode ser baixada, mas para o SIGEF ainda falta nela:',
        items: listSigefGaps(context, sigef),
      }
    : {
        title: 'Complete os dados SIGEF antes de gerar a planilha',
        items: listPendingItems(requirements, describeSigefIssue),
      };
  const heightNote = describeHeights(context.vertices, property.parsedData.format);
  // Takes the field first and the value later, so each input gets its own handler. The answers are
  // copied with one field replaced: change('cns')('0024237') sets cns and leaves the method, the
  // limit type and sncr as they were.
  const change = (field: keyof SigefData) => (value: string) => onChange({ ...sigef, [field]: value });
  const download = () => {
    recordToolUsage('export', 'sigef_ods', 'download', { label: 'Planilha SIGEF ODS' });
    // The file is built inside the job's callback, so an error in buildSigefOds becomes the job's
    // failure and does not escape the click handler.
    void job.start(async () => ({
      filename: `planilha-sigef-${sanitizeFileBase(property.info.nomeImovel)}.ods`,
      mimeType: odsMediaType,
      data: await buildSigefOds(context, sigef),
    }));
  };
  const isWorking = job.state === 'working';
  return (
    <ExportCard
      icon="layers"
      title="Planilha SIGEF ODS"
      sub="Preenche automaticamente o modelo oficial do SIGEF"
    >
      <TextField
        label={<Required>CNS do Cartório</Required>}
        placeholder="Ex.: 0024237"
        value={sigef.cns}
        onChange={change('cns')}
        hint={describeRegistryCode(sigef.cns)}
      />
      <SelectField
        label={<Required>Método de Posicionamento</Required>}
        value={readMethod(sigef.metodoPosicionamento) ?? ''}
        options={methodOptions}
        onChange={change('metodoPosicionamento')}
        hint={describePositioning(context.vertices)}
      />
      <SelectField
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
      <Readiness {...missing} context={context} />
      {heightNote && <CardNote>{heightNote}</CardNote>}
      {job.alert && <Notice tone="error">{job.alert}</Notice>}
      <Button block disabled={!requirements.pronto} isBusy={isWorking} onClick={download}>
        {isWorking ? 'Gerando…' : 'Baixar Planilha SIGEF (.ODS)'}
      </Button>
      <Outcome state={job.state} />
    </ExportCard>
  );
}
