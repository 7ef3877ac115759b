/*
 * Gives each field a document asks for one status, and from these tells whether the document is
 * ready. Every requirement goes through resolveDocumentField; analyzeDocumentReadiness then sorts
 * the results into lists that may overlap, since a required field also stands under its status.
 * Apart from this, findDatumIssues refuses surveys by their datum alone.
 */
import { agreesWithSirgas } from './datums';
import type { DocumentContext } from './documentContext';
import {
  type DocumentField,
  type DocumentFieldRequirement,
  getDocumentFieldRequirements,
} from './documentFields';
import type { SigefData } from './records';
import { trimOrNone } from './texts';

export interface DocumentFieldStatus extends DocumentField {
  fillSource: DocumentFieldRequirement['fillSource'];
  status: 'provided' | 'user' | 'auto' | 'inferred' | 'missing';
  value?: string;
}

export interface DocumentReadiness {
  documentId: string;
  pronto: boolean;
  fields: DocumentFieldStatus[];
  obrigatorios: DocumentFieldStatus[];
  preenchidosPeloVelunor: DocumentFieldStatus[];
  /**
   * Required fields only: an optional one for which the project has no value is "missing" in the
   * full list and in no other.
   */
  faltando: DocumentFieldStatus[];
  inferiveis: DocumentFieldStatus[];
  /**
   * Optional fields too, so this may hold entries while the document is ready.
   */
  usuarioPrecisaCompletar: DocumentFieldStatus[];
}

/** Texts typed for one document, by field key. */
export type ProvidedFields = { readonly [key: string]: string | undefined } | Partial<SigefData>;

export function resolveDocumentField(
  requirement: DocumentFieldRequirement,
  context?: DocumentContext,
  provided: ProvidedFields = {},
): DocumentFieldStatus {
  const { key, label, required, fillSource, hint } = requirement;
  const field = { key, label, required, fillSource, ...(hint && { hint }) };
  // A typed text wins over the project's value whatever the fill source; an empty one falls
  // through to the steps below.
  const typed = trimOrNone(Object.entries(provided).find(([field]) => field === key)?.[1]);
  if (typed) return { ...field, status: 'provided', value: typed };
  if (requirement.fillSource === 'user') return { ...field, status: 'user' };
  const filled = requirement.fillSource === 'inferred' ? 'inferred' : 'auto';
  // Without a project the list only says who will fill what.
  if (!context) return { ...field, status: filled };
  const value = trimOrNone(requirement.resolve(context));
  return value ? { ...field, status: filled, value } : { ...field, status: 'missing' };
}

export function analyzeDocumentReadiness(request: {
  documentId: string;
  context?: DocumentContext;
  provided?: ProvidedFields;
}): DocumentReadiness {
  const { documentId, context, provided } = request;
  const fields = getDocumentFieldRequirements(documentId).map((requirement) =>
    resolveDocumentField(requirement, context, provided),
  );
  const withStatus = (status: DocumentFieldStatus['status']) =>
    fields.filter((field) => field.status === status);
  const obrigatorios = fields.filter((field) => field.required);
  // Without a context no field becomes "missing", so then only required fields that the user has
  // yet to type hold a document back.
  const faltando = obrigatorios.filter(({ status }) => status === 'user' || status === 'missing');
  return {
    documentId,
    pronto: faltando.length === 0,
    fields,
    obrigatorios,
    preenchidosPeloVelunor: withStatus('auto'),
    faltando,
    inferiveis: withStatus('inferred'),
    usuarioPrecisaCompletar: withStatus('user'),
  };
}

export interface RequirementIssue {
  campo: string;
  motivo: string;
}

/**
 * What keeps a survey in another datum out of SIGEF, which would read its coordinates as SIRGAS 2000 and certify a
 * parcel tens of metres away.
 */
export function findDatumIssues(context: DocumentContext | undefined): RequirementIssue[] {
  // An absent context is judged as an empty datum rather than passed over.
  const datum = context?.coordSystem.datum ?? '';
  if (agreesWithSirgas(datum)) return [];
  return [
    {
      campo: 'coordSystem',
      motivo: `o levantamento está em ${datum}; o SIGEF só recebe coordenadas em SIRGAS 2000: converta-as e importe de novo`,
    },
  ];
}
