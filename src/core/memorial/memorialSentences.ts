import { formatCoordinate, formatDistance } from '../format/format';
import { formatTextOrDash, joinPlace } from '../format/formatText';
import { valueAround } from '../geometry/ring';
import type { MemorialModel, MemorialSegment, PlaneVertex, PropertyInfo } from '../records';
import { tellHeights } from '../survey/vertexHeights';
import { describeVertexSources, isWhollyMeasured } from '../survey/vertexSources';
import { isNonBlank } from '../texts';

/** A part of a sentence; names and coordinates may stand out from the words around them. */
export interface TextRun {
  text: string;
  role?: 'vertex' | 'neighbour' | 'coordinate';
}

type PerimeterSide = Pick<
  MemorialSegment,
  'fromLabel' | 'toLabel' | 'distance' | 'azimuthDMS' | 'confrontante'
>;

/** Stand in a memorial for a side whose neighbour nobody named; the themed one writes it smaller. */
export const missingNeighbour = '[CONFRONTANTE]';
const missingThemedNeighbour = '[confrontante]';

interface PerimeterWording {
  /** Ends the opening sentence after the property's name, with its own comma. */
  place?: string;
  propertyName: string;
  /** Stands for a side without a neighbour; the usual words otherwise. */
  unnamed?: string;
  /** The last words of the last sentence. */
  ending: string;
}

/** The words of most memorials; the themed one is shorter. */
export const usualPerimeterEnding = 'encerrando assim a descrição deste perímetro.';

/** A name of two lines, as a spreadsheet's cell may hold, would tear its sentence in two. */
const setOnOneLine = (name: string) => name.trim().replace(/\s*[\r\n]\s*/g, ' ');

/**
 * The boundary as every memorial tells it: an opening sentence and one for each side. `vertices` are the corners
 * where the sides begin.
 */
export function describePerimeter(
  vertices: readonly PlaneVertex[],
  sides: readonly PerimeterSide[],
  { place = '', propertyName, unnamed = missingNeighbour, ending }: PerimeterWording,
): TextRun[][] {
  const [start] = vertices;
  if (!start) return [];
  const position = ({ e, n }: PlaneVertex, endMark: string): TextRun[] => [
    { text: 'de coordenadas ' },
    { text: `E ${formatCoordinate(e)} m`, role: 'coordinate' },
    { text: ' e ' },
    { text: `N ${formatCoordinate(n)} m${endMark}`, role: 'coordinate' },
  ];
  return [
    [
      { text: 'Inicia-se a descrição deste perímetro no vértice ' },
      { text: sides[0]?.fromLabel ?? 'P1', role: 'vertex' },
      { text: ', ' },
      ...position(start, ','),
      { text: ` situado no imóvel denominado "${setOnOneLine(propertyName)}"${place}.` },
    ],
    ...sides.map((side, i): TextRun[] => {
      const end = valueAround(vertices, i + 1);
      const isLast = i === sides.length - 1;
      return [
        { text: 'Deste, segue confrontando com ' },
        {
          text: setOnOneLine(side.confrontante) || unnamed,
          role: 'neighbour',
        },
        {
          text: `, com azimute de ${side.azimuthDMS} e distância de ${formatDistance(side.distance)}, até o vértice `,
        },
        { text: side.toLabel, role: 'vertex' },
        { text: isLast ? ', ponto inicial desta descrição, ' : ', ' },
        ...position(end, isLast ? ',' : ';'),
        ...(isLast ? [{ text: ` ${ending}` }] : []),
      ];
    }),
  ];
}

/** The sentences of the themed memorial, which its preview shows too. */
export function describeThemedPerimeter(
  { vertices, segments }: MemorialModel,
  info: PropertyInfo,
): TextRun[][] {
  if (vertices.length < 2) return [];
  return describePerimeter(vertices, segments, {
    propertyName: formatTextOrDash(info.nomeImovel),
    place: `, no município de ${formatTextOrDash(joinPlace(info))}`,
    unnamed: missingThemedNeighbour,
    ending: 'encerrando o perímetro.',
  });
}

export function joinRuns(runs: readonly TextRun[]): string {
  return runs.map(({ text }) => text).join('');
}

/** What a memorial declares above the signature. */
export function declareVertexSources({
  vertices,
  segments,
}: Pick<MemorialModel, 'vertices' | 'segments'>): string {
  if (isWhollyMeasured(vertices)) {
    return `Declaro que as informações deste memorial — coordenadas, azimutes, distâncias e confrontações — foram obtidas por levantamento georreferenciado do imóvel acima identificado.${tellHeights(vertices)}`;
  }
  const names = segments.map(({ fromLabel }) => fromLabel);
  return `As coordenadas deste memorial foram ${describeVertexSources(vertices, names)}. Azimutes, distâncias, área e perímetro foram calculados a partir delas.${tellHeights(vertices)}`;
}

/** What memorials print at the signature for facts that nobody gave: to be filled in before it is signed. */
export const memorialPlaceholders = {
  technician: '[RESPONSÁVEL TÉCNICO]',
  number: '[NÚMERO]',
  place: '[LOCAL]',
  date: '[DATA]',
} as const;

export function orPlaceholder(text: string, placeholder: string): string {
  return isNonBlank(text) ? text : placeholder;
}
