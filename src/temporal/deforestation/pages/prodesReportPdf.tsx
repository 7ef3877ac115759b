/*
 * Builds the PDF of the report. The input is described once, and the cover and every chapter read
 * that one description, so their figures agree. chapterPages decides which chapters share a page
 * and in what order, and the table of sections turns a chapter's key into the component that draws
 * it.
 */
import { Document, Page } from '@react-pdf/renderer';
import type { ComponentType } from 'react';
import { ReportFooter, reportStyles } from '../../reportParts/reportBlocksPdf';
import { describeProdesReport, type ProdesReportInput } from '../describeProdesReport';
import { DeterSection } from './prodesAlertsPdf';
import { ChronologySection } from './prodesChronologyPdf';
import { ProdesCover } from './prodesCoverPdf';
import { EmbargoSection } from './prodesEmbargoesPdf';
import { LegalSection } from './prodesLawPdf';
import { hasYearMaps, MapSection, YearMapsSection } from './prodesMapsPdf';
import { chapterPages, numberOfChapter, type ProdesChapter, type SectionProps } from './prodesPartsPdf';
import { PradSection } from './prodesPradPdf';
import { TypeSection } from './prodesTypesPdf';
import { YearTableSection } from './prodesYearTablePdf';

/**
 * Typed by ProdesChapter, so a new chapter does not compile until it has a component here.
 */
const sections: Record<ProdesChapter, ComponentType<SectionProps>> = {
  map: MapSection,
  yearMaps: YearMapsSection,
  chronology: ChronologySection,
  law: LegalSection,
  types: TypeSection,
  yearTable: YearTableSection,
  embargoes: EmbargoSection,
  alerts: DeterSection,
  recovery: PradSection,
};

/** What public sources say of deforestation, embargoes and alerts on a property, year by year. */
export function buildProdesReportDocument(input: ProdesReportInput) {
  const report = describeProdesReport(input);
  // Only the first chapter of a page decides whether the page stays. So yearMaps has to open its
  // page: behind another chapter it would not be left out, and chapters placed after it would
  // vanish with it.
  const pages = chapterPages.filter(([chapter]) => chapter !== 'yearMaps' || hasYearMaps(report));
  return (
    <Document
      title={`Relatório de Desmatamento — ${report.title}`}
      author="Velunor"
      creator="Velunor Lumbrava"
      subject="PRODES/INPE, embargos IBAMA e alertas DETER incidentes sobre o imóvel"
      language="pt-BR"
    >
      <ProdesCover report={report} />
      {pages.map((chapters) => (
        <Page key={chapters[0]} size="A4" style={reportStyles.page}>
          <ReportFooter
            address={report.appAddress}
            name={`Relatório ${report.reportNumber}`}
            closing="dados públicos oficiais · não substitui laudo ou certidão"
          />
          {chapters.map((chapter) => {
            const Section = sections[chapter];
            // The number depends on the chapter alone, not on its place among the pages that are
            // kept.
            return <Section key={chapter} num={numberOfChapter(chapter)} report={report} />;
          })}
        </Page>
      ))}
    </Document>
  );
}
