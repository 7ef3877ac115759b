import { describeUnreadDatum, findNamedDatum, findRemarkedSystem, findUnreadDatum } from '../namedSystem';
import type { ImportIssue } from '../results';
import { mayNameSystem } from './cadAttributes';
import type { MetricDrawing } from './cadPlacement';
import type { CadDrawing } from './cadRecords';
import type { CadLotSkipReason } from './lineNetwork';

/** What the user has to know of a drawing as a whole. */

export const damageNotice: ImportIssue = {
  code: 'INCOMPLETE_FILE',
  message: 'O desenho tem partes danificadas que não puderam ser lidas. Confira se não falta nenhum vértice.',
};

export function noticeUnit(otherUnit: MetricDrawing['otherUnit']): ImportIssue[] {
  if (!otherUnit) return [];
  const { name, metres } = otherUnit.unit;
  const message = otherUnit.isConverted
    ? `O desenho está em ${name}: as coordenadas foram convertidas para metros. Confira a área na prévia.`
    : `O arquivo diz que o desenho está em ${name}, mas as medidas foram lidas como metros. Se ele estiver mesmo em ${name}, aplique no CAD a escala ${String(metres).replace('.', ',')} e importe de novo.`;
  return [{ code: 'CAD_OTHER_UNIT', message }];
}

/** Of what only layers have that are frozen or off. */
export function noticeHiddenLayers(facts: readonly string[]): ImportIssue[] {
  if (facts.length === 0) return [];
  return [
    {
      code: 'CAD_HIDDEN_LAYERS',
      message: `Vieram de camadas congeladas ou desligadas do desenho: ${facts.join(' e ')}. Confira na prévia.`,
    },
  ];
}

/** Of a datum in the drawing's legend that can't be converted: where the user is asked for the system, it isn't offered. */
export function noticeUnreadDatum(drawing: CadDrawing): ImportIssue[] {
  const datums = listSystemTexts(drawing).flatMap((text) => findNamedDatum(text) ?? []);
  const unread = datums.every((datum) => findUnreadDatum(datum)) ? datums[0] : undefined;
  return unread ? [{ code: 'ZONE_METADATA_IGNORED', message: describeUnreadDatum(unread) }] : [];
}

/** The system that the title block names, unless it is one that can't be converted. */
export function findDrawingSystem(drawing: CadDrawing, northing: number): string | undefined {
  const { system } = findRemarkedSystem(listSystemTexts(drawing), northing);
  return findUnreadDatum(system) ? undefined : system;
}

const listSystemTexts = ({ texts, remarks = [] }: CadDrawing) =>
  [...texts.map(({ content }) => content), ...remarks].filter(mayNameSystem);

const unseparatedLots: Record<CadLotSkipReason, string> = {
  too_many_segments: 'O desenho tem muitas linhas para separar os lotes automaticamente',
  degenerate_mesh:
    'As linhas do desenho não formam uma malha fechada válida para separar os lotes automaticamente',
  no_faces: 'Não foi possível separar lotes fechados no desenho',
};

export const noticeUnseparatedLots = (reason: CadLotSkipReason): ImportIssue => ({
  code: 'CAD_PARCEL_RECONSTRUCTION_FAILED',
  message: `${unseparatedLots[reason]} — foi usada a poligonal principal. Confira o resultado.`,
});
