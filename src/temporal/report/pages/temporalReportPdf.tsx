/*
 * Builds the PDF document of a temporal review: a cover, then one page component for each name in
 * `chapterOrder`. The input is turned into report facts once, and that same object feeds the
 * cover, the chips and the sections, so they all speak from the same figures. The `chapters` table
 * supplies what differs between chapters, while the loop supplies the footer and the numbered
 * header around it.
 */
import { Document, Page } from '@react-pdf/renderer';
import type { ComponentType } from 'react';
import { type ChipTone, ToneChip } from '../../../print/pulseKit';
import { ReportFooter, reportStyles, SectionHeader } from '../../reportParts/reportBlocksPdf';
import { describeTemporalReport, type TemporalReportFacts } from '../temporalReportFacts';
import type { TemporalReportInput } from '../temporalReportInput';
import { AreaSection, arePhysicalAreasKnown } from './temporalAreasPdf';
import { ChronologySection } from './temporalChronologyPdf';
import { TemporalCover } from './temporalCoverPdf';
import { DetailSection } from './temporalDetailsPdf';
import { EvidenceSection } from './temporalEvidencePdf';
import { MapSection } from './temporalMapPdf';
import { OfficialSection } from './temporalOfficialPdf';
import { chapterOrder, numberOfChapter, type SectionProps, type TemporalChapter } from './temporalPartsPdf';
import { ResponsibilitySection } from './temporalResponsibilityPdf';

/**
 * What a chapter adds to the frame that the loop draws. The chip is a function because its tone
 * and wording depend on the facts of the report, whereas the title is fixed.
 */
interface Chapter {
  title: string;
  /** Stands beside the title, in the colour of what it says. */
  chip: (report: TemporalReportFacts) => [ChipTone, string];
  Section: ComponentType<SectionProps>;
}

/**
 * The `Record` type makes a chapter name without an entry a compile error. The order of the keys
 * has no effect on the print: `chapterOrder` sets both the sequence and the numbers.
 */
const chapters: Record<TemporalChapter, Chapter> = {
  map: {
    title: 'Mapa temporal de referência espacial',
    chip: () => ['info', 'LEVANTAMENTO TEMPORAL'],
    Section: MapSection,
  },
  evidence: {
    title: 'Evidências históricas - antes e depois',
    // Zero scenes still print a count, "0 CENA(S) ANEXADA(S)", but in the warning tone.
    chip: ({ evidence: { attachedScenes } }) => [
      attachedScenes > 0 ? 'info' : 'warn',
      `${attachedScenes} CENA(S) ANEXADA(S)`,
    ],
    Section: EvidenceSection,
  },
  chronology: {
    title: 'Cronologia das áreas-observação',
    chip: ({ input }) => ['info', `${input.analysis.distinctYears} ANO(S) REPRESENTADO(S)`],
    Section: ChronologySection,
  },
  areas: {
    title: 'Área física, áreas novas e recorrência',
    chip: ({ reportMetrics }) =>
      arePhysicalAreasKnown(reportMetrics)
        ? ['info', 'UNIÃO GEOMÉTRICA CALCULADA']
        : ['warn', 'MÉTRICAS FÍSICAS INDISPONÍVEIS'],
    Section: AreaSection,
  },
  details: {
    title: 'Detalhamento anual, método e proveniência',
    chip: ({ input }) => ['info', `${input.analysis.totalVectors} POLÍGONO(S) VÁLIDO(S)`],
    Section: DetailSection,
  },
  official: {
    title: 'Cruzamento opcional com bases oficiais',
    // The check for a missing crosscheck has to come first, since `partial` is read from it. A
    // crosscheck that was not made is neutral, because the chapter is optional; only an incomplete
    // one warns.
    chip({ input: { officialCrosscheck } }) {
      if (!officialCrosscheck) return ['neutro', 'NÃO CONSULTADO'];
      return officialCrosscheck.partial ? ['warn', 'CONSULTA PARCIAL'] : ['info', 'CONSULTAS INFORMADAS'];
    },
    Section: OfficialSection,
  },
  responsibility: {
    title: 'Responsabilidade técnica, fontes e assinatura',
    // Reads the same `isLaudo` that selects the form of the signature card in this chapter, so the
    // chip and the card agree.
    chip: ({ authorship }) => [
      'info',
      authorship.isLaudo ? 'RESPONSABILIDADE INFORMADA' : 'RELATÓRIO PRELIMINAR',
    ],
    Section: ResponsibilitySection,
  },
};

interface TemporalReportDocumentInput extends TemporalReportInput {
  /** The program's own web address. */
  appAddress: string;
}

/** The report on what an expert found on a property through the years, with the pictures that show it. */
export function buildTemporalReportDocument(input: TemporalReportDocumentInput) {
  const report = describeTemporalReport(input);
  // An empty `issuerName` becomes `undefined` below, which leaves the author out of the PDF's
  // metadata instead of writing a blank one.
  const { reportTitle, reportKind, issuerName } = report.authorship;
  return (
    <Document
      title={`${reportTitle} — ${report.propertyName}`}
      author={issuerName || undefined}
      creator="Velunor Lumbrava"
      subject="Fotointerpretação temporal de indícios de exploração seletiva, degradação e outras intervenções declaradas pelo usuário"
      language="pt-BR"
    >
      <TemporalCover report={report} />
      {chapterOrder.map((name) => {
        const { title, chip, Section } = chapters[name];
        const [tone, label] = chip(report);
        // A `Page` for each chapter makes it start on a new sheet, and longer content flows on to
        // further sheets of the same `Page`.
        return (
          <Page key={name} size="A4" style={reportStyles.page}>
            <ReportFooter
              address={input.appAddress}
              name={`${reportKind} ${report.printedNumber}`}
              closing="fotointerpretação · não substitui certidão oficial"
            />
            <SectionHeader
              num={numberOfChapter(name)}
              title={title}
              chip={<ToneChip tone={tone} label={label} />}
            />
            <Section report={report} />
          </Page>
        );
      })}
    </Document>
  );
}
