/*
 * Finds a parcel's details in the text lines of a SIGEF memorial by their printed Portuguese
 * labels. A pattern is tried on line after line until one yields a value, so a value has to stand
 * on the same line as its label. Municipality and area are then taken apart further, empty results
 * are dropped, and the registry's CNS goes with the INCRA code into a record of its own.
 */
import { squareMetresPerHectare } from '../core/format';
import type { PropertyInfo, SigefData } from '../core/records';
import { parseLocaleNumber } from './parseLocaleNumber';

/** What the heading of a memorial says of the parcel. */
export interface SigefMetadata {
  /** Absent when the page has no such heading. */
  prefilledInfo?: Partial<PropertyInfo>;
  importedSigef: Partial<SigefData>;
}

/**
 * Where two labels share a line, the lazy group ends at the second one: "Denominação: Boa Vista
 * Natureza da Área: Particular" gives "Boa Vista".
 */
const valuePatterns = {
  nomeImovel: /Denomina[çc][ãa]o\s*:(.*?)(?: Natureza da [ÁA]rea\s*:|$)/i,
  proprietario: /Propriet[áa]rio\s*(?:\(a\))?\s*:(.*?)(?: CPF(?:\/CNPJ)?\s*:|$)/i,
  matricula: /Matr[íi]cula do im[óo]vel\s*:(.*?)(?:C[óo]digo INCRA\/SNCR\s*:|$)/i,
  codigoIncra: /C[óo]digo INCRA\/SNCR\s*:(.*)/i,
  tecnico: /Respons[áa]vel T[ée]cnico\s*(?:\(a\))?\s*:(.*)/i,
  tituloTecnico: /Forma[çc][ãa]o\s*:(.*)/i,
  crea: /Conselho Profissional\s*:(.*)/i,
  art: /Documento de RT\s*:(.*)/i,
};
const municipalityPattern = /Munic[íi]pio\/UF\s*:(.*?)(?: Cart[óo]rio\s*\(CNS\)\s*:|$)/i;
const registryPattern = /Cart[óo]rio\s*\(CNS\)\s*:(.*)/i;
const areaPattern = /[ÁA]rea\s*\([^)]{0,60}\)\s*:(.*?)(?: Coordenadas\s*:|$)/i;
/** The number ends the line; a name can follow it only on other lines. */
const ownerIdPattern = /CPF(?:\/CNPJ)?\s*:\s*(\S+(?: \S+)?)$/i;
const looseOwnerIdPattern = /CPF(?:\/CNPJ)?\s*:(.*)/i;

const areaFormat = new Intl.NumberFormat('pt-BR', { useGrouping: false, maximumFractionDigits: 4 });

export function readSigefMetadata(lines: readonly { text: string }[]): SigefMetadata {
  const find = (pattern: RegExp) => {
    for (const { text } of lines) {
      const value = pattern.exec(text)?.[1]?.trim();
      // An empty value counts as not found, so a later line with the same label can still supply
      // it.
      if (value) return value;
    }
    return undefined;
  };
  const found: Partial<PropertyInfo> = {
    ...Object.fromEntries(Object.entries(valuePatterns).map(([field, pattern]) => [field, find(pattern)])),
    cpfCnpj: find(ownerIdPattern) ?? find(looseOwnerIdPattern),
    ...splitMunicipioUf(find(municipalityPattern)),
    areaDeclared: parseDeclaredArea(find(areaPattern)),
  };
  const filled = Object.entries(found).filter(([, value]) => value);
  const cns = /\d{2}\.?\d{3}-?\d/.exec(find(registryPattern) ?? '')?.[0];
  return {
    prefilledInfo: filled.length > 0 ? Object.fromEntries(filled) : undefined,
    importedSigef: { cns, sncr: found.codigoIncra },
  };
}

/** "Rio Verde - GO" or "Rio Verde/GO"; of several municipalities the first. */
function splitMunicipioUf(value = ''): Pick<Partial<PropertyInfo>, 'municipio' | 'uf'> {
  // "Embu-Guaçu - SP" splits only at the second hyphen: the two letters must be followed by a
  // blank, a comma, a semicolon or the end, and "Gu" isn't.
  const match = /^(.*?)\s*[-/]\s*([A-Z]{2})(?:[\s,;]|$)/i.exec(value);
  return match ? { municipio: match[1], uf: match[2]?.toUpperCase() } : { municipio: value };
}

/** Square metres as text. */
function parseDeclaredArea(value = ''): string | undefined {
  const match = /([+-]?\d(?:[\d.,]*\d)?)\s*(ha\b)?/i.exec(value);
  const area = parseLocaleNumber(match?.[1]) * (match?.[2] ? squareMetresPerHectare : 1);
  // NaN fails this test too, so an unreadable area stays absent. "2,5 ha" becomes "25000".
  return area >= 0 ? areaFormat.format(area) : undefined;
}
