/*
 * Runs a fixed list of checks over a property's vertices, polygon and form texts and turns the
 * results into a score, a status and three lists. diagnoseProject passes the same input to each
 * check in turn; a check returns one finding, or undefined when it has nothing to say. The helpers
 * for errors, warnings and approvals attach a penalty, which is summed, taken from 100 and then
 * dropped from the items. The checks change no shared state, but some stay silent where another
 * one already reports the cause: close vertices give way to repeated ones, and the declared area
 * gives way to a tiny computed one.
 */
import { readDeclaredArea } from '../core/declaredArea';
import { countOf, formatArea, formatDecimal, formatDistance, replaceZoneWithFuso } from '../core/format';
import { boxAround, visitMeetingBoxes } from '../core/geometry/meetingBoxes';
import {
  autonomousSolution,
  isBaseStation,
  isFixedSolution,
  isFloatSolution,
  pointHasGnssData,
} from '../core/gnssSolution';
import type {
  CompanyInfo,
  ConfrontanteList,
  MemorialModel,
  PropertyInfo,
  SurveyPoint,
} from '../core/records';
import { computeSideDistance, findShortSide } from '../core/ringGeometry';
import {
  describeVertexSources,
  isHeightKnown,
  listVertexSources,
  maySpeakOfSurvey,
} from '../core/vertexSources';
import { computeValueStats, gnssLimits } from './gnssQuality';

/**
 * The checks only read from it. `polygon` may be null, and the checks of segments, area and
 * declared area then return nothing.
 */
export interface DiagnosisInput {
  vertices: readonly SurveyPoint[];
  polygon: MemorialModel | null;
  propertyInfo: PropertyInfo;
  companyInfo: CompanyInfo;
  confrontantes: ConfrontanteList;
  coordSystem: string;
  /** Whether nobody named the zone in `coordSystem`. */
  isZoneGuessed: boolean | undefined;
}

export type DiagnosisSeverity = 'error' | 'warning' | 'ok';

/**
 * The ids differ between checks and a check returns at most one finding, so an id occurs at most
 * once in a report. The altitude warnings can share 'missing-altitude' because only one of them is
 * returned.
 */
export interface DiagnosisItem {
  id: string;
  severity: DiagnosisSeverity;
  title: string;
  detail: string;
  /** The step on which an error is corrected. */
  mendAt?: 'property-info' | 'order-vertices';
}

export type DiagnosisStatus = 'ready' | 'attention' | 'fix';

export interface DiagnosisReport {
  /** 0 to 100. */
  score: number;
  /**
   * Follows from the score alone, not from whether `errors` is empty.
   */
  status: DiagnosisStatus;
  errors: DiagnosisItem[];
  warnings: DiagnosisItem[];
  approved: DiagnosisItem[];
  /** What it means when nothing is wrong. */
  clearance: string;
}

/**
 * Carries the penalty only as far as the sum in diagnoseProject; the items of the report come
 * without it.
 */
interface Finding extends DiagnosisItem {
  /** What the score loses. */
  penalty: number;
}

/**
 * Below 1 mm two neighbouring vertices count as the same point, which is an error. From there up
 * to half a metre a side is merely suspicious.
 */
const identicalDistanceM = 0.001;
const suspiciousDistanceM = 0.5;
/**
 * Built from the constant so that the messages follow the threshold when it changes.
 */
const suspiciousDistance = `${formatDecimal(suspiciousDistanceM, 1)} m`;
const suspiciousAreaM2 = 1;

/** In the order in which the findings are shown. */
const checks: readonly ((input: DiagnosisInput) => Finding | undefined)[] = [
  checkVertexCount,
  checkRepeatedVertices,
  checkCoordinates,
  checkSurvey,
  checkAltitudes,
  checkSegmentLengths,
  checkCloseVertices,
  checkArea,
  checkDeclaredArea,
  checkPropertyName,
  checkOwner,
  checkMatricula,
  checkTechnician,
  checkCoordinateSystem,
  checkConfrontantes,
  checkVisualIdentity,
  checkGnssQuality,
];

/** The automatic review before the export. It advises and blocks nothing. */
export function diagnoseProject(input: DiagnosisInput): DiagnosisReport {
  // Checks that returned undefined drop out before `penalty` is read. Filtering keeps the order of
  // `checks`, so it is also the order within each severity.
  const findings = checks.map((check) => check(input)).filter((finding) => finding !== undefined);
  const penalties = findings.reduce((sum, { penalty }) => sum + penalty, 0);
  // Clamped because the penalties can add up to more than 100. A missing property name, owner and
  // technician cost 10 each, so 100 - 30 gives 70.
  const score = Math.max(0, Math.round(100 - penalties));
  // Destructuring takes `penalty` out, so that the weight does not reach the lists of the report.
  const withSeverity = (wanted: DiagnosisSeverity): DiagnosisItem[] =>
    findings.filter(({ severity }) => severity === wanted).map(({ penalty, ...item }) => item);
  // Both limits belong to the better status: 80 is 'ready' and 79 'attention', 50 is 'attention'
  // and 49 'fix'. One missing owner leaves 90, hence 'ready' with the error still listed. The
  // clearance speaks of everything being verified only if at least one vertex has a positive
  // `hrms`.
  return {
    score,
    status: score >= 80 ? 'ready' : score >= 50 ? 'attention' : 'fix',
    errors: withSeverity('error'),
    warnings: withSeverity('warning'),
    approved: withSeverity('ok'),
    clearance: input.vertices.some(({ hrms }) => hrms > 0)
      ? 'Tudo verificado e aprovado.'
      : 'Nada a corrigir. A precisão da medição não foi verificada: o levantamento não a informa.',
  };
}

function error(
  id: string,
  penalty: number,
  title: string,
  detail: string,
  mendAt?: DiagnosisItem['mendAt'],
): Finding {
  // Spreading undefined adds nothing, so an error without a step has no `mendAt` key at all rather
  // than an undefined one.
  return { id, severity: 'error', penalty, title, detail, ...(mendAt && { mendAt }) };
}

function warning(id: string, penalty: number, title: string, detail: string): Finding {
  return { id, severity: 'warning', penalty, title, detail };
}

/**
 * The penalty of 0 lets approvals go through the same sum as the other findings without touching
 * the score.
 */
function approved(id: string, title: string, detail: string): Finding {
  return { id, severity: 'ok', penalty: 0, title, detail };
}

/**
 * Gives a finding for every count, zero included. The approved title needs no singular, because it
 * is reached only from 3 vertices up.
 */
function checkVertexCount({ vertices: { length } }: DiagnosisInput): Finding {
  return length < 3
    ? error(
        'too-few-vertices',
        25,
        'Perímetro incompleto',
        `Apenas ${countOf(length, 'vértice selecionado', 'vértices selecionados')}. São necessários pelo menos 3 para fechar o polígono.`,
      )
    : approved(
        'vertices-ok',
        `${length} vértices selecionados`,
        'Quantidade suficiente para fechar o polígono.',
      );
}

/**
 * Any result from 0 up counts as a side found. checkRepeatedVertices and checkCloseVertices share
 * this test, so the second is silent wherever the first reports.
 */
const hasRepeatedVertices = (vertices: readonly SurveyPoint[]) =>
  findShortSide(vertices, identicalDistanceM) >= 0;

function checkRepeatedVertices({ vertices }: DiagnosisInput): Finding | undefined {
  if (!hasRepeatedVertices(vertices)) return undefined;
  // The side between the two vertices is also shorter than half a metre, so checkSegmentLengths
  // adds its own 8 to these 15 and a project that is otherwise complete falls to 77.
  return error(
    'duplicate-points',
    15,
    'Vértices duplicados detectados',
    'Dois vértices consecutivos são praticamente idênticos. Remova a duplicata na etapa de ordenação.',
    'order-vertices',
  );
}

function checkCoordinates({ vertices }: DiagnosisInput): Finding | undefined {
  // Zero is suspect only in both coordinates at once: (0, 100) passes and (0, 0) does not. NaN and
  // the infinities fail in either one.
  const isInvalid = ({ e, n }: SurveyPoint) =>
    !Number.isFinite(e) || !Number.isFinite(n) || (e === 0 && n === 0);
  if (!vertices.some(isInvalid)) return undefined;
  return error(
    'invalid-coords',
    20,
    'Coordenadas inválidas nos vértices',
    'Um ou mais vértices têm coordenadas zeradas ou inválidas. Verifique os dados importados.',
  );
}

/** A sound ring may still be ground that nobody surveyed. */
function checkSurvey({ vertices, polygon }: DiagnosisInput): Finding | undefined {
  // A survey of its own earns no approved entry here, only silence.
  if (maySpeakOfSurvey(vertices)) return undefined;
  const names = polygon?.segments.map(({ fromLabel }) => fromLabel);
  // Asks about each vertex by itself, whereas the check above judges the list together. If all are
  // walked the title says 'Perímetro'; if measured and walked ones alternate it says 'Parte dos
  // vértices'.
  const isWhole = vertices.every((vertex) => !maySpeakOfSurvey([vertex]));
  // One traced or walked vertex is enough for the penalty of 25 and the added sentence about
  // measured vertices. Other sources, such as 'registry' or 'divided', cost 8.
  const isToBeMeasured = listVertexSources(vertices).some(
    (source) => source === 'traced' || source === 'walked',
  );
  return warning(
    'no-survey',
    isToBeMeasured ? 25 : 8,
    `${isWhole ? 'Perímetro' : 'Parte dos vértices'} sem levantamento topográfico próprio`,
    `Coordenadas ${describeVertexSources(vertices, names)}.${isToBeMeasured ? ' Cartório e INCRA pedem vértices medidos.' : ''}`,
  );
}

function checkAltitudes({ vertices }: DiagnosisInput): Finding | undefined {
  // An empty list would otherwise have a known count of 0 and be reported as lacking altitudes,
  // although it has no vertex to lack one.
  if (vertices.length === 0) return undefined;
  const knownCount = vertices.filter(isHeightKnown).length;
  if (knownCount === 0) {
    return warning(
      'missing-altitude',
      5,
      'Altitude não disponível',
      'Nenhum vértice possui cota altimétrica. O memorial será gerado sem informação de altitude.',
    );
  }
  // Must follow the case above: here at least one height is known, so the zeros are not simply a
  // sign that nothing was recorded.
  if (vertices.every(({ h }) => h === 0)) {
    return warning(
      'missing-altitude',
      5,
      'Altitude 0,000 m em todos os vértices',
      'Os documentos trazem a altitude como o arquivo a informa. Confira se ela foi medida.',
    );
  }
  // Four vertices with three known heights give 4 - 3 = 1, so the title counts one vertex. The
  // penalty stays 5 however many heights are missing.
  return knownCount < vertices.length
    ? warning(
        'missing-altitude',
        5,
        `${countOf(vertices.length - knownCount, 'vértice')} sem altitude`,
        'Nos documentos, um traço fica no lugar da altitude que falta. O SIGEF pede a de todos os vértices.',
      )
    : approved('altitude-ok', 'Altitude registrada nos vértices', 'Os vértices possuem cotas altimétricas.');
}

function checkSegmentLengths({ polygon }: DiagnosisInput): Finding | undefined {
  // Covers both a null polygon and one without segments, which would otherwise be approved because
  // none of its segments is short.
  if (!polygon?.segments.length) return undefined;
  // Strictly below, so a side of exactly 0.5 m passes. The count only enters the text: ten short
  // sides cost the same 8 as one.
  const short = polygon.segments.filter(({ distance }) => distance < suspiciousDistanceM).length;
  return short > 0
    ? warning(
        'short-segment',
        8,
        countOf(short, 'segmento muito curto', 'segmentos muito curtos'),
        `${countOf(short, 'segmento')} com menos de ${suspiciousDistance}. Pode haver erro de campo ou vértice desnecessário.`,
      )
    : approved(
        'segments-ok',
        'Comprimentos de segmento normais',
        'Nenhum segmento anormalmente curto detectado.',
      );
}

/**
 * Not for neighbours on the ring, whose side is reported as too short, nor where repeated vertices are reported
 * already.
 */
function checkCloseVertices({ vertices }: DiagnosisInput): Finding | undefined {
  // Fewer than three vertices have no pair that is not adjacent.
  if (vertices.length < 3 || hasRepeatedVertices(vertices)) return undefined;
  // The boxes narrow down the pairs, so the distance is not computed for every two vertices. It
  // still has to decide, because boxes can meet while their points lie more than half a metre
  // apart.
  const isClose = visitMeetingBoxes(
    vertices.map((vertex) => boxAround(vertex, vertex, suspiciousDistanceM)),
    (i, j) => {
      // Relies on i < j. With four vertices the pairs 0-1, 1-2, 2-3 and, across the closing side,
      // 0-3 are skipped, which leaves 0-2 and 1-3 to be measured.
      const areNeighbours = j === i + 1 || (i === 0 && j === vertices.length - 1);
      return !areNeighbours && computeSideDistance(vertices[i]!, vertices[j]!) < suspiciousDistanceM;
    },
  );
  if (!isClose) return undefined;
  return warning(
    'points-too-close',
    8,
    'Vértices não adjacentes muito próximos',
    `Dois vértices não consecutivos estão a menos de ${suspiciousDistance} — possível erro de levantamento de campo.`,
  );
}

function checkArea({ polygon }: DiagnosisInput): Finding | undefined {
  if (!polygon) return undefined;
  const { area, perimeter } = polygon;
  // Four decimals keep a tiny area visible: 0.004 m² would read as zero with two.
  return area < suspiciousAreaM2
    ? warning(
        'suspicious-area',
        10,
        'Área do polígono muito pequena',
        `Área calculada: ${formatDecimal(area, 4)} m². Verifique se os vértices estão na ordem correta.`,
      )
    : approved(
        'area-ok',
        'Área e perímetro calculados',
        `Área: ${formatArea(area)} | Perímetro: ${formatDistance(perimeter)}`,
      );
}

/** Above a twentieth, a difference between deed and survey has to be explained. */
const largestAreaDifference = 0.05;

function checkDeclaredArea({ polygon, propertyInfo }: DiagnosisInput): Finding | undefined {
  // Against an area of almost nothing the ratio would say nothing useful, and checkArea already
  // warns about it.
  if (!polygon || polygon.area < suspiciousAreaM2) return undefined;
  const declared = readDeclaredArea(propertyInfo.areaDeclared, polygon.area);
  // Leaves out a text that gave no area as well as an area of 0, by which the next line would
  // divide.
  if (!declared?.squareMetres) return undefined;
  // Relative to the declared area: 10,000 m² computed against 8,000 m² declared gives 1.25 - 1 =
  // 0.25, shown as +25,00 %. A negative value means that the survey found less than was declared.
  const difference = polygon.area / declared.squareMetres - 1;
  const percent = `${difference < 0 ? '−' : '+'}${formatDecimal(Math.abs(100 * difference), 2)} %`;
  const detail = `Declarada: ${declared.text} · Calculada: ${formatArea(polygon.area)} · Diferença: ${percent}`;
  // The size of the difference counts, not its direction. 9,800 m² declared against 10,000 m²
  // computed differs by about 2 % and is approved, with the same detail text as a warning would
  // have.
  return Math.abs(difference) > largestAreaDifference
    ? warning('declared-area', 8, 'Área calculada difere da declarada', detail)
    : approved('declared-area-ok', 'Área declarada × calculada', detail);
}

function checkPropertyName({ propertyInfo }: DiagnosisInput): Finding {
  // Trimmed first, so a name made of spaces counts as missing and outer blanks do not appear in
  // the detail. The owner, matrícula and technician below are read the same way.
  const name = propertyInfo.nomeImovel.trim();
  return name
    ? approved('property-name-ok', 'Nome do imóvel informado', `"${name}"`)
    : error(
        'missing-property-name',
        10,
        'Nome do imóvel não informado',
        'Preencha o nome do imóvel na etapa de informações do imóvel.',
        'property-info',
      );
}

function checkOwner({ propertyInfo }: DiagnosisInput): Finding {
  const owner = propertyInfo.proprietario.trim();
  return owner
    ? approved('owner-ok', 'Proprietário informado', owner)
    : error(
        'missing-owner',
        10,
        'Proprietário não informado',
        'Informe o nome do proprietário na etapa de informações do imóvel.',
        'property-info',
      );
}

function checkMatricula({ propertyInfo }: DiagnosisInput): Finding {
  const matricula = propertyInfo.matricula.trim();
  // Only a warning, at 5 instead of the 10 for a missing name, owner or technician, and it names
  // no step to go to.
  return matricula
    ? approved('matricula-ok', 'Matrícula informada', matricula)
    : warning(
        'missing-matricula',
        5,
        'Matrícula não informada',
        'A matrícula é recomendada para documentos com validade legal.',
      );
}

function checkTechnician({ propertyInfo }: DiagnosisInput): Finding {
  const technician = propertyInfo.tecnico.trim();
  return technician
    ? approved('technician-ok', 'Responsável técnico informado', technician)
    : error(
        'missing-technician',
        10,
        'Responsável técnico não informado',
        'Informe o responsável técnico na etapa de informações do imóvel.',
        'property-info',
      );
}

function checkCoordinateSystem({ coordSystem, isZoneGuessed }: DiagnosisInput): Finding {
  const system = coordSystem.trim();
  // Needs a system text as well: a blank one falls through to the missing case, even if the zone
  // was guessed. An undefined flag counts as not guessed.
  if (system && isZoneGuessed) {
    return warning(
      'guessed-zone',
      8,
      'Fuso UTM não confirmado',
      `${replaceZoneWithFuso(system)}: nem o arquivo nem você informaram o fuso. Confirme-o ou escolha o certo na lista de pontos.`,
    );
  }
  return system
    ? approved('coordsystem-ok', 'Sistema de coordenadas identificado', replaceZoneWithFuso(system))
    : warning(
        'missing-coordsystem',
        8,
        'Sistema de coordenadas não identificado',
        'O sistema será omitido do memorial. Verifique a origem do arquivo importado.',
      );
}

function checkConfrontantes({ confrontantes }: DiagnosisInput): Finding | undefined {
  // An empty list says nothing about the sides, and without this line it would be approved as
  // complete, since no entry is blank.
  if (confrontantes.length === 0) return undefined;
  // Texts made of spaces count as blank: '', ' ', 'x', 'x' gives 2.
  const blank = confrontantes.filter((text) => !text.trim()).length;
  return blank > 0
    ? warning(
        'empty-confrontantes',
        5,
        `${countOf(blank, 'confrontante')} sem denominação`,
        `${countOf(blank, 'lado')} do polígono sem confrontante identificado. Preencha na etapa de confrontantes.`,
      )
    : approved(
        'confrontantes-ok',
        'Confrontantes completos',
        'Todos os lados do polígono têm confrontante identificado.',
      );
}

function checkVisualIdentity({ companyInfo }: DiagnosisInput): Finding | undefined {
  if (!companyInfo.usarLogoNosDocumentos) return undefined;
  const name = companyInfo.nomeEmpresa.trim();
  // Either a name or a logo is enough. The fallback text stands in when only the logo is set.
  return name || companyInfo.logoDataUrl
    ? approved('white-label-ok', 'Identidade visual configurada', name || '(logo sem texto)')
    : warning(
        'white-label-incomplete',
        5,
        'Identidade visual ativa sem configuração',
        'O uso de identidade visual está ativo, mas nenhum logo ou nome de empresa foi configurado.',
      );
}

/** Judges by rules of its own: a vertical precision alone is no quality record here, and unknown solutions pass. */
function checkGnssQuality({ vertices }: DiagnosisInput): Finding | undefined {
  // Base stations are left out before anything is counted, so they affect neither the means nor
  // the 'x de y pontos' text.
  const ofPerimeter = vertices.filter((vertex) => !isBaseStation(vertex));
  const measured = ofPerimeter
    .filter(pointHasGnssData)
    .filter(
      (vertex) => vertex.pdop > 0 || vertex.hrms > 0 || isFixedSolution(vertex) || isFloatSolution(vertex),
    );
  // Ground that may not be called a survey gets no entry here, because checkSurvey already reports
  // it. A survey without quality data is approved, at no cost.
  if (measured.length === 0) {
    if (!maySpeakOfSurvey(vertices)) return undefined;
    return approved(
      'gnss-unknown',
      'Dados GNSS não disponíveis',
      'O levantamento não traz dados de qualidade GNSS.',
    );
  }
  // Weak means float or autonomous. The other solutions that are not fixed are counted as
  // unstated: of five points with three fixed, one float and one unknown, two are not fixed, one
  // of them is weak, so one remains.
  const weak = measured.filter(
    (vertex) => isFloatSolution(vertex) || vertex.solution === autonomousSolution,
  ).length;
  // SIGEF spreadsheets state the precision but not the solution.
  const unstated = measured.filter((vertex) => !isFixedSolution(vertex)).length - weak;
  // For both means 0 stands for "no value", so it exceeds no limit and is left out of the facts or
  // replaced by a text.
  const pdop = averagePositive(measured.map((vertex) => vertex.pdop));
  const hrms = averagePositive(measured.map((vertex) => vertex.hrms));
  const hrmsText = `${formatDecimal(hrms * 100, 1)} cm`;
  // Each entry is a text or false, and the filter keeps the texts. The limits are exclusive: a
  // mean exactly at the limit is no problem.
  const problems = [
    weak > 0 && `${countOf(weak, 'ponto')} sem solução Fixo`,
    pdop > gnssLimits.pdop && `PDOP médio elevado: ${formatDecimal(pdop, 1)}`,
    hrms > gnssLimits.hrmsM && `HRMS médio: ${hrmsText}`,
  ].filter(Boolean);
  if (problems.length > 0) {
    // Says how many are weak, because the GNSS analysis calls such a survey good or excellent as a whole.
    const where = problems.length === 1 && weak > 0 ? ` em ${countOf(weak, 'ponto')}` : '';
    // The penalty is 5 for one problem or for three.
    return warning('gnss-quality', 5, `Qualidade GNSS reduzida${where}`, problems.join(' · '));
  }
  const isPrecisionKnown = hrms > 0;
  const isWhole = measured.length === ofPerimeter.length;
  // Reached only when no point is weak, so if none is unstated either, the measured points are all
  // fixed and the text may say so.
  const facts = [
    unstated > 0
      ? `Solução não informada em ${countOf(unstated, 'ponto')}`
      : `${isWhole ? 'Todos os pontos' : `${measured.length} de ${ofPerimeter.length} pontos`} com solução Fixo`,
    pdop > 0 && `PDOP: ${formatDecimal(pdop, 1)}`,
    isPrecisionKnown ? `HRMS: ${hrmsText}` : 'HRMS não informado',
  ].filter(Boolean);
  return approved(
    'gnss-fixed',
    isPrecisionKnown ? 'Qualidade GNSS boa' : 'Precisão GNSS não informada',
    facts.join(' | '),
  );
}

/**
 * Zeros mark values that were not given and would pull the mean down: 0.03, 0 and 0.01 average
 * 0.02 here, not 0.013. If nothing is positive the result is 0.
 */
function averagePositive(values: readonly number[]): number {
  return computeValueStats(values.filter((value) => value > 0))?.avg ?? 0;
}
