import { isFinitePosition } from '../../core/checks';
import { listPolygons } from '../../core/earth/featureGeometry';
import type { FeatureGeometry, LonLatRing } from '../../core/earth/publicFeature';
import { missingMark } from '../../core/format/formatText';
import { signedRingArea } from '../../core/geometry/ring';
import { dropRepeated } from '../../core/lists';
import { isFiniteNumber } from '../../core/numbers';
import { serviceUrl } from '../../platform/settings';
import type { ChipTone } from '../../print/pulseKit';
import {
  type Asking,
  cachedDossierFetch,
  type DossierFetchResult,
  fetchServiceJson,
  outlineKey,
} from '../dossierCache';
import { isText, listOf, orMissing, orNull, recordOf } from '../recordForms';

/** A mining process registered with ANM that touches the property. */
export interface MiningProcess {
  processo: string;
  ano: number | null;
  fase: string;
  /** The phase in plain words. */
  faseLeigo: string;
  substancia: string;
  familia: string;
  titular: string;
  areaHa: number | null;
  uso: string;
  /** The day of its request, where nothing has come after it. */
  pedidoEm?: string;
  /** The claim's outlines, exact to some metres; older answers lack them. */
  aneis?: LonLatRing[];
  /** It lies in the box around a farm without a known outline, perhaps not on the farm. */
  emVolta?: boolean;
}

export const aroundFarmNote =
  'O contorno exato deste imóvel não está disponível: alguns processos podem ser de vizinhos.';

/** Whether an answer is about the box around a farm: its processes are marked all alike. */
export const isAroundFarm = ([first]: readonly MiningProcess[]): boolean => first?.emVolta === true;

const areRings = listOf(listOf(isFinitePosition));

const isProcess = recordOf<Omit<MiningProcess, 'emVolta'>>({
  processo: isText,
  ano: orNull(isFiniteNumber),
  fase: isText,
  faseLeigo: isText,
  substancia: isText,
  familia: isText,
  titular: isText,
  areaHa: orNull(isFiniteNumber),
  uso: isText,
  pedidoEm: orMissing(isText),
  aneis: orMissing(areRings),
});

/** With its year, which the service writes into some numbers already. */
export function nameMiningProcess({ processo, ano }: MiningProcess): string {
  return ano === null || processo.endsWith(`/${ano}`) ? processo : `${processo}/${ano}`;
}

interface MiningAnswer {
  error?: unknown;
  /** There are more than were sent. */
  exceededTransferLimit?: boolean;
  features?: { attributes?: Record<string, unknown>; geometry?: { rings?: unknown } }[];
}

/** The mining processes that touch the property; null without an answer. */
export function fetchMiningProcesses(
  geometry: FeatureGeometry,
  asking?: Asking,
): Promise<DossierFetchResult<MiningProcess[]> | null> {
  const polygons = listPolygons(geometry);
  return cachedDossierFetch('anm', outlineKey(polygons.flat()), () => askForProcesses(polygons), {
    ...asking,
    isOne: listOf(isProcess),
  });
}

/** Degrees: claims are drawn, not measured. */
const claimTolerance = '0.0001';

async function askForProcesses(polygons: readonly LonLatRing[][]): Promise<MiningProcess[]> {
  const path = '/arcgis/rest/services/SIGMINE/dados_anm/FeatureServer/0/query';
  const answer = await fetchServiceJson<MiningAnswer>(serviceUrl('anm', path), undefined, {
    // An outline is too long for an address.
    method: 'POST',
    body: new URLSearchParams({
      geometry: JSON.stringify({ rings: toServiceRings(polygons), spatialReference: { wkid: 4674 } }),
      geometryType: 'esriGeometryPolygon',
      inSR: '4674',
      spatialRel: 'esriSpatialRelIntersects',
      outFields: 'PROCESSO,ANO,AREA_HA,FASE,ULT_EVENTO,NOME,SUBS,USO,UF',
      returnGeometry: 'true',
      outSR: '4674',
      maxAllowableOffset: claimTolerance,
      where: '1=1',
      f: 'json',
    }),
  });
  return readProcesses(answer);
}

/** The service takes a ring that runs clockwise for an outline, any other for a hole. */
function toServiceRings(polygons: readonly LonLatRing[][]): LonLatRing[] {
  return polygons.flatMap((rings) =>
    rings.map((ring, index) => {
      const isClockwise = signedRingArea(ring.map(([x, y]) => ({ x, y }))) < 0;
      return isClockwise === (index === 0) ? ring : ring.toReversed();
    }),
  );
}

/** Fails unless the answer says what there is: only an empty list says that there is nothing. */
function readProcesses({ error, features, exceededTransferLimit }: MiningAnswer): MiningProcess[] {
  if (error || !Array.isArray(features)) throw new Error('ANM answers an error.');
  if (features.length === 0 && exceededTransferLimit) throw new Error('ANM sends none of some.');
  const processes = dropRepeated(features.map(readProcess));
  if (processes.length > 0 && processes.every(({ processo }) => processo === missingMark)) {
    throw new Error('No mining process has a number.');
  }
  return processes;
}

/** The service answers with its table's own letters, whatever those of the question. */
function readProcess({
  attributes = {},
  geometry,
}: NonNullable<MiningAnswer['features']>[number]): MiningProcess {
  const read = (name: string) => attributes[name] ?? attributes[name.toLowerCase()];
  const fase = String(read('FASE') ?? '')
    .toUpperCase()
    .trim();
  const substancia = String(read('SUBS') || 'Não informada');
  const numberOrNull = (value: unknown) => (isFiniteNumber(value) ? value : null);
  const ano = numberOrNull(read('ANO'));
  const pedidoEm = readRequestDay(String(read('ULT_EVENTO') ?? ''), ano);
  return {
    processo: String(read('PROCESSO') || missingMark),
    ano,
    fase,
    faseLeigo: anmPhasePlainTexts[fase] ?? fase,
    substancia,
    familia: mineralFamily(substancia),
    titular: String(read('NOME') || missingMark),
    areaHa: numberOrNull(read('AREA_HA')),
    uso: String(read('USO') ?? ''),
    ...(pedidoEm && { pedidoEm }),
    ...(areRings(geometry?.rings) && { aneis: geometry.rings }),
  };
}

/** "100 - REQ PESQ/REQUERIMENTO PESQUISA PROTOCOLIZADO EM 12/03/2026" is the first that happens to a process. */
function readRequestDay(lastEvent: string, year: number | null): string | undefined {
  const [, day, month, ofYear] =
    /(?:^100\b|REQUERIMENTO\b).*PROTOCOLIZADO EM (\d\d)\/(\d\d)\/(\d{4})/i.exec(lastEvent) ?? [];
  return ofYear !== undefined && Number(ofYear) === year ? `${ofYear}-${month}-${day}` : undefined;
}

/** The first fragment found in the substance decides. */
const mineralFamilies: [RegExp, string][] = [
  [/OURO/, 'Ouro'],
  [/DIAMANTE/, 'Diamante'],
  [/TIT[ÂA]NIO|ILMENITA|RUTILO/, 'Titânio'],
  [/FERRO/, 'Ferro'],
  [/COBRE/, 'Cobre'],
  [/N[ÍI]QUEL/, 'Níquel'],
  [/MANGAN[ÊE]S/, 'Manganês'],
  [/CASSITERITA|ESTANHO/, 'Estanho'],
  [/AREIA/, 'Areia'],
  [/CASCALHO/, 'Cascalho'],
  [/ARGILA/, 'Argila'],
  [/CALC[ÁA]RIO/, 'Calcário'],
  [/GRANITO/, 'Granito'],
  [/FOSFATO/, 'Fosfato'],
  [/QUARTZO/, 'Quartzo'],
  [/TERRAS RARAS/, 'Terras raras'],
  [/L[ÍI]TIO/, 'Lítio'],
  [/BAUXITA|ALUM[ÍI]NIO/, 'Alumínio'],
];

/** The families that draw prospectors. */
export const highlightedMineralFamilies: readonly string[] = [
  'Ouro',
  'Diamante',
  'Titânio',
  'Terras raras',
  'Lítio',
];

/** What a claimed substance belongs to; one that isn't listed is a family of its own. */
export function mineralFamily(substance: string): string {
  const upper = substance.toUpperCase();
  const known = mineralFamilies.find(([fragment]) => fragment.test(upper))?.[1];
  const text = substance.trim();
  return known ?? text.charAt(0).toUpperCase() + text.slice(1).toLowerCase();
}

interface PhaseTexts {
  plain: string;
  /** On the chip of the printed dossier. */
  short: string;
}

/** The phases of a mining process as ANM calls them, in words that a farmer knows. */
const phases: Readonly<Record<string, PhaseTexts>> = {
  'REQUERIMENTO DE PESQUISA': {
    plain: 'Alguém PEDIU para pesquisar minério aqui',
    short: 'PEDIDO DE PESQUISA',
  },
  'AUTORIZAÇÃO DE PESQUISA': { plain: 'Pesquisa mineral AUTORIZADA', short: 'PESQUISA AUTORIZADA' },
  'DIREITO DE REQUERER A LAVRA': {
    plain: 'Pesquisa concluída — pode pedir extração',
    short: 'PODE PEDIR LAVRA',
  },
  'REQUERIMENTO DE LAVRA': { plain: 'Pedido de EXTRAÇÃO em análise', short: 'PEDIDO DE EXTRAÇÃO' },
  'CONCESSÃO DE LAVRA': { plain: 'EXTRAÇÃO AUTORIZADA (lavra ativa)', short: 'LAVRA ATIVA' },
  'REQUERIMENTO DE LAVRA GARIMPEIRA': { plain: 'Pedido de garimpo em análise', short: 'PEDIDO DE GARIMPO' },
  'LAVRA GARIMPEIRA': { plain: 'GARIMPO autorizado', short: 'GARIMPO ATIVO' },
  'REQUERIMENTO DE LICENCIAMENTO': {
    plain: 'Pedido de licenciamento em análise',
    short: 'PEDIDO DE LICENÇA',
  },
  LICENCIAMENTO: { plain: 'Licenciamento mineral ativo', short: 'LICENCIAMENTO ATIVO' },
  'REQUERIMENTO DE REGISTRO DE EXTRAÇÃO': {
    plain: 'Pedido de registro de extração',
    short: 'PEDIDO DE EXTRAÇÃO',
  },
  'REGISTRO DE EXTRAÇÃO': {
    plain: 'Extração registrada (uso em obra pública)',
    short: 'EXTRAÇÃO REGISTRADA',
  },
  'APTO PARA DISPONIBILIDADE': { plain: 'Área liberada para novos pedidos', short: 'ÁREA LIBERADA' },
  DISPONIBILIDADE: { plain: 'Área em oferta pública da ANM', short: 'EM OFERTA NA ANM' },
};

export const anmPhasePlainTexts: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(phases).map(([phase, { plain }]) => [phase, plain]),
);

const longestLabel = 22;

/** A phase as its chip names it; one that isn't listed keeps the beginning of its name. */
export function anmPhaseShortLabel(phase: string): string {
  const name = phase.toUpperCase().trim();
  return phases[name]?.short ?? name.slice(0, longestLabel);
}

/** Red where the ground may be dug up now, and where prospectors have only asked to. */
export function anmPhaseTone(phase: string): ChipTone {
  const name = phase.toUpperCase();
  if (/CONCESSÃO DE LAVRA|LAVRA GARIMPEIRA/.test(name) || name === 'LICENCIAMENTO') return 'danger';
  return name.includes('DISPONIBILIDADE') ? 'neutro' : 'warn';
}
