import { View } from '@react-pdf/renderer';
import type { ComponentProps } from 'react';
import { countOf } from '../../../core/format/format';
import { missingMark } from '../../../core/format/formatText';
import { KpiTile } from '../../../print/pulseCards';
import { formatFixed, pulsePalette as palette, pulseStyles } from '../../../print/pulseKit';
import type { DossierCacheEntry } from '../../dossierCache';
import { type ClimateSummary, climateFigureDays, countRainDays } from '../../sources/climate';
import type { FarmDossierInput } from '../farmDossier';
import { endOfOldClimate, endOfOldFirePeriod, oldAnswerDay } from '../oldAnswers';
import { cardGap } from './dossierCardPdf';

type Tile = ComponentProps<typeof KpiTile>;

interface TilesProps {
  input: FarmDossierInput;
  /** Stands under the dash of a source without an answer. */
  missing: string;
}

/** The headline figures over the cards. */
export function DossierTiles({ input, missing }: TilesProps) {
  const { areaHa, fonteCamada, clima, queimadas, mineracao } = input;
  const unanswered = { value: missingMark, dotColor: unknownColor, foot: missing };
  const tiles: Tile[] = [
    {
      label: 'ÁREA DO IMÓVEL',
      value: areaHa === undefined ? missingMark : formatFixed(areaHa, areaHa >= 1000 ? 0 : 2),
      unit: 'ha',
      dotColor: palette.brand,
      foot: fonteCamada,
    },
    clima ? describeRain(clima) : { label: `CHUVA ${climateFigureDays} DIAS`, unit: 'mm', ...unanswered },
    {
      label: 'FOCOS DE CALOR 48H',
      ...(queimadas
        ? describeCount(queimadas.data.focosProximos.length, endOfOldFirePeriod(queimadas.fetchedAt), {
            some: { dotColor: palette.danger, valueColor: palette.danger, foot: 'atenção na região' },
            none: 'sem focos na região',
          })
        : unanswered),
    },
    {
      label: 'PROCESSOS ANM',
      ...(mineracao
        ? describeCount(mineracao.data.length, oldAnswerDay(mineracao.fetchedAt), {
            some: { dotColor: palette.warn, foot: 'há processos na área' },
            none: 'nada consta',
          })
        : unanswered),
    },
  ];
  return (
    <View style={{ ...pulseStyles.row, gap: cardGap }}>
      {tiles.map((tile) => (
        <KpiTile key={tile.label} {...tile} />
      ))}
    </View>
  );
}

/** The colour of what is neither good nor bad, as nothing is that nobody answered. */
const unknownColor = palette.muted;

function describeRain(block: DossierCacheEntry<ClimateSummary>): Tile {
  const { chuvaTotalMm, diasComChuva } = block.data;
  const oldEnd = endOfOldClimate(block);
  return {
    label: `CHUVA ${countRainDays(block.data)} DIAS`,
    value: formatFixed(chuvaTotalMm, 0),
    unit: 'mm',
    dotColor: palette.info,
    foot: oldEnd ? `até ${oldEnd}` : `${countOf(diasComChuva, 'dia')} c/ chuva`,
  };
}

interface CountLook {
  some: Pick<Tile, 'dotColor' | 'valueColor' | 'foot'>;
  /** Stands under a zero. */
  none: string;
}

/**
 * A number of things that had better be none. An older answer names the day up to which it counts; nothing is green only
 * in an answer of today.
 */
function describeCount(count: number, oldEnd: string | undefined, { some, none }: CountLook) {
  const calm = { dotColor: oldEnd ? unknownColor : palette.ok, foot: none };
  return { value: String(count), ...(count > 0 ? some : calm), ...(oldEnd && { foot: `até ${oldEnd}` }) };
}
