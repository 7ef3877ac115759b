/*
 * Writes the SIGEF memorial as plain text and wraps that same text in an HTML page.
 * `renderMemorialSigefText` demands the required facts first, then joins the lines that one list
 * function per section returns; columns are lined up with blanks, so the result needs a monospaced
 * font. The wording of the coordinate system, the perimeter, the vertex labels and the place and
 * date is exported for the PDF to share.
 */
import type { DocumentContext } from '../core/documentContext';
import {
  escapeMemorialHtml,
  formatArea,
  formatCoordinate,
  formatDeclaredArea,
  formatDistance,
  trimOrEmpty,
} from '../core/format';
import { describePerimeter, joinRuns, usualPerimeterEnding } from '../core/memorialSentences';
import type { SigefData } from '../core/records';
import type { CoordinateSystemInfo } from '../core/utmCoordinates';
import { formatHeight, warnOfUnmeasuredGround } from '../core/vertexSources';
import { findPositioningMethod, requireMemorialSigefReadiness } from './memorialSigefReadiness';

export function formatSigefCoordinateSystem(system: CoordinateSystemInfo): string {
  if (system.projection === 'UTM') {
    // Unknown parts drop out with their commas. Datum "SIRGAS 2000", zone "22S" and meridian -51
    // give "SIRGAS 2000, Projeção UTM, Zona 22S, MC -51°". The meridian is compared with undefined
    // because a plain truth test would drop a zero.
    return [
      system.datum,
      'Projeção UTM',
      system.zoneLabel && `Zona ${system.zoneLabel}`,
      system.meridianoCentral !== undefined && `MC ${system.meridianoCentral}°`,
    ]
      .filter(Boolean)
      .join(', ');
  }
  if (system.projection === 'GEO') {
    return [system.datum, 'Coordenadas Geográficas'].filter(Boolean).join(', ');
  }
  // Other projections print the text as it was given.
  return system.raw;
}

/** One opening sentence and one for each side. */
export function buildPerimeterDescription({ imovel, segments, vertices }: DocumentContext): string[] {
  // The place brings its own leading comma because it is set right behind the property's name.
  // `joinRuns` then flattens the styled runs of each sentence into plain text.
  return describePerimeter(vertices, segments, {
    propertyName: trimOrEmpty(imovel.nomeImovel),
    place: `, Município de ${trimOrEmpty(imovel.municipio)}, Estado de ${trimOrEmpty(imovel.uf)}`,
    // As the neighbours' screen announces for sides left blank; a gap would read as a finished sentence.
    missingNeighbour: '[CONFRONTANTE]',
    ending: usualPerimeterEnding,
  }).map(joinRuns);
}

/** The label a SIGEF memorial prints for a vertex. */
export function getSigefVertexLabel(context: DocumentContext, index: number): string {
  // Segment i starts at vertex i, so its `fromLabel` names that vertex and comes first. `||` also
  // passes over empty labels; with neither label, index 0 prints as "P1".
  return context.segments[index]?.fromLabel || context.vertices[index]?.label || `P${index + 1}`;
}

/** "Place, date." of those that are given; empty when neither is. */
export function formatPlaceAndDate(info: DocumentContext['imovel']): string {
  const parts = [trimOrEmpty(info.localLaudo), trimOrEmpty(info.dataLaudo)].filter(Boolean);
  return parts.length > 0 ? `${parts.join(', ')}.` : '';
}

/**
 * Its 70 signs are the width that the phone style of the HTML page is sized for: a Courier New
 * letter is 0.6 em wide, so at 2.2vw a full line takes 70 × 0.6 × 2.2 = 92.4vw.
 */
const rule = '─'.repeat(70);

/** The lines that head the memorial's sections, for whoever sets the text in type. */
export const memorialSigefSections = [
  'MEMORIAL DESCRITIVO',
  'IDENTIFICAÇÃO DO IMÓVEL',
  'DADOS TOPOGRÁFICOS',
  'DESCRIÇÃO DO PERÍMETRO',
  'QUADRO DE COORDENADAS DOS VÉRTICES',
  'RESPONSÁVEL TÉCNICO',
] as const;

export const memorialSigefStandard = 'Padrão INCRA/SIGEF';

export function renderMemorialSigefText(context: DocumentContext, provided?: Partial<SigefData>): string {
  // Comes before any text is made: it raises an error while required facts are missing. Its result
  // also tells the positioning method.
  const readiness = requireMemorialSigefReadiness(context, provided);
  // Taken apart by position, so these names have to follow the order of the array.
  const [title, identification, topography, description, coordinates, responsible] = memorialSigefSections;
  return [
    title,
    memorialSigefStandard,
    '',
    rule,
    '',
    identification,
    '',
    ...listIdentification(context),
    '',
    rule,
    '',
    topography,
    '',
    ...listTopography(context, findPositioningMethod(readiness)),
    '',
    rule,
    '',
    description,
    '',
    ...buildPerimeterDescription(context).flatMap((sentence) => [sentence, '']),
    rule,
    '',
    coordinates,
    '',
    ...listCoordinates(context),
    '',
    rule,
    '',
    responsible,
    '',
    ...listClosing(context),
  ].join('\n');
}

function listIdentification({ imovel }: DocumentContext): string[] {
  // The longest label here, "Tipo de Serviço:", has 16 letters, so 19 leaves at least three blanks
  // before the value.
  const line = (label: string, value: string) => label.padEnd(19) + value;
  const comarca = trimOrEmpty(imovel.comarca);
  const service = trimOrEmpty(imovel.tipoServico);
  return [
    line('Imóvel:', trimOrEmpty(imovel.nomeImovel)),
    line('Proprietário:', trimOrEmpty(imovel.proprietario)),
    line('CPF/CNPJ:', trimOrEmpty(imovel.cpfCnpj)),
    line('Matrícula:', trimOrEmpty(imovel.matricula)),
    line('Município/UF:', `${trimOrEmpty(imovel.municipio)}/${trimOrEmpty(imovel.uf)}`),
    ...(comarca ? [line('Comarca:', comarca)] : []),
    ...(service ? [line('Tipo de Serviço:', service)] : []),
  ];
}

function listTopography(context: DocumentContext, method: string | undefined): string[] {
  // "Sistema de Coordenadas:" has 23 letters and just fits. The positioning method's label has 25,
  // where `padEnd` would add nothing, so that line is written out with its own blank.
  const line = (label: string, value: string) => label.padEnd(24) + value;
  const declared = trimOrEmpty(context.imovel.areaDeclared);
  return [
    line('Área calculada:', formatArea(context.area)),
    ...(declared ? [line('Área declarada:', formatDeclaredArea(declared))] : []),
    line('Perímetro calculado:', formatDistance(context.perimeter)),
    line('Sistema de Coordenadas:', formatSigefCoordinateSystem(context.coordSystem)),
    ...(method ? [`Método de Posicionamento: ${method}`] : []),
  ];
}

function listCoordinates(context: DocumentContext): string[] {
  // The widths 10 + 17 + 17 + 10 and three blanks between them make 57, the length of the line
  // drawn under the head. Padding never cuts, so a label of more than 10 letters pushes the rest
  // of its row to the right.
  const row = (label: string, e: string, n: string, h: string) =>
    [label.padEnd(10), e.padStart(17), n.padStart(17), h.padStart(10)].join(' ');
  return [
    row('Vértice', 'E (m)', 'N (m)', 'Alt. (m)'),
    '─'.repeat(57),
    ...context.vertices.map((vertex, i) =>
      row(
        getSigefVertexLabel(context, i),
        formatCoordinate(vertex.e),
        formatCoordinate(vertex.n),
        formatHeight(vertex),
      ),
    ),
  ];
}

function listClosing({ imovel, vertices }: DocumentContext): string[] {
  // Trimmed because it gets a line of its own here; when empty, the blank line after it goes too.
  const origin = warnOfUnmeasuredGround(vertices).trim();
  const placeAndDate = formatPlaceAndDate(imovel);
  const crea = trimOrEmpty(imovel.crea);
  const art = trimOrEmpty(imovel.art);
  // Only registrations that are given appear, and with neither the whole line is left out.
  const registrations = [crea && `CREA/CFT: ${crea}`, art && `ART/TRT: ${art}`].filter(Boolean).join('    ');
  return [
    ...(origin ? [origin, ''] : []),
    ...(placeAndDate ? [placeAndDate] : []),
    '',
    '',
    '_'.repeat(40),
    trimOrEmpty(imovel.tecnico),
    ...(registrations ? [registrations] : []),
    'Responsável Técnico',
  ];
}

export function renderMemorialSigefHtml(context: DocumentContext, provided?: Partial<SigefData>): string {
  // Built before the page, so the error for missing facts reaches the caller from here as well.
  const text = renderMemorialSigefText(context, provided);
  const company = trimOrEmpty(context.empresa.nomeEmpresa) || 'Velunor';
  // Property name, company and text are escaped because each is set into markup. `pre-wrap` keeps
  // the blanks that align the columns and still lets long sentences wrap.
  return `<!DOCTYPE html>
<html lang="pt-BR">
<head>
<meta charset="UTF-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Memorial SIGEF/INCRA — ${escapeMemorialHtml(trimOrEmpty(context.imovel.nomeImovel))}</title>
<style>
@page { size: A4 portrait; margin: 20mm 20mm 25mm; }
* { box-sizing: border-box; }
body { margin: 0; background: #fff; color: #111; font-family: Arial, sans-serif; font-size: 11pt; }
main { max-width: 210mm; margin: 0 auto; padding: 20mm 20mm 25mm; }
header { margin-bottom: 16px; padding-bottom: 8px; border-bottom: 2px solid #111; text-align: center; }
header p { margin: 0; color: #444; font-size: 9pt; }
pre { margin: 0; font-family: "Courier New", monospace; font-size: 9pt; line-height: 1.6; white-space: pre-wrap; overflow-wrap: anywhere; }
/* On a phone the table's rows stay whole: 70 letters a line. */
@media screen and (max-width: 640px) { main { padding: 16px 12px; } pre { font-size: 2.2vw; } }
@media print { main { padding: 0; } }
</style>
</head>
<body>
<main>
<header><p>${escapeMemorialHtml(company)}</p></header>
<pre>${escapeMemorialHtml(text)}</pre>
</main>
</body>
</html>`;
}
