/*
 * Builds the end of a letter as pdfmake content: closing words, declaration, place and date, then
 * the places to sign. Owners' names and numbers arrive as plain text and are first split into
 * requesters, which the block then sets above the technician's columns. Colours come in as tokens
 * and the outer border as a table layout, so nothing here depends on a theme directly. No state is
 * kept between calls.
 */
import type { Content, CustomTableLayout, TableCell } from 'pdfmake/interfaces';
import { splitEvery } from '../../core/lists';
import { rule } from '../../print/blocks';
import { codeRuns, wrapLongWords } from '../../print/measureText';
import type { SignatureImages } from '../../print/reportFacts';
import { buildSignatureColumns } from '../../print/signatureColumns';
import { type DocumentKitTokens, documentKitTypeScale as type } from './requerimentoBlocks';

export interface DocumentSignatureFacts extends SignatureImages {
  fecho: string;
  declaration: string;
  localData: string;
  rtInformed: boolean;
  /** Or what stands in for a missing name. */
  rtName: string;
  rtTitle: string;
  creaArt: string[];
  empresa: string;
  /** Who ask, and so sign first; empty where nobody does. */
  requesters: readonly Requester[];
}

export interface Requester {
  name: string;
  cpfCnpj: string;
}

/** Several owners are written with semicolons between them: each has a line to sign, beside the own number if all have one. */
export function listRequesters(owners: string, numbers: string): Requester[] {
  const names = listNames(owners);
  const cpfCnpjs = listNames(numbers);
  // A lone owner keeps the numbers text whole, so '1; 2' prints as it stands. Empty owners still
  // give one requester with an empty name, not an empty list. With three names and two numbers
  // nobody gets a number, as position could not tell whose is missing.
  if (names.length < 2) return [{ name: owners.trim(), cpfCnpj: numbers.trim() }];
  return names.map((name, i) => ({
    name,
    cpfCnpj: (cpfCnpjs.length === names.length && cpfCnpjs[i]) || '',
  }));
}

/**
 * Empty parts drop out before counting: 'A;;B;' is two names, and '1;;3' is two numbers.
 */
const listNames = (text: string) =>
  text
    .split(';')
    .map((name) => name.trim())
    .filter(Boolean);

/** The end of the letter, from its closing words to the places to sign. */
export function buildSignatureBlock(
  facts: DocumentSignatureFacts,
  tokens: DocumentKitTokens,
  frame: CustomTableLayout,
): Content {
  const content: TableCell = {
    margin: [14, 13, 14, 14],
    stack: [
      { text: facts.fecho, style: 'para', margin: [0, 0, 0, 12] },
      { text: codeRuns(facts.declaration), style: 'decl', margin: [0, 0, 0, 12] },
      {
        text: wrapLongWords(facts.localData),
        alignment: 'right',
        color: tokens.ink,
        fontSize: type.body,
        margin: [0, 0, 4, 16],
      },
      ...buildRequesterLines(facts.requesters, tokens),
      buildTechnicianColumns(facts, tokens),
    ],
  };
  // A table of one cell, so that the layout's border runs round the whole stack.
  return { margin: [0, 8, 0, 0], table: { widths: ['*'], body: [[content]] }, layout: frame };
}

function buildTechnicianColumns(
  facts: DocumentSignatureFacts,
  { accent, ink, muted }: DocumentKitTokens,
): Content {
  // The spread carries the signature images along; the fields after it rename the rest for the
  // columns.
  return buildSignatureColumns(
    {
      ...facts,
      name: facts.rtName,
      isInformed: facts.rtInformed,
      title: facts.rtTitle,
      credentials: facts.creaArt.join('    ·    '),
      company: facts.empresa,
    },
    {
      ink,
      muted,
      signatureFit: [200, 50],
      signingRoom: 40,
      line: { length: 220, color: accent },
      nameSize: 11,
      gap: 12,
      stamp: { fit: [130, 84], frameHeight: 66, frameRadius: 0 },
    },
  );
}

/** One below the other, or two beside each other. */
function buildRequesterLines(requesters: readonly Requester[], tokens: DocumentKitTokens): Content[] {
  const [first, ...more] = requesters;
  // An empty list spreads to nothing in the caller's stack.
  if (!first) return [];
  if (more.length === 0) return [buildRequesterLine(first, 300, tokens)];
  // Three requesters give a row of two and a row of one. Two lines of 200 and the gap take 424
  // points, which the frame has to hold.
  return splitEvery(requesters, 2).map((pair) => ({
    columnGap: 24,
    columns: pair.map((requester) => buildRequesterLine(requester, 200, tokens)),
  }));
}

function buildRequesterLine(
  { name, cpfCnpj }: Requester,
  lineLength: number,
  { accent, ink, muted }: DocumentKitTokens,
): Content {
  // An empty number makes the && yield an empty string, so the role ends without a dangling
  // separator.
  const role = `Proprietário(a)/Requerente${cpfCnpj && `    ·    CPF/CNPJ: ${cpfCnpj}`}`;
  return {
    alignment: 'center',
    // Room to sign above the line.
    margin: [0, 34, 0, 26],
    stack: [
      rule(lineLength, 1, accent),
      {
        text: wrapLongWords(name || 'Requerente'),
        bold: true,
        color: ink,
        fontSize: 11,
        margin: [0, 6, 0, 0],
      },
      { text: wrapLongWords(role), color: muted, fontSize: 9 },
    ],
  };
}
