/*
 * Puts the dossier together as a PDF document of two A4 pages. It works out the heading and the
 * wording for absent answers once, then hands each card its own block of the input, so that one
 * source without an answer leaves the other cards as they are. The first page holds the cover, the
 * tiles and the cards on climate, soil, mining, aptitude and fire; the second repeats the heading
 * over the remaining cards.
 */
import { Document, Page, Text, View } from '@react-pdf/renderer';
import type { ReactNode } from 'react';
import { cutWords } from '../../../print/measureText';
import { boldFace, pulsePalette as palette, pulseStyles, sized } from '../../../print/pulseKit';
import type { FarmDossierInput, FarmDossierIssue } from '../farmDossier';
import { AptitudeCard } from './aptitudeCardPdf';
import { CertificatesCard } from './certificatesCardPdf';
import { ClimateCard } from './climateCardPdf';
import { cardGap, firstPageGap } from './dossierCardPdf';
import { DossierCover } from './dossierCoverPdf';
import { DossierTiles } from './dossierTilesPdf';
import { FireCard } from './fireCardPdf';
import { MiningCard } from './miningCardPdf';
import { SoilCard } from './soilCardPdf';
import { SourcesCard } from './sourcesCardPdf';
import { WarehouseCard } from './warehouseCardPdf';

/** What stands in a card and under a tile whose source gave no answer. */
const missingTexts = {
  unavailable: { card: 'Fonte indisponível no momento da emissão.', tile: 'fonte indisponível' },
  notAwaited: { card: 'Sem resposta desta fonte até a emissão.', tile: 'sem resposta' },
};

/** A farm on two pages: what public sources say of it, each with the day on which it was asked. */
export function buildFarmDossierDocument(input: FarmDossierInput, issue: FarmDossierIssue) {
  // An empty title falls back as well, because of the ||. Capitals are wider than small letters,
  // so they are set here, before either page measures the heading.
  const heading = (input.titulo || 'IMÓVEL RURAL').toUpperCase();
  // One choice for the whole document: with semEsperar set, each card or tile given this text that
  // lacks an answer says that none came before the issue, not that its source was unavailable.
  const missing = missingTexts[input.semEsperar ? 'notAwaited' : 'unavailable'];
  return (
    <Document
      title={`Relatório da Fazenda — ${input.titulo}`}
      author="Velunor"
      creator="Velunor Lumbrava"
      language="pt-BR"
    >
      <Page size="A4" style={pulseStyles.page1}>
        <PageFooter page={1} address={issue.appAddress} />
        <DossierCover input={input} heading={heading} issuedOn={issue.issuedOn} />
        <DossierTiles input={input} missing={missing.tile} />
        <CardRow>
          <ClimateCard block={input.clima} missing={missing.card} />
          <SoilCard block={input.solo} missing={missing.card} />
        </CardRow>
        <MiningCard block={input.mineracao} missing={missing.card} />
        <CardRow>
          <AptitudeCard block={input.aptidao} missing={missing.card} />
          <FireCard block={input.queimadas} missing={missing.card} />
        </CardRow>
      </Page>
      <Page size="A4" style={pulseStyles.page2}>
        <PageFooter page={2} address={issue.appAddress} />
        <SecondHeading text={heading} />
        <WarehouseCard block={input.armazens} />
        <CertificatesCard />
        <SourcesCard input={input} />
      </Page>
    </Document>
  );
}

/** Cards side by side. */
const CardRow = ({ children }: { children: ReactNode }) => (
  <View style={{ ...pulseStyles.row, gap: cardGap, marginTop: firstPageGap }}>{children}</View>
);

/**
 * Being fixed, it is repeated on each sheet its Page runs over to. The page number is handed in
 * and the total is written out, so another Page means changing both.
 */
function PageFooter({ page, address }: { page: number; address: string }) {
  return (
    <View fixed style={pulseStyles.footer}>
      <Text style={{ ...boldFace, ...sized(6.5), color: palette.muted }}>{`Velunor · ${address}`}</Text>
      <Text style={{ ...sized(6), color: palette.muted }}>
        Documento informativo — dados públicos oficiais
      </Text>
      <Text style={{ ...sized(6.5), color: palette.muted }}>{`Página ${page} de 2`}</Text>
    </View>
  );
}

/** Leaves room for the document's name beside it. */
const longestHeading = 380;

/**
 * The text is cut at the size and weight it is drawn in; change them together. Of 515 points, the
 * heading's 380, the 4 of the bar and two gaps of 6 leave 119 for the words beside it.
 */
function SecondHeading({ text }: { text: string }) {
  return (
    <>
      <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 6 }}>
        <View style={{ width: 4, height: 18, borderRadius: 2, backgroundColor: palette.brand }} />
        <Text style={{ ...boldFace, ...sized(10), color: palette.ink, maxWidth: longestHeading }}>
          {cutWords(text, longestHeading, { size: 10, bold: true })}
        </Text>
        <Text style={{ ...sized(8), color: palette.muted }}>· Relatório da Fazenda</Text>
      </View>
      <View style={{ ...pulseStyles.divider, marginBottom: 12 }} />
    </>
  );
}
