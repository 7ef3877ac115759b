import { formatDecimal, squareMetresPerHectare } from '../../core/format/format';
import { formatReportHa } from '../../core/format/formatHectares';
import { percentOf } from '../reportParts/areaRows';
import type { DeterSummary } from './deterAlerts';
import type { ProdesAnalysis } from './prodesAnalysis';
import { prodesCategory } from './prodesAttributes';
import {
  answerOfDeter,
  isRegionBlank,
  type ProdesReportContext,
  regionBlankText,
  wasReadWhole,
} from './reportSources';

/** What the areas mean for the property under the forest code, and what to do about it. */

export interface ProdesClassification {
  level: 'critico' | 'atencao' | 'consolidado' | 'limpo';
  title: string;
  tone: 'danger' | 'warn' | 'ok';
  summary: string;
  actions: string[];
}

/** A smaller area is printed as 0,00 ha. */
export const leastPrintedHa = 0.005;

export const hasUndated = ({ undatedHa }: ProdesAnalysis) => undatedHa >= leastPrintedHa;

/** Whether some area was mapped late, as "resíduo": it may have been cleared before the forest code's date. */
export const hasLateMapped = ({ years }: ProdesAnalysis) =>
  years.some(
    ({ consolidated, classes }) =>
      !consolidated && classes.some((className) => prodesCategory(className) === 'residuo'),
  );

/** What to find out of every clearing that may have needed a permit. */
const openQuestions = [
  'Confirmar a situação da Reserva Legal e da APP no SICAR do estado.',
  'Verificar existência de ASV (Autorização de Supressão de Vegetação) para o período.',
];

export function classifyProdesProperty(analysis: ProdesAnalysis): ProdesClassification {
  const { embargos, postCutoffHa, propertyAreaHa, supressaoPolygons, totalDeforestedHa } = analysis;
  if (embargos.length > 0) {
    return {
      level: 'critico',
      title: 'Passivo crítico — embargo incidente',
      tone: 'danger',
      summary: `Há ${embargos.length} área(s) embargada(s) pelo IBAMA incidente(s) sobre o imóvel (${formatReportHa(analysis.embargoAreaHa)} ha). Embargo impede o uso da área e costuma bloquear crédito rural.`,
      actions: [
        'Verificar cada Termo de Embargo (TAD) na consulta oficial do IBAMA.',
        'Regularizar a autuação antes de qualquer operação ou financiamento na área.',
        'Elaborar PRAD para a área embargada, quando exigido pelo órgão.',
      ],
    };
  }
  if (postCutoffHa > 0) {
    // Overlapping polygons may add up to more than the property.
    const share = Math.min(100, percentOf(postCutoffHa, propertyAreaHa));
    return {
      level: 'atencao',
      title: 'Passivo ambiental posterior a 2008',
      tone: 'warn',
      summary: `${formatReportHa(postCutoffHa)} ha de supressão posterior a 22/07/2008 (${formatDecimal(share, 1)}% do imóvel) — sujeitos a análise de regularização (ASV/PRA/PRAD).`,
      actions: [...openQuestions, 'Dimensionar o PRAD para a área posterior ao marco legal.'],
    };
  }
  if (hasUndated(analysis)) {
    // Without a year nobody can say whether it was cleared before or after the date.
    return {
      level: 'atencao',
      title: 'Supressão sem ano informado',
      tone: 'warn',
      summary: `${formatReportHa(analysis.undatedHa)} ha de supressão sem ano informado na base — a situação frente ao marco de 22/07/2008 precisa ser verificada.`,
      actions: openQuestions,
    };
  }
  // Counts clearings only: a burnt area or a reservoir is none.
  if (supressaoPolygons > 0) {
    return {
      level: 'consolidado',
      title: 'Somente área consolidada',
      tone: 'ok',
      summary: `Todo o desmatamento identificado (${formatReportHa(totalDeforestedHa)} ha) é anterior a 22/07/2008 e tende a ser tratado como uso rural consolidado (art. 61-A).`,
      actions: [
        'Manter o CAR ativo e a Reserva Legal averbada/aprovada no SICAR.',
        'Guardar este relatório como memória do enquadramento por ano.',
      ],
    };
  }
  return {
    level: 'limpo',
    title: 'Sem desmatamento PRODES',
    tone: 'ok',
    summary:
      'Não foi identificado polígono de desmatamento PRODES incidente sobre o imóvel na base consultada.',
    actions: ['Ausência de registro nesta base não substitui certidão — confirmar nos órgãos oficiais.'],
  };
}

/** One sentence on what was cleared before and after the forest code's date, and another on areas without a year. */
export function prodesSummarySentence(analysis: ProdesAnalysis): string {
  const { supressaoPolygons, postCutoffHa, consolidatedHa, undatedHa } = analysis;
  if (supressaoPolygons === 0) {
    return 'Não foi identificado polígono de desmatamento PRODES incidente sobre o imóvel.';
  }
  if (!hasUndated(analysis)) return describeSides('Todo o desmatamento identificado', analysis);
  const undated = `${formatReportHa(undatedHa)} ha de supressão não têm ano informado na base`;
  return postCutoffHa + consolidatedHa > 0
    ? `${describeSides('Todo o desmatamento com ano informado', analysis)} Outros ${undated} e não foram enquadrados.`
    : `${undated} e não podem ser enquadrados frente ao marco de 22/07/2008.`;
}

/** How much lies on which side of the date; `all` begins the sentence when everything is on the same one. */
function describeSides(all: string, { postCutoffHa, consolidatedHa }: ProdesAnalysis): string {
  const [before, after] = [formatReportHa(consolidatedHa), formatReportHa(postCutoffHa)];
  if (postCutoffHa <= 0) {
    return `${all} (${before} ha) é anterior a 22/07/2008 e tende a ser tratado como área rural consolidada (arts. 3º, IV, e 61-A da Lei 12.651/2012).`;
  }
  return consolidatedHa <= 0
    ? `${all} (${after} ha) é posterior a 22/07/2008 e demanda análise de regularização ambiental.`
    : `${before} ha anteriores a 22/07/2008 (área consolidada) e ${after} ha posteriores, sujeitos a análise de regularização ambiental.`;
}

export interface PradEstimate {
  areaToRecoverHa: number;
  seedlings: number;
  spacingLabel: string;
  yearsInvolved: number[];
}

export function seedlingsPerHectare(spacingM: number): number {
  return spacingM > 0 ? Math.round(squareMetresPerHectare / spacingM ** 2) : 0;
}

/** From one seedling to the next, in both directions. */
const seedlingSpacingM = 3;

/** The area cleared after the date and the seedlings that replanting it would take. */
export function estimatePrad(
  { postCutoffHa, years }: ProdesAnalysis,
  spacingM = seedlingSpacingM,
): PradEstimate {
  const perHectare = seedlingsPerHectare(spacingM);
  return {
    areaToRecoverHa: postCutoffHa,
    seedlings: Math.round(postCutoffHa * perHectare),
    spacingLabel: `${spacingM} m × ${spacingM} m (${perHectare} mudas/ha)`,
    yearsInvolved: years
      .filter(({ consolidated, areaHa }) => !consolidated && areaHa > 0)
      .map(({ year }) => year)
      .reverse(),
  };
}

/** What the sources have: the yearly map, the alerts, which are newer, and embargoes. */
type Findings = Pick<ProdesReportContext, 'analysis' | 'deter' | 'collection'>;

/** The hectares cleared according to alerts, which come months before the yearly map. */
export const measureAlertedClearing = (deter: DeterSummary | null): number =>
  deter ? deter.desmatamentoHa + deter.mineracaoHa : 0;

/** A sentence that goes with any statement that nothing was cleared lately; empty without such alerts. */
export function describeAlertedClearing(deter: DeterSummary | null): string {
  const alertedHa = measureAlertedClearing(deter);
  return alertedHa > 0
    ? `Há, porém, alertas DETER de supressão no imóvel (${formatReportHa(alertedHa)} ha), que precisam ser verificados.`
    : '';
}

/** The property's classification, with a warning when a source couldn't be read or alerts tell of newer clearings. */
export function classifyReport({ analysis, deter, collection }: Findings): ProdesClassification {
  const classification = classifyProdesProperty(analysis);
  const { level, summary } = classification;
  if (level === 'critico') return classification;
  const isAlerted = measureAlertedClearing(deter) > 0 && classification.tone === 'ok';
  const reservations = [
    isRegionBlank(collection) && regionBlankText,
    isAlerted && describeAlertedClearing(deter),
    !wasReadWhole(collection.embargoChunks) &&
      'A base de embargos do IBAMA não pôde ser consultada por inteiro nesta emissão.',
  ].filter(Boolean);
  if (reservations.length === 0) return classification;
  return {
    ...classification,
    ...(isAlerted && { level: 'atencao', title: 'Alertas DETER a verificar' }),
    tone: 'warn',
    summary: [summary, ...reservations].join(' '),
  };
}

interface Liability {
  tone: 'warn' | 'neutro' | 'ok';
  label: string;
}

/** The label over the chapter on replanting when the yearly map requires none: whether something else may. */
export function judgeLiability({ analysis, deter, collection }: Findings): Liability {
  if (hasUndated(analysis)) return { tone: 'warn', label: 'SUPRESSÃO SEM ANO INFORMADO' };
  if (analysis.embargos.length > 0) return { tone: 'warn', label: 'EMBARGO A REGULARIZAR' };
  if (measureAlertedClearing(deter) > 0) return { tone: 'warn', label: 'ALERTAS DETER A VERIFICAR' };
  if (isRegionBlank(collection)) return { tone: 'neutro', label: 'REGIÃO SEM REGISTROS NA BASE' };
  // Any alert counts here, since degradation and logging may be a liability as well.
  const isWithoutAlerts = answerOfDeter(deter) === 'whole' && deter?.totalAlerts === 0;
  return isWithoutAlerts && wasReadWhole(collection.embargoChunks)
    ? { tone: 'ok', label: 'SEM PASSIVO IDENTIFICADO' }
    : { tone: 'neutro', label: 'SEM PASSIVO NO PRODES' };
}
