import type { ObservationStatus } from '../record/surveyModel';
import type { OpenTemporalSurvey } from '../surveySession';
import { fewestCorners } from './drawnVector';

type ReviewNow = Pick<OpenTemporalSurvey, 'activeObservation' | 'activeYear' | 'reshapedId' | 'survey'>;

interface DrawnNow {
  pendingVertices: number;
  /** A vertex is selected. Taps near it move it instead of adding another one. */
  hasChosen: boolean;
  /** The year of the old picture on the map; undefined for the picture of today. */
  pictureYear?: number;
}

/** A hint for the user on what a tap on the map does now. */
export function describeDrawing(
  { activeObservation, activeYear, reshapedId, survey }: ReviewNow,
  { pendingVertices, hasChosen, pictureYear }: DrawnNow,
): string {
  if (reshapedId) return 'Arraste os pontos para corrigir o contorno';
  if (activeObservation?.status === 'revisado_sem_ocorrencia') {
    return `${activeYear} está sem ocorrência: mude o resultado na ficha para desenhar`;
  }
  if (hasChosen) return 'Arraste o ponto. Para pôr outro bem ao lado, aproxime o mapa';
  if (pendingVertices > 0) return 'Um ponto fora do lugar? Arraste-o';
  if (pictureYear !== undefined && pictureYear !== activeYear) {
    return `Contorne o que mudou em ${activeYear}. Atenção: esta imagem é de ${pictureYear}`;
  }
  if (survey.vectors.length === 0 && pictureYear === undefined) {
    return 'Escolha o ano, abra “Históricas” e contorne o que mudou';
  }
  return `Toque no mapa e contorne o que mudou em ${activeYear}`;
}

/** What the button says that ends the polygon being drawn, and whether it can. */
export function describeFinish(
  status: ObservationStatus | undefined,
  corners: number,
): { text: string; canFinish: boolean } {
  if (status === 'revisado_sem_ocorrencia') return { text: 'Ano sem ocorrência', canFinish: false };
  return corners < fewestCorners
    ? { text: `Toque no mapa — ${corners}/${fewestCorners} pontos`, canFinish: false }
    : { text: 'Concluir polígono', canFinish: true };
}
