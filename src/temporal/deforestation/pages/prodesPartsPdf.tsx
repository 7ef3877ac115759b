import { Text, View } from '@react-pdf/renderer';
import type { ReactNode } from 'react';
import { formatReportHa } from '../../../core/format/formatHectares';
import { boldFace, pulsePalette, sized } from '../../../print/pulseKit';
import { type MapOverlayFeature, PropertyMapFigure } from '../../reportParts/propertyMapPdf';
import { reportStyles } from '../../reportParts/reportBlocksPdf';
import type { ProdesReportDocument } from '../describeProdesReport';
import type { ProdesAnalysis } from '../prodesAnalysis';
import { hasUndated } from '../prodesVerdict';

/** What the chapters of the deforestation report share. */

const c = pulsePalette;

export interface ReportProps {
  report: ProdesReportDocument;
}

export interface SectionProps extends ReportProps {
  /** The chapter's number, in two digits. */
  num: string;
}

export const paragraph = sized(9, 1.55);
export const note = (fontSize: number, color: string) => ({ ...sized(fontSize, 1.45), color }) as const;
export const heading = { ...boldFace, ...sized(6.6), letterSpacing: 0.9 } as const;

/** Two of them stand side by side in a card. */
export const smallMapWidth = 234;

interface SmallMapProps extends ReportProps {
  caption: string;
  color: string;
  mapId: string;
  features: readonly MapOverlayFeature[];
  height?: number;
}

export function SmallMap({ report, caption, color, mapId, features, height = 168 }: SmallMapProps) {
  return (
    <View wrap={false}>
      <Text style={{ ...reportStyles.caption, color }}>{caption}</Text>
      <PropertyMapFigure
        propertyGeometry={report.propertyGeometry}
        satellite={report.satellite}
        features={features}
        mapId={mapId}
        width={smallMapWidth}
        height={height}
        showChips={false}
        imageryAttribution={report.basemapSource}
      />
    </View>
  );
}

interface UndatedNoteProps {
  analysis: ProdesAnalysis;
  /** The end of a sentence that begins with the area without a year. */
  children: string;
}

export function UndatedNote({ analysis, children }: UndatedNoteProps) {
  if (!hasUndated(analysis)) return null;
  return (
    <Text style={{ ...note(7.6, c.warn), marginTop: 4 }}>
      {`${formatReportHa(analysis.undatedHa)} ha de supressão sem ano informado na base ${children}.`}
    </Text>
  );
}

interface TintedBoxProps {
  surface: string;
  edge?: string;
  padding?: number;
  children: ReactNode;
}

export function TintedBox({ surface, edge, padding = 11, children }: TintedBoxProps) {
  return (
    <View
      style={{
        flex: 1,
        padding,
        borderRadius: 8,
        backgroundColor: surface,
        ...(edge && { borderWidth: 1, borderColor: edge }),
      }}
    >
      {children}
    </View>
  );
}

/**
 * The chapters of the deforestation report in the order of their numbers, by which they refer to each other. Each list
 * begins a new page.
 */
export const chapterPages = [
  ['map'],
  ['yearMaps'],
  ['chronology'],
  ['law', 'types'],
  ['yearTable'],
  ['embargoes', 'alerts'],
  ['recovery'],
] as const;

export type ProdesChapter = (typeof chapterPages)[number][number];

const order: readonly ProdesChapter[] = chapterPages.flat();

/** Two digits. A chapter has the same number in every report, even when one before it is left out. */
export const numberOfChapter = (chapter: ProdesChapter) =>
  String(order.indexOf(chapter) + 1).padStart(2, '0');
