import { dropRepeated } from '../../core/dropRepeated';
import { serviceUrl } from '../../platform/settings';
import { cachedDossierFetch, type DossierFetchResult, fetchServiceJson } from '../dossierCache';
import type { LatLonBounds } from '../farmGeometry';

/** A mining process registered with ANM that touches the farm's box. */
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
}

export const anmPhasePlainTexts: Readonly<Record<string, string>> = {
  'REQUERIMENTO DE PESQUISA': 'Alguém PEDIU para pesquisar minério aqui',
  'AUTORIZAÇÃO DE PESQUISA': 'Pesquisa mineral AUTORIZADA',
  'DIREITO DE REQUERER A LAVRA': 'Pesquisa concluída — pode pedir extração',
  'REQUERIMENTO DE LAVRA': 'Pedido de EXTRAÇÃO em análise',
  'CONCESSÃO DE LAVRA': 'EXTRAÇÃO AUTORIZADA (lavra ativa)',
  'REQUERIMENTO DE LAVRA GARIMPEIRA': 'Pedido de garimpo em análise',
  'LAVRA GARIMPEIRA': 'GARIMPO autorizado',
  'REQUERIMENTO DE LICENCIAMENTO': 'Pedido de licenciamento em análise',
  LICENCIAMENTO: 'Licenciamento mineral ativo',
  'REQUERIMENTO DE REGISTRO DE EXTRAÇÃO': 'Pedido de registro de extração',
  'REGISTRO DE EXTRAÇÃO': 'Extração registrada (uso em obra pública)',
  'APTO PARA DISPONIBILIDADE': 'Área liberada para novos pedidos',
  DISPONIBILIDADE: 'Área em oferta pública da ANM',
};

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

export function mineralFamily(substance: string): string {
  const upper = substance.toUpperCase();
  const known = mineralFamilies.find(([fragment]) => fragment.test(upper))?.[1];
  const text = substance.trim();
  return known ?? text.charAt(0).toUpperCase() + text.slice(1).toLowerCase();
}

/** With its year, which the service writes into some numbers already. */
export function nameMiningProcess({ processo, ano }: MiningProcess): string {
  return ano === null || processo.endsWith(`/${ano}`) ? processo : `${processo}/${ano}`;
}

interface MiningAnswer {
  error?: unknown;
  features?: { attributes?: Record<string, unknown> }[];
}

/** The service answers with its table's own letters, whatever those of the question. */
function readProcess(attributes: Record<string, unknown> = {}): MiningProcess {
  const read = (name: string) => attributes[name] ?? attributes[name.toLowerCase()];
  const fase = String(read('FASE') ?? '')
    .toUpperCase()
    .trim();
  const substancia = String(read('SUBS') || 'Não informada');
  const numberOrNull = (value: unknown) =>
    typeof value === 'number' && Number.isFinite(value) ? value : null;
  return {
    processo: String(read('PROCESSO') || '—'),
    ano: numberOrNull(read('ANO')),
    fase,
    faseLeigo: anmPhasePlainTexts[fase] ?? fase,
    substancia,
    familia: mineralFamily(substancia),
    titular: String(read('NOME') || '—'),
    areaHa: numberOrNull(read('AREA_HA')),
    uso: String(read('USO') ?? ''),
  };
}

export function fetchMiningProcesses(box: LatLonBounds): Promise<DossierFetchResult<MiningProcess[]> | null> {
  const corners = [box.minLon, box.minLat, box.maxLon, box.maxLat];
  return cachedDossierFetch('anm', corners.map((degrees) => degrees.toFixed(3)).join(), async () => {
    const query = new URLSearchParams({
      geometry: corners.join(),
      geometryType: 'esriGeometryEnvelope',
      inSR: '4674',
      spatialRel: 'esriSpatialRelIntersects',
      outFields: 'PROCESSO,ANO,AREA_HA,FASE,ULT_EVENTO,NOME,SUBS,USO,UF',
      returnGeometry: 'false',
      where: '1=1',
      f: 'json',
    });
    const path = '/arcgis/rest/services/SIGMINE/dados_anm/FeatureServer/0/query';
    const answer = await fetchServiceJson<MiningAnswer>(`${serviceUrl('anm', path)}?${query}`);
    // Only an empty list says that there is none.
    if (answer.error || !Array.isArray(answer.features)) throw new Error('ANM answers an error.');
    return dropRepeated(answer.features.map(({ attributes }) => readProcess(attributes)));
  });
}
