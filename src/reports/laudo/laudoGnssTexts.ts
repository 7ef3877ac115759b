/*
 * Puts the findings on GNSS quality into words, as plain strings without layout. One function
 * picks a ready paragraph of considerations from the summary and the vertices; the other composes
 * the sentences that lead into the indicator table. Neither changes its input or depends on the
 * other having run.
 */
import type { DocumentContext, GnssQualitySummary } from '../../core/documentContext';
import { maySpeakOfSurvey } from '../../core/vertexSources';
import { countUnmeasured } from '../../quality/gnssQuality';

/** What the technical report says of how well its vertices were measured. */

const considerations = {
  unmeasured:
    'Como o conjunto de dados analisado não apresenta metadados de qualidade posicional GNSS, não é possível emitir juízo sobre a precisão do posicionamento a partir destas informações. Recomenda-se que o responsável técnico confirme os parâmetros de qualidade junto ao relatório de processamento original do levantamento antes de utilizar este material para fins que exijam precisão declarada.',
  unsurveyed:
    'As coordenadas analisadas não provêm de um levantamento com precisão conhecida. Antes de utilizar este material para fins que exijam precisão declarada, é necessário levantar o perímetro em campo.',
  usual:
    'Os indicadores de qualidade posicional apurados situam-se, no geral, em faixas usualmente aceitas para levantamentos georreferenciados. Os valores aqui apresentados constituem apoio à conferência e não dispensam a análise do relatório de processamento original pelo responsável técnico.',
  untold:
    'O arquivo de origem não informa o tipo de solução GNSS de todos os vértices; os valores de PDOP e HRMS que ele traz não ultrapassam os limites de alerta. Sugere-se a conferência junto ao processamento original antes da utilização do material.',
  attention:
    'Parte dos vértices apresenta indicadores de qualidade posicional que recomendam verificação — soluções não fixas, PDOP elevado ou desvios acima das faixas usuais. Sugere-se a conferência dos pontos assinalados junto ao processamento original antes da utilização do material.',
  critical:
    'Foram identificados, em número significativo de vértices, indicadores de qualidade posicional abaixo do usualmente recomendado para levantamentos georreferenciados. Recomenda-se a revisão do levantamento e/ou a reocupação dos pontos afetados pelo responsável técnico antes de qualquer utilização.',
};

/**
 * The vertices matter just when there is no GNSS data; with data, the summary alone decides.
 */
export function buildLaudoConsiderationsText(
  gnss: GnssQualitySummary | undefined,
  vertices: DocumentContext['vertices'] = [],
): string {
  // The result of maySpeakOfSurvey picks the key: a survey without quality data calls for its
  // processing report, while coordinates from no known survey call for one in the field.
  if (!gnss?.hasGnssData) return considerations[maySpeakOfSurvey(vertices) ? 'unmeasured' : 'unsurveyed'];
  // SIGEF's spreadsheets tell how precise each vertex is, and never its solution: that is no measurement to repeat.
  if (gnss.unknownCount > 0 && gnss.alertPoints.length === 0) return considerations.untold;
  // Just "attention" and "critical" have texts under their own names; the other statuses share
  // "usual".
  return considerations[gnss.status === 'attention' || gnss.status === 'critical' ? gnss.status : 'usual'];
}

/** How many vertices were measured by satellite, and what their table shows. */
export function introduceIndicators(gnss: GnssQualitySummary): string {
  const { totalPoints } = gnss;
  // Points without GNSS data still count in totalPoints, so they are taken off: 20 points with 5
  // unmeasured leave 15, and the text reads "15 dos 20 vértices".
  const measuredCount = totalPoints - countUnmeasured(gnss);
  const isWhole = measuredCount === totalPoints;
  const measured = isWhole
    ? 'O levantamento foi executado por posicionamento por satélite (GNSS).'
    : `Dados de posicionamento por satélite (GNSS) acompanham ${measuredCount} dos ${totalPoints} vértices.`;
  // The closing words on the type of solution follow a comma, so both answers of
  // describeUsualSolution are clauses without a capital or a full stop.
  return `${measured} A tabela a seguir consolida os indicadores de qualidade posicional dos vértices${isWhole ? '' : ' com esses dados'}, ${describeUsualSolution(gnss)}.`;
}

function describeUsualSolution(gnss: GnssQualitySummary): string {
  const { fixedCount, floatCount, autonomousCount, unknownCount } = gnss;
  // Unknown has to exceed each known type by itself: 6 unknown against 5 fixed and 4 float means
  // no type is named, although 9 are known in all.
  return unknownCount > Math.max(fixedCount, floatCount, autonomousCount)
    ? 'sem que o arquivo de origem informe o tipo de solução'
    : `predominando soluções do tipo ${nameUsualSolution(gnss)}`;
}

function nameUsualSolution({ fixedCount, floatCount, autonomousCount }: GnssQualitySummary): string {
  // With >= on both sides a tie favours fixed over float, and float over autonomous, so exactly
  // one name comes out.
  if (fixedCount >= floatCount && fixedCount >= autonomousCount) return 'Fixo';
  return floatCount >= autonomousCount ? 'Float' : 'Autônomo';
}
