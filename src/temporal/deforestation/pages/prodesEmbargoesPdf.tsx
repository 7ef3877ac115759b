/*
 * Prints the embargo chapter as a chip with the verdict and a card with either a table or a plain
 * statement. Two facts steer it: how many embargoes were found and whether the base was read in
 * full. An empty list counts as a clear result only when the reading was complete; a partial
 * reading is stated in the text in both cases. With embargoes present, the card adds notes, legal
 * grounds and a map below the table.
 */
import { Text, View } from '@react-pdf/renderer';
import { formatPositiveOrDash } from '../../../core/format/format';
import { formatReportHa } from '../../../core/format/formatHectares';
import { formatTextOrDash } from '../../../core/format/formatText';
import { boldFace, type ChipTone, pulsePalette, sized, ToneChip } from '../../../print/pulseKit';
import { ReportCard, SectionHeader } from '../../reportParts/reportBlocksPdf';
import { type ReportColumn, ReportTable } from '../../reportParts/reportTablePdf';
import type { ProdesReportDocument } from '../describeProdesReport';
import type { EmbargoRow } from '../embargoes';
import { note, paragraph, type ReportProps, type SectionProps, SmallMap } from './prodesPartsPdf';

/** The chapter on embargoes. */

const c = pulsePalette;

/** Embargoes overlap when their areas add up to more than the ground that they cover; up to this much is rounding. */
const roundingHa = 0.01;
/** The legal grounds of only the largest embargoes are printed. */
const mostDescriptions = 2;

/**
 * The chip and the card test the same two facts separately, here and in describeEmbargoes. A
 * change to one has to be made in the other, or the heading and the text will contradict each
 * other.
 */
export function EmbargoSection({ num, report }: SectionProps) {
  const { wereEmbargoesRead } = report;
  const { embargos } = report.analysis;
  const [tone, label] = describeEmbargoes(report);
  return (
    <>
      <SectionHeader
        num={num}
        title="Embargos IBAMA incidentes"
        chip={<ToneChip tone={tone} label={label} />}
      />
      <ReportCard>
        {embargos.length > 0 ? (
          <Embargoes report={report} />
        ) : (
          <Text style={paragraph}>
            {wereEmbargoesRead
              ? 'Não foi identificada área embargada pelo IBAMA incidente sobre o perímetro na base consultada. A ausência de registro não equivale a certidão negativa — confirme nos canais oficiais do IBAMA.'
              : 'A base de embargos do IBAMA não pôde ser consultada por inteiro nesta emissão: nada se afirma sobre embargos neste imóvel. Gere o relatório novamente com internet e confirme nos canais oficiais do IBAMA.'}
          </Text>
        )}
      </ReportCard>
    </>
  );
}

/**
 * Returns the chip's tone and label as a pair. The area is the total that counts overlapping
 * ground once, so it can be smaller than the sum of the table's rows.
 */
function describeEmbargoes({ analysis, wereEmbargoesRead }: ProdesReportDocument): [ChipTone, string] {
  const { embargos, embargoAreaHa } = analysis;
  // Found embargoes come first: they are a fact even if the rest of the base could not be read.
  if (embargos.length > 0) {
    return ['danger', `${embargos.length} INCIDENTE(S) · ${formatReportHa(embargoAreaHa)} ha`];
  }
  // An incomplete reading gets a neutral tone, since green would claim an absence that nobody has
  // checked.
  return wereEmbargoesRead ? ['ok', 'NADA CONSTA'] : ['neutro', 'BASE NÃO CONSULTADA'];
}

/**
 * The rows are printed in the order in which they arrive. The legal grounds come from the first
 * two, so the list must already be sorted with the largest first. A row among those two without a
 * description is skipped and not replaced by the third.
 */
function Embargoes({ report }: ReportProps) {
  const { analysis, layers, wereEmbargoesRead } = report;
  const { embargos, embargoAreaHa } = analysis;
  // Adds up the rows to detect overlap. Embargoes of 10 ha and 5 ha on a total of 12 ha give 15 >
  // 12.01, so the note on overlap appears; a sum of 12.005 against 12 counts as rounding and stays
  // silent.
  const sumHa = embargos.reduce((sum, { areaHaNoImovel }) => sum + areaHaNoImovel, 0);
  return (
    <>
      <ReportTable columns={embargoColumns} rows={embargos} padding={4.5} />
      {!wereEmbargoesRead && (
        <Text style={{ ...note(7.2, c.warn), marginTop: 8 }}>
          A base de embargos do IBAMA não pôde ser consultada por inteiro nesta emissão: pode haver outros
          embargos além dos listados.
        </Text>
      )}
      {sumHa > embargoAreaHa + roundingHa && (
        <Text style={{ ...note(7.2, c.muted), marginTop: 8 }}>
          {`Há embargos sobrepostos: a área total embargada no imóvel (${formatReportHa(embargoAreaHa)} ha) conta cada trecho uma única vez.`}
        </Text>
      )}
      {embargos.slice(0, mostDescriptions).map(({ tad, descricao }, i) =>
        descricao ? (
          <View
            key={i}
            wrap={false}
            style={{ marginTop: 8, padding: 9, borderRadius: 7, backgroundColor: c.dangerBg }}
          >
            <Text style={{ ...boldFace, ...sized(7.5), color: c.danger }}>
              {`TAD ${formatTextOrDash(tad)} — enquadramento da autuação`}
            </Text>
            <Text style={{ ...sized(7.6, 1.45), maxLines: 3, textOverflow: 'ellipsis' }}>{descricao}</Text>
          </View>
        ) : null,
      )}
      {layers.embargoes.length > 0 && (
        <View style={{ marginTop: 10 }}>
          <SmallMap
            report={report}
            caption="LOCALIZAÇÃO DA ÁREA EMBARGADA"
            color={c.danger}
            mapId="emb"
            features={layers.embargoes}
          />
        </View>
      )}
    </>
  );
}

/**
 * The widths add up to 100, so widening one column means narrowing another. Missing texts go
 * through formatTextOrDash, which keeps a cell from standing blank.
 */
const embargoColumns: readonly ReportColumn<EmbargoRow>[] = [
  { title: 'TAD', width: 13, isBold: true, text: ({ tad }) => formatTextOrDash(tad) },
  { title: 'EMBARGADO', width: 27, text: ({ embargado }) => formatTextOrDash(embargado) },
  { title: 'AUTO INFR.', width: 15, text: ({ autoInfracao }) => formatTextOrDash(autoInfracao) },
  { title: 'MUNICÍPIO', width: 17, text: ({ municipio }) => formatTextOrDash(municipio) },
  {
    title: 'ha NO IMÓVEL',
    width: 14,
    isRight: true,
    isBold: true,
    color: c.danger,
    // This is the part of the embargo that lies on the property, the same figure that is summed to
    // detect overlap.
    text: ({ areaHaNoImovel }) => formatReportHa(areaHaNoImovel),
  },
  {
    title: 'ha TOTAL',
    width: 14,
    isRight: true,
    // Below 1000 ha two decimals are asked for, from 1000 on none, so that large totals fit the
    // narrow column.
    text: ({ areaHaTotal }) => formatPositiveOrDash(areaHaTotal, areaHaTotal < 1000 ? 2 : 0),
  },
];
