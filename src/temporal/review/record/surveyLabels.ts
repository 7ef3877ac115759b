import type {
  CampaignStatus,
  InterpretationConfidence,
  ObservationStatus,
  TemporalClass,
} from './surveyModel';

/** What users read for the codes of a review, and the colours of its classes. */

export const temporalClassLabels: Record<TemporalClass, string> = {
  exploracao_seletiva: 'Exploração seletiva',
  degradacao: 'Degradação florestal',
  corte_raso: 'Corte raso',
  outra: 'Outra intervenção',
};
export const temporalClassOrder = Object.keys(temporalClassLabels) as TemporalClass[];

export const temporalClassColors: Record<TemporalClass, string> = {
  exploracao_seletiva: '#D97706',
  degradacao: '#B45309',
  corte_raso: '#DC2626',
  outra: '#64748B',
};

export const observationStatusLabels: Record<ObservationStatus, string> = {
  rascunho: 'Rascunho',
  revisado_com_ocorrencia: 'Revisado — com ocorrência',
  revisado_sem_ocorrencia: 'Revisado — sem ocorrência',
};

export const campaignStatusLabels: Record<CampaignStatus, string> = {
  rascunho: 'Rascunho',
  em_revisao: 'Em revisão',
  revisado: 'Revisado',
};

export const confidenceLabels: Record<InterpretationConfidence, string> = {
  baixa: 'Baixa',
  media: 'Média',
  alta: 'Alta',
};

/** The choices of a field, in the order of their labels. */
export const optionsOf = <Value extends string>(labels: Record<Value, string>) =>
  (Object.keys(labels) as Value[]).map((value) => ({ value, label: labels[value] }));
