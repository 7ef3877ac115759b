/*
 * Tells which fields of a document are filled, which are missing and which wait for the user. Each
 * requirement is resolved to one status, from typed text first and the project second; the
 * analysis then sorts the results into lists that overlap. A separate check names the reasons why
 * SIGEF would not take the coordinates, and doesn't affect readiness.
 */
import type { SigefData } from '../records';
import { isOnGlobe } from '../systems/coordinateSystem';
import { agreesWithSirgas } from '../systems/systemText';
import { trimOrNone } from '../texts';
import type { DocumentContext } from './documentContext';
import {
  type DocumentField,
  type DocumentFieldRequirement,
  getDocumentFieldRequirements,
} from './documentFields';

export interface DocumentFieldStatus extends DocumentField {
  fillSource: DocumentFieldRequirement['fillSource'];
  status: 'provided' | 'user' | 'auto' | 'inferred' | 'missing';
  value?: string;
}

/**
 * The lists hold the same field objects, so one field can stand in several: an unanswered required
 * one is both in "faltando" and in "usuarioPrecisaCompletar". Typed fields appear only in the full
 * list and among the required ones.
 */
export interface DocumentReadiness {
  documentId: string;
  pronto: boolean;
  fields: DocumentFieldStatus[];
  obrigatorios: DocumentFieldStatus[];
  preenchidosPeloVelunor: DocumentFieldStatus[];
  faltando: DocumentFieldStatus[];
  inferiveis: DocumentFieldStatus[];
  /**
   * Includes optional fields, which "faltando" leaves out.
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
  // Blank text counts as not typed, so it can't hide a value that the project has.
  const typed = trimOrNone(Object.entries(provided).find(([name]) => name === key)?.[1]);
  // Comes before all else: typed text overrides the project's value and answers a user field.
  if (typed) return { ...field, status: 'provided', value: typed };
  if (requirement.fillSource === 'user') return { ...field, status: 'user' };
  const filled = requirement.fillSource === 'inferred' ? 'inferred' : 'auto';
  // Without a project the list only says who will fill what.
  if (!context) return { ...field, status: filled };
  // A resolver that yields nothing makes the field missing, even an inferred one.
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
  // Inferred values pass without confirmation, and so do project fields when there is no context.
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

/** What keeps coordinates out of SIGEF, which takes all for SIRGAS 2000 and for those of a zone. */
export function findSystemIssues(context: DocumentContext | undefined): RequirementIssue[] {
  if (!context) return [];
  const { coordSystem, vertices } = context;
  const { datum, projection, raw } = coordSystem;
  // Both checks may hit, and each gives its own issue. A survey without vertices skips the first,
  // as it has no coordinates to judge.
  const reasons: string[] = [];
  // Local ones would be those of a place that doesn't exist.
  if (projection === 'UTM' && vertices.length > 0 && !isOnGlobe(context, raw)) {
    reasons.push('as coordenadas são locais; o SIGEF só recebe as de um fuso UTM');
  }
  // Those of another datum would have a parcel certified tens of metres away.
  if (!agreesWithSirgas(datum ?? '')) {
    reasons.push(
      `o levantamento está em ${datum}; o SIGEF só recebe coordenadas em SIRGAS 2000: converta-as e importe de novo`,
    );
  }
  // All reasons point to the same field, since the coordinate system is what the user has to
  // correct.
  return reasons.map((motivo) => ({ campo: 'coordSystem', motivo }));
}
