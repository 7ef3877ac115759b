import { MousePointer2 } from 'lucide-react';
import { pickFeatureAt } from '../parcels/pickFeature';
import { type MapModeRow, openLotAt } from './mode';

/** A tap opens the card of what lies there: a lot, a parcel, a municipality. */
export const selectMode: MapModeRow = {
  label: 'Selecionar',
  title: 'Clicar no mapa para consultar imóvel (fontes ativas)',
  icon: MousePointer2,
  tone: 'violet',
  hint: ({ features }) =>
    features.imported.length > 1
      ? 'Toque no lote que você quer usar'
      : 'Toque numa área do mapa para ver os detalhes',
  tap(map, at) {
    if (!openLotAt(map, at)) void pickFeatureAt(map, at);
  },
};
