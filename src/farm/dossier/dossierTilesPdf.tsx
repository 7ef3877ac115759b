import { View } from '@react-pdf/renderer';
import { countOf } from '../../core/format';
import { missingMark } from '../../core/formatText';
import { KpiTile } from '../../print/pulseCards';
import { formatFixed, pulsePalette as palette, pulseStyles } from '../../print/pulseKit';
import { climateFigureDays, countRainDays } from '../sources/climate';
import { cardGap } from './dossierCardPdf';
import type { FarmDossierInput } from './farmDossier';
import { endOfOldClimate, endOfOldFirePeriod, oldAnswerDay } from './oldAnswers';

interface TilesProps {
  input: FarmDossierInput;
  /** Stands under the dash of a source without an answer. */
  missing: string;
}

/** The headline figures over the cards. */
export function DossierTiles({ input, missing }: TilesProps) {
  const { areaHa, fonteCamada, clima, queimadas, mineracao } = input;
  return (
    <View style={{ ...pulseStyles.row, gap: cardGap }}>
      <KpiTile
        label="ÁREA DO IMÓVEL"
        value={areaHa === undefined ? missingMark : formatFixed(areaHa, areaHa >= 1000 ? 0 : 2)}
        unit="ha"
        dotColor={palette.brand}
        foot={fonteCamada}
      />
      <RainTile block={clima} missing={missing} />
      <CountTile
        label="FOCOS DE CALOR 48H"
        answer={
          queimadas && {
            count: queimadas.data.focosProximos.length,
            oldEnd: endOfOldFirePeriod(queimadas.fetchedAt),
          }
        }
        alarm={{ dotColor: palette.danger, valueColor: palette.danger }}
        feet={{ some: 'atenção na região', none: 'sem focos na região', missing }}
      />
      <CountTile
        label="PROCESSOS ANM"
        answer={mineracao && { count: mineracao.data.length, oldEnd: oldAnswerDay(mineracao.fetchedAt) }}
        alarm={{ dotColor: palette.warn }}
        feet={{ some: 'há processos na área', none: 'nada consta', missing }}
      />
    </View>
  );
}

/** The colour of what is neither good nor bad, as nothing is that nobody answered. */
const unknownColor = palette.muted;

const UnansweredTile = (props: { label: string; unit?: string; foot: string }) => (
  <KpiTile {...props} value={missingMark} dotColor={unknownColor} />
);

function RainTile({ block, missing }: { block: FarmDossierInput['clima']; missing: string }) {
  if (!block) return <UnansweredTile label={`CHUVA ${climateFigureDays} DIAS`} unit="mm" foot={missing} />;
  const { data } = block;
  const oldEnd = endOfOldClimate(block);
  return (
    <KpiTile
      label={`CHUVA ${countRainDays(data)} DIAS`}
      value={formatFixed(data.chuvaTotalMm, 0)}
      unit="mm"
      dotColor={palette.info}
      foot={oldEnd ? `até ${oldEnd}` : `${countOf(data.diasComChuva, 'dia')} c/ chuva`}
    />
  );
}

interface CountTileProps {
  label: string;
  /** `oldEnd` is the day up to which an older answer counts. */
  answer: { count: number; oldEnd?: string } | undefined;
  /** The colours when there is something. */
  alarm: { dotColor: string; valueColor?: string };
  /** What stands under the count when there is something, nothing, or no answer. */
  feet: { some: string; none: string; missing: string };
}

/** A number of things that had better be none: nothing is green only in an answer of today. */
function CountTile({ label, answer, alarm, feet }: CountTileProps) {
  if (!answer) return <UnansweredTile label={label} foot={feet.missing} />;
  const { count, oldEnd } = answer;
  const calm = { dotColor: oldEnd ? unknownColor : palette.ok };
  const foot = count > 0 ? feet.some : feet.none;
  return (
    <KpiTile
      label={label}
      value={String(count)}
      foot={oldEnd ? `até ${oldEnd}` : foot}
      {...(count > 0 ? alarm : calm)}
    />
  );
}
