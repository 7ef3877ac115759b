import type { DocumentContext } from '../../../core/memorial/documentContext';
import {
  analyzeDocumentReadiness,
  type DocumentReadiness,
  findSystemIssues,
  type ProvidedFields,
  type RequirementIssue,
} from '../../../core/memorial/documentReadiness';
import type { SigefData } from '../../../core/records';
import { describeMethods, readMethod } from '../../../core/survey/positioningMethods';

/** What still keeps a SIGEF document from being made. */
export interface SigefRequirementsResult {
  pronto: boolean;
  analysis: DocumentReadiness;
  /** The analysis's own list, once more for those who need nothing else of it. */
  faltando: DocumentReadiness['faltando'];
  issues: RequirementIssue[];
}

/** A document is ready once no required field is missing and nothing is wrong. */
export function joinRequirements(
  analysis: DocumentReadiness,
  issues: RequirementIssue[],
): SigefRequirementsResult {
  const { pronto, faltando } = analysis;
  return { pronto: pronto && issues.length === 0, analysis, faltando, issues };
}

export function checkMemorialSigefReadiness(
  context?: DocumentContext,
  provided?: ProvidedFields,
): SigefRequirementsResult {
  const analysis = analyzeDocumentReadiness({ documentId: 'memorial-sigef-incra-utm', context, provided });
  const issues = findSystemIssues(context);
  if (context && context.vertices.length < 3) {
    issues.push({ campo: 'vertices', motivo: 'mínimo de 3 vértices para descrever o perímetro' });
  }
  return joinRequirements(analysis, issues);
}

/** Raised instead of a memorial with holes; screens list what `requirements` says is missing. */
export class MemorialSigefPendingError extends Error {
  readonly requirements: SigefRequirementsResult;

  constructor(requirements: SigefRequirementsResult) {
    super('Memorial SIGEF/INCRA: há campos obrigatórios pendentes — geração bloqueada.');
    this.name = 'MemorialSigefPendingError';
    this.requirements = requirements;
  }
}

/** The readiness of a memorial that can be made; raises `MemorialSigefPendingError` for any other. */
export function requireMemorialSigefReadiness(
  context: DocumentContext,
  provided?: ProvidedFields,
): SigefRequirementsResult {
  const requirements = checkMemorialSigefReadiness(context, provided);
  if (!requirements.pronto) throw new MemorialSigefPendingError(requirements);
  return requirements;
}

/**
 * The positioning methods that the memorial names: with the one that was chosen for the SIGEF spreadsheet, as far as
 * that goes there. Without a choice the memorial finds them itself.
 */
export function pickMemorialSigefData({ vertices }: DocumentContext, sigef: SigefData): Partial<SigefData> {
  const chosen = readMethod(sigef.metodoPosicionamento);
  return chosen ? { metodoPosicionamento: describeMethods(vertices, chosen) } : {};
}

/** A positioning-method code the user gave, else what the survey's vertices tell. */
export function findPositioningMethod({ analysis }: SigefRequirementsResult): string | undefined {
  return analysis.fields.find((field) => field.key === 'metodoPosicionamento')?.value;
}
