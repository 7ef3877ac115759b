/*
 * Checks what was entered about the property, the neighbours and the company. Text is trimmed
 * first, so blanks alone count as empty, and a filled field is approved with its value shown as
 * detail. The name, the owner and the technician are errors when missing and go through one helper
 * that points to the property form; the other gaps are warnings with smaller penalties. Only the
 * neighbours and the visual identity can yield no finding.
 */
import { countOf } from '../../core/format/format';
import { replaceZoneWithFuso } from '../../core/format/formatText';
import { approved, type DiagnosisCheck, type DiagnosisInput, type Finding } from './diagnosisCheck';

/** Of the data about property, neighbours and company, in the order in which the findings are shown. */
export const propertyChecks: readonly DiagnosisCheck[] = [
  checkPropertyName,
  checkOwner,
  checkMatricula,
  checkTechnician,
  checkCoordinateSystem,
  checkConfrontantes,
  checkVisualIdentity,
];

/**
 * The helper for missing fields is a constant declared further down. That works because the checks
 * run only after the module has loaded; calling one while it loads would fail.
 */
function checkPropertyName({ propertyInfo }: DiagnosisInput): Finding {
  const name = propertyInfo.nomeImovel.trim();
  return name
    ? approved('property-name-ok', 'Nome do imóvel informado', `"${name}"`)
    : missing(
        'missing-property-name',
        'Nome do imóvel não informado',
        'Preencha o nome do imóvel na etapa de informações do imóvel.',
      );
}

/** What the documents can't do without; it is filled in on the form about the property. */
const missing = (id: string, title: string, detail: string): Finding => ({
  id,
  severity: 'error',
  penalty: 10,
  title,
  detail,
  mendAt: 'property-info',
});

function checkOwner({ propertyInfo }: DiagnosisInput): Finding {
  const owner = propertyInfo.proprietario.trim();
  return owner
    ? approved('owner-ok', 'Proprietário informado', owner)
    : missing(
        'missing-owner',
        'Proprietário não informado',
        'Informe o nome do proprietário na etapa de informações do imóvel.',
      );
}

function checkTechnician({ propertyInfo }: DiagnosisInput): Finding {
  const technician = propertyInfo.tecnico.trim();
  return technician
    ? approved('technician-ok', 'Responsável técnico informado', technician)
    : missing(
        'missing-technician',
        'Responsável técnico não informado',
        'Informe o responsável técnico na etapa de informações do imóvel.',
      );
}

/**
 * Doesn't use the helper for missing fields, since an absent value here is a warning of 5 points
 * and not an error of 10.
 */
function checkMatricula({ propertyInfo }: DiagnosisInput): Finding {
  const matricula = propertyInfo.matricula.trim();
  return matricula
    ? approved('matricula-ok', 'Matrícula informada', matricula)
    : {
        id: 'missing-matricula',
        severity: 'warning',
        penalty: 5,
        title: 'Matrícula não informada',
        detail: 'A matrícula é recomendada para documentos com validade legal.',
      };
}

/**
 * Has three outcomes: a guessed zone, a known system and no system. Both problems cost 8 points.
 */
function checkCoordinateSystem({ coordSystem, isZoneGuessed }: DiagnosisInput): Finding {
  const system = coordSystem.trim();
  // The guess matters only if there is a system to confirm; with a blank one the check falls
  // through to "not identified". An undefined flag counts as not guessed.
  if (system && isZoneGuessed) {
    return {
      id: 'guessed-zone',
      severity: 'warning',
      penalty: 8,
      title: 'Fuso UTM não confirmado',
      detail: `${replaceZoneWithFuso(system)}: nem o arquivo nem você informaram o fuso. Confirme-o ou escolha o certo na lista de pontos.`,
    };
  }
  return system
    ? approved('coordsystem-ok', 'Sistema de coordenadas identificado', replaceZoneWithFuso(system))
    : {
        id: 'missing-coordsystem',
        severity: 'warning',
        penalty: 8,
        title: 'Sistema de coordenadas não identificado',
        detail: 'O sistema será omitido do memorial. Verifique a origem do arquivo importado.',
      };
}

/**
 * An empty list gives no finding, because otherwise 0 blank entries would be praised as complete.
 */
function checkConfrontantes({ confrontantes }: DiagnosisInput): Finding | undefined {
  if (confrontantes.length === 0) return undefined;
  // Counts entries that are empty or only blanks. The same number serves as neighbours in the
  // title and as sides in the detail, so the list is taken to hold one entry per side. Two blanks
  // cost the same 5 points as one.
  const blank = confrontantes.filter((text) => !text.trim()).length;
  return blank > 0
    ? {
        id: 'empty-confrontantes',
        severity: 'warning',
        penalty: 5,
        title: `${countOf(blank, 'confrontante')} sem denominação`,
        detail: `${countOf(blank, 'lado')} do polígono sem confrontante identificado. Preencha na etapa de confrontantes.`,
      }
    : approved(
        'confrontantes-ok',
        'Confrontantes completos',
        'Todos os lados do polígono têm confrontante identificado.',
      );
}

/**
 * Judged only while the company wants its identity in the documents; switched off, it neither
 * costs nor earns a line.
 */
function checkVisualIdentity({ companyInfo }: DiagnosisInput): Finding | undefined {
  if (!companyInfo.usarLogoNosDocumentos) return undefined;
  const name = companyInfo.nomeEmpresa.trim();
  // Either a name or a logo is enough. With a logo alone the detail shows a placeholder, as there
  // is no name to quote.
  return name || companyInfo.logoDataUrl
    ? approved('white-label-ok', 'Identidade visual configurada', name || '(logo sem texto)')
    : {
        id: 'white-label-incomplete',
        severity: 'warning',
        penalty: 5,
        title: 'Identidade visual ativa sem configuração',
        detail: 'O uso de identidade visual está ativo, mas nenhum logo ou nome de empresa foi configurado.',
      };
}
