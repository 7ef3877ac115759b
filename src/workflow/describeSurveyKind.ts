import type { ParsedData } from '../core/records';
import { listVertexSources, type VertexSource } from '../core/vertexSources';

const kindOfSource: Record<VertexSource, string> = {
  measured: 'Arquivo',
  file: 'Arquivo',
  typed: 'Digitado',
  walked: 'GPS',
  traced: 'Mapa',
  registry: 'Base pública',
  divided: 'Divisão',
  computed: 'CAD',
  sketched: 'CAD',
};

/** "CSV", "Digitado": what the survey was read from, in a word. */
export function describeSurveyKind({ fileKind, format, points }: ParsedData): string {
  if (fileKind) return fileKind;
  // Projects of earlier versions name no other file.
  if (format !== 'LS7') return format === 'ODS' ? 'ODS' : 'PDF SIGEF';
  const [source = 'file'] = listVertexSources(points);
  return kindOfSource[source];
}
