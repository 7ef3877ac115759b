/*
 * Collects owner, property and registry codes from the first sheet whose name marks it as the
 * identification sheet. Each field is tied to a fixed cell and to a label pattern. Where all
 * anchor texts match, the fixed cells alone are read; in other layouts the label search goes first
 * and the fixed cell is the fallback. A blank field ends up left out or undefined, not as an empty
 * string.
 */
import {
  type SheetCell,
  sigefIdentificationAnchors,
  sigefIdentificationCells,
} from '../../core/files/sigefSheet';
import type { PropertyInfo, SigefData } from '../../core/records';
import { isIdentificationSheetName, normalizeOdsLabel, type OdsSheet, odsCellText } from './odsSheets';

/**
 * Matched against normalized text, hence capitals without accents. The pattern for the
 * municipality is open at its end, so "Municípios" is a label too.
 */
const identificationLabels = {
  nome: /^NOME$/,
  cpfCnpj: /^CPF(\/CNPJ)?$/,
  denominacao: /^DENOMINACAO$/,
  sncr: /CODIGO DO IMOVEL/,
  cns: /CODIGO DO CARTORIO/,
  matricula: /^MATRICULA$/,
  municipio: /^MUNICIPIO/,
} as const satisfies Record<keyof typeof sigefIdentificationCells, RegExp>;

type IdentificationField = keyof typeof identificationLabels;

const allLabels = Object.values(identificationLabels);

const isLabel = (text: string) =>
  /:\s*$/.test(text) || allLabels.some((label) => label.test(normalizeOdsLabel(text)));

export interface SheetIdentification {
  prefilledInfo?: Partial<PropertyInfo>;
  importedSigef: Partial<SigefData>;
}

/** The property data and SIGEF codes of a spreadsheet's identification sheet. */
export function readIdentificationSheet(sheets: readonly OdsSheet[]): SheetIdentification {
  const sheet = sheets.find(({ name }) => isIdentificationSheetName(name));
  if (!sheet) return { importedSigef: {} };
  const sncr = readField(sheet, 'sncr');
  const values: Partial<PropertyInfo> = {
    proprietario: readField(sheet, 'nome'),
    cpfCnpj: readField(sheet, 'cpfCnpj'),
    nomeImovel: readField(sheet, 'denominacao'),
    codigoIncra: sncr,
    matricula: readField(sheet, 'matricula'),
    ...splitMunicipality(readField(sheet, 'municipio')),
  };
  const filled = Object.entries(values).filter(([, value]) => value);
  return {
    prefilledInfo: filled.length > 0 ? Object.fromEntries(filled) : undefined,
    importedSigef: { cns: readField(sheet, 'cns') || undefined, sncr: sncr || undefined },
  };
}

function readField(sheet: OdsSheet, field: IdentificationField): string {
  const fixedCell = readCell(sheet, sigefIdentificationCells[field]);
  // In the official template a blank cell is a blank field, whatever stands around it.
  if (isOfficialTemplate(sheet)) return fixedCell;
  // A fixed cell that holds a label itself counts as blank, since in a foreign layout that
  // position may belong to anything.
  return findIdentificationValue(sheet, identificationLabels[field]) || (isLabel(fixedCell) ? '' : fixedCell);
}

/** "Cuiabá-MT; Várzea Grande" names its first municipality and, when written so, the state. */
function splitMunicipality(text: string): Pick<PropertyInfo, 'municipio' | 'uf'> {
  const first = text.replace(/[;,\n].*/s, '').trim();
  // The two letters must follow the hyphen directly: "Cuiabá-MT" gives "Cuiabá" and "MT", while
  // "Cuiabá - MT" doesn't match and stays whole, with an empty state.
  const [, municipio = first, uf = ''] = /^(.*)-([a-z]{2})$/is.exec(first) ?? [];
  return { municipio: municipio.trim(), uf: uf.toUpperCase() };
}

function readCell(sheet: OdsSheet, { row, column }: SheetCell): string {
  return odsCellText(sheet.rows.find(({ index }) => index === row)?.cells[column]).trim();
}

const isOfficialTemplate = (sheet: OdsSheet) =>
  sigefIdentificationAnchors.every(
    (anchor) => normalizeOdsLabel(readCell(sheet, anchor)) === normalizeOdsLabel(anchor.text),
  );

/**
 * The value beside a label, else below it. Looking for it ends at the next label: that one's text is not the
 * value of a field left blank.
 */
function findIdentificationValue(sheet: OdsSheet, label: RegExp): string {
  // Array.from also visits holes in the cells, so every column up to the last gets a string and
  // positions stay true.
  const texts = sheet.rows.map(({ cells }) => Array.from(cells, (cell) => odsCellText(cell).trim()));
  for (const [row, cells] of texts.entries()) {
    for (const [column, text] of cells.entries()) {
      if (!text || !label.test(normalizeOdsLabel(text))) continue;
      const beside = cells.slice(column + 1).find(Boolean);
      if (beside && !isLabel(beside)) return beside;
      // Only the next two listed rows are searched, in any column. A row with a label ends this,
      // and the scan goes on to a later match of the same label.
      for (const below of texts.slice(row + 1, row + 3)) {
        if (below.some(isLabel)) break;
        const value = below.find(Boolean);
        if (value) return value;
      }
    }
  }
  return '';
}
