import { formatShortDate, hourMs } from '../core/dates';
import type { PublicFeature } from '../core/earth/publicFeature';
import { titleOfFeature } from '../registries/card/featureTexts';
import { identifyProperty } from '../temporal/reportParts/reportProperty';
import type { FarmCheckSummary } from './check/farmCheck';
import type { FarmVerdict } from './check/farmRisk';
import type { FarmAlertKind, WatchedFarm } from './farmRecords';

/** What the alerts centre calls the kinds of alerts. */
export const alertKindTexts: Record<FarmAlertKind, [icon: string, label: string]> = {
  desmatamento: ['🌳', 'Desmatamento'],
  queimada: ['🔥', 'Queimadas'],
  mineracao: ['⛏', 'Mineração'],
  ndvi: ['🌱', 'Vegetação'],
  info: ['ℹ️', 'Informação'],
};

/** On a farm's card. */
export const verdictTexts: Record<FarmVerdict, string> = {
  tranquilo: '✓ TUDO OK',
  'sem-desmatamento': 'VERIFICADA EM PARTE',
  atencao: 'ATENÇÃO',
  alto: 'RISCO ALTO',
  'nao-verificada': 'AINDA NÃO VERIFICADA',
  'em-parte': 'VERIFICADA EM PARTE',
  antiga: 'SEM VERIFICAÇÃO RECENTE',
};

/** Registries without names call every property alike: its code tells it apart. */
export function nameFarm({ titulo, sourceLabel, codigo }: WatchedFarm): string {
  return titulo === sourceLabel ? codigo || titulo : titulo;
}

/** The first attribute that is there, even when it is empty. */
const firstText = (...values: unknown[]) => String(values.find((value) => value != null) ?? '');

/** Name and code of a property that a map shows, and where its outline comes from. */
export function nameProperty(feature: PublicFeature) {
  const { sanitizedProperties: shown } = feature;
  // The surveyor's own project has the code of the registry that it was taken from.
  const { code, sourceLabel } = identifyProperty(feature);
  return {
    titulo: titleOfFeature(feature),
    codigo: firstText(shown.cod_imovel, shown.codigo_imovel, shown.parcela_codigo, shown.parcela_co) || code,
    sourceLabel,
  };
}

export function relativeTimeText(time: number): string {
  const hours = Math.floor((Date.now() - time) / hourMs);
  // A time ahead of the clock was written while the clock was wrong.
  if (hours === 0 || hours === -1) return 'agora há pouco';
  return hours > 0 && hours < 24 ? `há ${hours} h` : formatShortDate(time);
}

/** What a check found, and which sources didn't answer: only a check with all answers can give an all-clear. */
export function describeCheck(summary: FarmCheckSummary): string {
  // Another window may have left them all.
  if (summary.farms === 0) return '';
  const { farms, novos, semResposta, loginRecusado, semDesmatamento, semEspaco } = summary;
  const farmsWithNews = new Set(novos.map(({ farmId }) => farmId)).size;
  const isWhole = semResposta.length + loginRecusado.length === 0;
  const allClear = isWhole
    ? `✓ ${farms} fazenda(s) verificada(s) — nenhuma novidade.`
    : `${farms} fazenda(s) verificada(s) em parte: nenhuma novidade até aqui.`;
  const sentences = [
    novos.length > 0 ? `⚠ ${novos.length} alerta(s) novo(s) em ${farmsWithNews} fazenda(s).` : allClear,
    semResposta.length > 0 && `Sem resposta: ${semResposta.join(', ')}.`,
    ...loginRecusado.map((source) => `${source} recusou o seu login: entre de novo abaixo.`),
    semDesmatamento && 'O desmatamento não foi verificado: conecte o MapBiomas Alerta abaixo.',
    semEspaco && 'O aparelho está sem espaço para guardar o resultado: libere espaço e verifique de novo.',
  ];
  return sentences.filter(Boolean).join(' ');
}
