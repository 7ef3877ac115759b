import { formatReportHa } from '../../core/formatHectares';
import type { ProdesReportContext } from './buildProdesReport';
import type { DeterSummary } from './deterAlerts';
import { classifyProdesProperty, hasUndated, type ProdesClassification } from './prodesVerdict';
import { answerOfDeter, isRegionBlank, regionBlankText, wasReadWhole } from './reportSources';

/** What all sources together allow to say of the property: the yearly map, the alerts, which are newer, and embargoes. */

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
