import type { FeatureGeometry } from '../../core/earth/publicFeature';
import type { PropertyInfo } from '../../core/records';
import { isOutlineOf } from './record/surveyAreas';

export interface ReportIssuer {
  nome: string;
  registro: string;
  art: string;
  empresa?: string;
}

/** Only with name, registration and ART together is the report a technical one, a "laudo". */
export const makesLaudo = (issuer: ReportIssuer | null | undefined): boolean =>
  Boolean(issuer?.nome.trim() && issuer.registro.trim() && issuer.art.trim());

/** The open project, which lends its technician to the report on its own property. */
export interface LendingProject {
  name: string;
  propertyInfo: Pick<PropertyInfo, 'tecnico' | 'crea' | 'art'>;
  perimeter: FeatureGeometry;
}

export interface IssuerChoice {
  /** The expert whom the report names; some of the fields may be empty. */
  issuer: ReportIssuer | null;
  isLaudo: boolean;
  /** The sentence beside the report's button. */
  text: string;
}

/**
 * The expert for the report: the technician of the open project, but only if the project is of the same property. An
 * ART is registered for one place, and in a report on another one it would be a false statement.
 */
export function chooseIssuer(property: FeatureGeometry, project: LendingProject | undefined): IssuerChoice {
  const none = { issuer: null, isLaudo: false };
  if (!project) {
    return {
      ...none,
      text: 'Para emitir como laudo técnico, abra o projeto deste imóvel (ou crie um: “Buscar imóvel” → “Usar esta geometria”), preencha técnico, conselho/registro e ART e volte da exportação por “Voltar ao satélite”.',
    };
  }
  if (!isOutlineOf(property, project.perimeter)) {
    return {
      ...none,
      text: `O projeto aberto${project.name && ` (“${project.name}”)`} é de outro imóvel: o técnico e a ART dele não entram neste relatório.`,
    };
  }
  const { tecnico = '', crea = '', art = '' } = project.propertyInfo;
  const issuer = { nome: tecnico.trim(), registro: crea.trim(), art: art.trim() };
  const isLaudo = makesLaudo(issuer);
  return {
    issuer: Object.values(issuer).some(Boolean) ? issuer : null,
    isLaudo,
    text: isLaudo
      ? `Responsável técnico: ${issuer.nome} · ${issuer.registro} · ART ${issuer.art}`
      : 'Preencha técnico, conselho/registro e ART no imóvel para emitir como laudo técnico.',
  };
}
