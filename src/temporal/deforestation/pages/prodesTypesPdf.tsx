import { Text, View } from '@react-pdf/renderer';
import { pulsePalette } from '../../../print/pulseKit';
import { AnalysisTypeBars } from '../../reportParts/charts/typeBarsPdf';
import {
  Divider,
  Overline,
  ReportCard,
  reportCardWidth,
  SectionHeader,
} from '../../reportParts/reportBlocksPdf';
import { ClassDonut } from './classDonutPdf';
import { note, type SectionProps } from './prodesPartsPdf';

/** The chapter on what kinds of change there are. */
export function TypeSection({ num, report: { analysis } }: SectionProps) {
  return (
    <View wrap={false} style={{ marginTop: 16 }}>
      <SectionHeader num={num} title="O que incide no imóvel, por tipo" />
      <ReportCard>
        <AnalysisTypeBars analysis={analysis} width={reportCardWidth} />
        {(analysis.queimadaHa > 0 || analysis.reservatorioHa > 0) && (
          <Text style={{ ...note(7.2, pulsePalette.warn), marginTop: 6 }}>
            Reservatório e cicatriz de queimada NÃO entram no total de desmatamento nem no dimensionamento do
            PRAD — são exibidos à parte para não inflar o passivo.
          </Text>
        )}
        {analysis.classes.length > 1 && (
          <View>
            <Divider />
            <Overline below={8}>COMPOSIÇÃO DA SUPRESSÃO POR CLASSE PRODES</Overline>
            <ClassDonut analysis={analysis} size={96} />
          </View>
        )}
      </ReportCard>
    </View>
  );
}
