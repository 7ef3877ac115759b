/*
 * Gives the label, badge colours and caution sentence for each confidence level, as plain data
 * that is looked up by level. The Record over ConfidenceLevel makes the compiler reject a level
 * without an entry, so a new level has to be worded here as well.
 */
import type { ConfidenceLevel } from '../../core/publicFeature';

interface ConfidenceText {
  label: string;
  badgeColor: string;
  /**
   * The colour of badgeColor at a tenth of full opacity: #4ade80 is 74, 222, 128 in decimal.
   * Change both together.
   */
  badgeBackground: string;
  text: string;
}

/** How far a feature can be trusted, as its card says. */
export const confidenceTexts: Readonly<Record<ConfidenceLevel, ConfidenceText>> = {
  certified: {
    label: 'Certificado',
    badgeColor: '#4ade80',
    badgeBackground: 'rgba(74,222,128,0.10)',
    text: 'Geometria de fonte pública/certificada. Confira a situação atual e a responsabilidade técnica.',
  },
  declaratory: {
    label: 'Declaratório',
    badgeColor: '#fbbf24',
    badgeBackground: 'rgba(251,191,36,0.10)',
    text: 'Geometria declaratória. Não substitui levantamento GNSS/RTK.',
  },
  reference: {
    label: 'Referência',
    badgeColor: '#93c5fd',
    badgeBackground: 'rgba(147,197,253,0.10)',
    text: 'Camada de referência. Não usar como perímetro oficial.',
  },
  user: {
    label: 'Arquivo do usuário',
    badgeColor: '#c4b5fd',
    badgeBackground: 'rgba(196,181,253,0.10)',
    text: 'Arquivo fornecido pelo usuário. Confiabilidade depende da fonte.',
  },
  estimated: {
    label: 'Estimativa',
    badgeColor: '#f87171',
    badgeBackground: 'rgba(248,113,113,0.10)',
    text: 'Estimativa geométrica. Use apenas como croqui inicial.',
  },
};
