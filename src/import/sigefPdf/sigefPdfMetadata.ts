import { squareMetresPerHectare } from '../../core/format/format';
import type { PropertyInfo, SigefData } from '../../core/records';
import { parseLocaleNumber } from '../rawPoints';

/** What the heading of a memorial says of the parcel. */
export interface SigefMetadata {
  /** Absent when the page has no such heading. */
  prefilledInfo?: Partial<PropertyInfo>;
  importedSigef: Partial<SigefData>;
}

/** How a heading calls its values, several of which may stand on one line. */
const labels = {
  nomeImovel: 'Denomina[çc][ãa]o',
  nature: 'Natureza da [ÁA]rea',
  proprietario: 'Propriet[áa]rio\\s*(?:\\(a\\))?',
  ownerId: '(?:CPF(?:/CNPJ)?|CNPJ)',
  matricula: 'Matr[íi]cula do im[óo]vel',
  codigoIncra: 'C[óo]digo INCRA/SNCR',
  tecnico: 'Respons[áa]vel T[ée]cnico\\s*(?:\\(a\\))?',
  tituloTecnico: 'Forma[çc][ãa]o',
  crea: 'Conselho Profissional',
  credential: 'C[óo]digo de credenciamento',
  art: 'Documento de RT',
  municipality: 'Munic[íi]pio/UF',
  registry: 'Cart[óo]rio\\s*\\(CNS\\)',
  area: '[ÁA]rea\\s*\\([^)]{0,60}\\)',
  coordinates: 'Coordenadas',
  perimeter: 'Per[íi]metro\\s*(?:\\([^)]{0,60}\\))?',
};

const anyLabel = `(?:${Object.values(labels).join('|')})\\s*:`;

/** What stands behind a label, up to the next one. */
const valueBehind = (label: keyof typeof labels) =>
  new RegExp(`${labels[label]}\\s*:(.*?)(?:(?<!\\p{L})${anyLabel}|$)`, 'iu');

/** The fields of a property whose values are taken as they stand. */
const plainFields = [
  'nomeImovel',
  'proprietario',
  'matricula',
  'codigoIncra',
  'tecnico',
  'tituloTecnico',
  'crea',
  'art',
] as const;

/** The number ends the line; a name can follow it only on other lines. */
const lastOwnerId = new RegExp(`${labels.ownerId}\\s*:\\s*(\\S+(?: \\S+)?)$`, 'i');

const areaFormat = new Intl.NumberFormat('pt-BR', { useGrouping: false, maximumFractionDigits: 4 });

export function readSigefMetadata(lines: readonly { text: string }[]): SigefMetadata {
  const find = (pattern: RegExp) => {
    for (const { text } of lines) {
      const value = pattern.exec(text)?.[1]?.trim();
      if (value) return value;
    }
    return undefined;
  };
  const read = (label: keyof typeof labels) => find(valueBehind(label));
  const found: Partial<PropertyInfo> = {
    ...Object.fromEntries(plainFields.map((field) => [field, read(field)])),
    cpfCnpj: find(lastOwnerId) ?? read('ownerId'),
    ...splitMunicipioUf(read('municipality')),
    areaDeclared: parseDeclaredArea(read('area')),
  };
  const filled = Object.entries(found).filter(([, value]) => value);
  const cns = /\d{2}\.?\d{3}-?\d/.exec(read('registry') ?? '')?.[0];
  return {
    prefilledInfo: filled.length > 0 ? Object.fromEntries(filled) : undefined,
    importedSigef: { cns, sncr: found.codigoIncra },
  };
}

/** "Rio Verde - GO" or "Rio Verde/GO"; of several municipalities the first. */
function splitMunicipioUf(value = ''): Pick<Partial<PropertyInfo>, 'municipio' | 'uf'> {
  const match = /^(.*?)\s*[-/]\s*([A-Z]{2})(?:[\s,;]|$)/i.exec(value);
  return match ? { municipio: match[1], uf: match[2]?.toUpperCase() } : { municipio: value };
}

/** Square metres as text. */
function parseDeclaredArea(value = ''): string | undefined {
  const match = /([+-]?\d(?:[\d.,]*\d)?)\s*(ha\b)?/i.exec(value);
  const area = parseLocaleNumber(match?.[1]) * (match?.[2] ? squareMetresPerHectare : 1);
  return area >= 0 ? areaFormat.format(area) : undefined;
}
