/*
 * Lays out the closing chapter as four cards: the conclusion with its area figures, the documented
 * acts, the signatures and the origin of the data. The wording that depends on the facts is
 * prepared by `listActs` and `listOrigins`, which return plain rows that the markup maps over, and
 * by `concludeReport` for the conclusion. Whether the report counts as a laudo decides which
 * signature card is drawn. References to other chapters go through `numberOfChapter`, so they
 * follow a change in the chapter order.
 */
import { Text, View } from '@react-pdf/renderer';
import { boldFace, pulsePalette, pulseStyles, sized } from '../../../print/pulseKit';
import { Divider, Overline, ReportCard } from '../../reportParts/reportBlocksPdf';
import { concludeReport } from '../reviewFindings';
import type { TemporalReportFacts } from '../temporalReportFacts';
import { AreaFigures, numberOfChapter, Paragraph, type SectionProps } from './temporalPartsPdf';

const c = pulsePalette;

/** The last chapter: the conclusion, who signs it, and where its facts come from. */
export function ResponsibilitySection({ report }: SectionProps) {
  // A fragment is enough, because the page, its footer and its header are put around this section
  // by the document builder. `AreaFigures` is used without `hasFeet`, so the four figures appear
  // here without their explanations. The whole report can be passed to `concludeReport`, which
  // asks only for the few fields it reads.
  return (
    <>
      <ReportCard>
        <Overline below={8}>SÍNTESE CONCLUSIVA DO CONJUNTO INFORMADO</Overline>
        <AreaFigures report={report} />
        <Divider />
        <Paragraph>{concludeReport(report)}</Paragraph>
      </ReportCard>
      <ReportCard style={{ marginTop: 8 }}>
        <Overline below={6}>LINHA DE RESPONSABILIDADE DOCUMENTAL</Overline>
        <View wrap={false} style={{ ...pulseStyles.row, gap: 8 }}>
          {listActs(report).map(({ title, value, foot }) => (
            <View key={title} style={{ flex: 1, backgroundColor: c.insetBg, borderRadius: 6, padding: 8 }}>
              <Text style={{ ...boldFace, ...sized(6.4), letterSpacing: 0.6, color: c.brand }}>{title}</Text>
              <Text style={{ ...boldFace, ...sized(8.4), color: c.ink, marginVertical: 3 }}>{value}</Text>
              <Text style={{ ...sized(6.8), color: c.muted }}>{foot}</Text>
            </View>
          ))}
        </View>
      </ReportCard>
      <SignatureCard report={report} />
      <OriginCard report={report} />
    </>
  );
}

/**
 * One column of the responsibility card, with its text already worded. The title is also the React
 * key, so it must differ between the acts.
 */
interface DocumentedAct {
  title: string;
  value: string;
  foot: string;
}

/** The three acts that have dates of their own: taking the pictures, interpreting them, and issuing the report. */
function listActs({ evidence, authorship, issueDate, printedNumber }: TemporalReportFacts): DocumentedAct[] {
  // Two different counts: an observation can exist without a picture, so `attachedScenes` may be 0
  // while `observations` is not empty.
  const { observations, attachedScenes } = evidence;
  // The choice depends on the observations, not on the pictures. With two observations and no
  // picture, the value reads "0 cena(s) com imagem anexada" and the foot still points to chapter
  // 02, since 'evidence' is second in the order. Value and foot are chosen together so that they
  // cannot contradict each other.
  const acquisition =
    observations.length > 0
      ? {
          value: `${attachedScenes} cena(s) com imagem anexada`,
          foot: `Datas constam junto a cada cena no capítulo ${numberOfChapter('evidence')}.`,
        }
      : { value: 'Nenhuma evidência anexada', foot: 'Nenhuma data de aquisição foi registrada.' };
  // The order is that of the acts themselves, and the columns are printed in it. For the
  // interpretation one observation with a date is enough to say that dates were registered. A date
  // of blanks does not count, and an empty list of observations gives "Data não informada".
  return [
    { title: 'AQUISIÇÃO', ...acquisition },
    {
      title: 'DETECÇÃO / INTERPRETAÇÃO',
      value: observations.some(({ detectedAt }) => detectedAt?.trim())
        ? 'Datas registradas por observação'
        : 'Data não informada',
      foot: 'Ato analítico; não é a data comprovada da ocorrência.',
    },
    { title: 'EMISSÃO', value: issueDate, foot: `${authorship.reportKind} ${printedNumber}` },
  ];
}

/**
 * Draws one of two cards. Without a laudo there is a single line to sign on; with one there are
 * three, together with the declared credentials and the notice that they were not verified
 * externally.
 */
function SignatureCard({ report: { input, authorship, issueDate } }: SectionProps) {
  const { isLaudo, reportTitle, issuerName, issuerRegistration, issuerArt } = authorship;
  const company = input.emitente?.empresa?.trim();
  // In this form the title of the report stands where the issuer's name would be, and the text
  // says that the credentials were not given together. The early return keeps the declared company
  // and registration out of a preliminary report.
  if (!isLaudo) {
    return (
      <ReportCard isWhole style={{ marginTop: 8 }}>
        <Overline>ASSINATURA / EMISSÃO</Overline>
        <View style={{ ...pulseStyles.row, paddingHorizontal: 40 }}>
          <SignatureLine
            name={reportTitle}
            text={`Nome, Conselho profissional / registro e documento de responsabilidade técnica não foram informados em conjunto. Emitido em ${issueDate}.`}
          />
        </View>
      </ReportCard>
    );
  }
  // The name, the registration and the document number are printed as they are, with no fallback,
  // so this branch relies on `isLaudo` being set only when they are present. The three signature
  // lines share the width equally, as each has `flex: 1`.
  return (
    <ReportCard isWhole style={{ marginTop: 8 }}>
      <Overline below={4}>RESPONSABILIDADE TÉCNICA INFORMADA</Overline>
      <Text style={{ ...boldFace, ...sized(8.4), color: c.ink }}>{reportTitle}</Text>
      <View style={{ ...pulseStyles.row, gap: 14 }}>
        <SignatureLine
          name={issuerName}
          text={`Conselho profissional / registro: ${issuerRegistration} · Documento de RT: ${issuerArt}`}
        />
        <SignatureLine name="Data e carimbo" text={`Emitido em ${issueDate}`} />
        <SignatureLine name="Proprietário / consulente" text="Ciência do conteúdo" />
      </View>
      {company && (
        <Text style={{ ...sized(7), color: c.faint, marginTop: 6 }}>{`Empresa informada: ${company}`}</Text>
      )}
      <Text style={{ ...sized(7, 1.4), color: c.warn, marginTop: 6 }}>
        Nome, registro profissional e documento de responsabilidade técnica foram declarados pelo usuário. O
        Velunor não verificou externamente autenticidade, vigência, atribuição ou regularidade desses dados.
      </Text>
    </ReportCard>
  );
}

/** A line to sign on, with the name and the role under it. */
const SignatureLine = ({ name, text }: { name: string; text: string }) => (
  <View style={{ flex: 1 }}>
    <View style={{ height: 1, backgroundColor: c.ink, marginTop: 26, marginBottom: 5 }} />
    <Text style={{ ...boldFace, ...sized(8), color: c.ink, textAlign: 'center' }}>{name}</Text>
    <Text style={{ ...sized(6.8), color: c.muted, textAlign: 'center' }}>{text}</Text>
  </View>
);

/** Where everything in the report comes from, and what it is no proof of. */
function OriginCard({ report }: SectionProps) {
  // Each entry takes half the width and the row wraps, which gives two columns: five origins fill
  // two rows and half of a third. `wrap={false}` keeps a name on the same page as its text.
  return (
    <ReportCard isWhole style={{ marginTop: 8 }}>
      <Overline below={6}>ORIGEM DOS DADOS</Overline>
      <View style={{ ...pulseStyles.row, flexWrap: 'wrap' }}>
        {listOrigins(report).map(([name, text]) => (
          <View key={name} wrap={false} style={{ width: '50%', paddingRight: 10, marginBottom: 5 }}>
            <Text style={{ ...boldFace, ...sized(7.6), color: c.ink }}>{name}</Text>
            <Text style={{ ...sized(7), color: c.faint }}>{text}</Text>
          </View>
        ))}
      </View>
      <Divider />
      <Text style={{ ...sized(6.6, 1.4), fontStyle: 'italic', color: c.faint }}>
        Documento produzido no Velunor a partir do conjunto fornecido pelo usuário. A fotointerpretação não
        comprova data exata, causa, autoria, legalidade, infração, passivo ambiental ou obrigação de
        recuperar; a ausência de polígonos não é certidão negativa. Não constitui licença, manifestação de
        órgão ambiental ou laudo pericial judicial e não substitui vistoria de campo, georreferenciamento,
        bases oficiais ou análise jurídica. O mosaico de fundo é apenas referência de localização. A
        interpretação manual não é atribuída ao INPE, ao MapBiomas, ao IBAMA ou a qualquer outra base ou
        instituição oficial.
      </Text>
    </ReportCard>
  );
}

/**
 * Returns pairs of a name and a text, in the order of printing. An origin that was not used keeps
 * its row and says so, so that the reader can tell "not consulted" from "not mentioned".
 */
function listOrigins({ input, evidence, basemapText }: TemporalReportFacts): [name: string, text: string][] {
  const { analysis, property, officialCrosscheck } = input;
  // For the property it is the name that varies: its source label replaces the general heading
  // when there is one, and the text stays the same. With a crosscheck, the row on official bases
  // points to chapter 06, as 'official' is sixth in the order.
  return [
    [
      'Levantamento temporal',
      analysis.totalVectors > 0
        ? 'Polígonos vetorizados ou importados pelo usuário'
        : 'Nenhum polígono manual incorporado à emissão',
    ],
    ['Evidências históricas anexadas', nameSources(evidence.evidenceSources)],
    [property.sourceLabel || 'Perímetro do imóvel', 'Limite utilizado no recorte das áreas'],
    [
      'Bases oficiais',
      officialCrosscheck
        ? `Resultados resumidos no capítulo ${numberOfChapter('official')}`
        : 'Não consultadas nesta emissão',
    ],
    ['Base cartográfica do mapa', `${basemapText} (somente localização; não é evidência histórica)`],
  ];
}

/** A longer list of sources is only printed in the chapter of details. */
const mostNamedSources = 2;

/**
 * Keeps the row short. One or two sources are named, as in "A, B"; three give "3 fontes, listadas
 * no capítulo 05".
 */
function nameSources(sources: readonly string[]): string {
  // Without this case an empty list would be joined into an empty text, and the row would have a
  // name with nothing under it.
  if (sources.length === 0) return 'Nenhuma imagem incorporada à emissão';
  return sources.length > mostNamedSources
    ? `${sources.length} fontes, listadas no capítulo ${numberOfChapter('details')}`
    : sources.join(', ');
}
