import { Text, View } from '@react-pdf/renderer';
import type { Style } from '@react-pdf/types';
import type { ReactNode } from 'react';
import { formatAreaOrDash } from '../../../core/format/formatHectares';
import { pulsePalette, pulseStyles, sized } from '../../../print/pulseKit';
import { breakLongWords, KeyFigure, ReportCard } from '../../reportParts/reportBlocksPdf';
import type { TemporalReportFacts } from '../temporalReportFacts';

/** What the chapters of the report on a review share. */

const c = pulsePalette;

export interface SectionProps {
  report: TemporalReportFacts;
}

interface ParagraphProps {
  children: ReactNode;
  color?: string;
  small?: boolean;
}

export function Paragraph({ children, color = c.body, small }: ParagraphProps) {
  return <Text style={{ ...sized(small ? 7.6 : 8.4, 1.45), color, marginBottom: 3 }}>{children}</Text>;
}

export const Note = ({ children }: { children: string }) => (
  <Text style={{ ...sized(7.4, 1.4), color: c.faint, marginTop: 7 }}>{children}</Text>
);

export const Warning = ({ children }: { children: string }) => (
  <Text style={{ ...sized(7.6, 1.4), color: c.warn, marginTop: 8 }}>{children}</Text>
);

export const isPositive = (areaHa = 0) => areaHa > 0;

/** The four areas of the review; `hasFeet` adds an explanation under each. */
export function AreaFigures({ report, hasFeet }: SectionProps & { hasFeet?: boolean }) {
  const { grossHa, uniqueHa, newHa, recurrentHa } = report.reportMetrics;
  const figures = [
    {
      label: 'ÁREA BRUTA',
      areaHa: grossHa,
      foot: 'soma de todas as observações',
      color: grossHa > 0 ? c.warn : c.ok,
    },
    { label: 'ÁREA FÍSICA ÚNICA', areaHa: uniqueHa, foot: 'união espacial sem dupla contagem' },
    { label: 'ÁREA NOVA', areaHa: newHa, foot: 'primeira observação na série' },
    {
      label: 'RECORRÊNCIA ACUMULADA',
      areaHa: recurrentHa,
      foot: 'soma anual das parcelas revisitadas',
      color: isPositive(recurrentHa) ? c.warn : c.ink,
    },
  ];
  return (
    <View wrap={false} style={{ ...pulseStyles.row, gap: 8 }}>
      {figures.map(({ label, areaHa, foot, color }) => (
        <KeyFigure
          key={label}
          label={label}
          value={formatAreaOrDash(areaHa)}
          unit="ha"
          foot={hasFeet ? foot : undefined}
          color={color}
        />
      ))}
    </View>
  );
}

/**
 * Explains the dates that are printed beside the pictures. Since the pages with pictures are full, it stands in the
 * chapter after them; without pictures it has room in their own.
 */
export function DatesCard({ report: { evidence, findings, issueDate } }: SectionProps) {
  return (
    <ReportCard isWhole style={{ paddingVertical: 9, marginTop: 10 }}>
      <Paragraph small>
        {`Aquisição é a data da cena; detecção/interpretação é a data em que o analista registrou o indício; emissão é a data deste documento (${issueDate}). Essas datas têm significados distintos e não comprovam, isoladamente, a data de início da alteração.`}
      </Paragraph>
      {evidence.observations.length > 0 && (
        <Paragraph small>
          Nas imagens capturadas pelo Velunor a linha amarela é o limite do imóvel, e a linha na cor do ano, o
          contorno vetorizado. Uma imagem anexada como arquivo é mostrada como foi recebida, sem contornos.
        </Paragraph>
      )}
      <Paragraph
        small
      >{`Anos revisados sem polígono positivo: ${findings.reviewedWithoutPositive}.`}</Paragraph>
    </ReportCard>
  );
}

interface FittedTextProps {
  width: number;
  font: ReturnType<typeof sized>;
  style?: Style;
  children: string;
}

/** A text of the user's, in which words that are wider than its column are broken. */
export const FittedText = ({ width, font, style, children }: FittedTextProps) => (
  <Text style={{ ...font, ...style }}>{breakLongWords(children, width, { size: font.fontSize })}</Text>
);

/** The chapters of the report on a review in their order, by which they are numbered and refer to each other. */
export const chapterOrder = [
  'map',
  'evidence',
  'chronology',
  'areas',
  'details',
  'official',
  'responsibility',
] as const;

export type TemporalChapter = (typeof chapterOrder)[number];

/** Two digits. */
export const numberOfChapter = (chapter: TemporalChapter) =>
  String(chapterOrder.indexOf(chapter) + 1).padStart(2, '0');
