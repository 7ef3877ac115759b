/*
 * Shows the analytic table as a page on screen: property facts, vertices, sides and the signature.
 * Facts, vertex columns and rows all come from one context, so they describe the same state of the
 * property. Facts without a label are left out, and double spaces in their values become single
 * ones.
 */
import { formatPlace, formatTextOrDash } from '../../core/format/formatText';
import { unnamedCompany } from '../../print/reportFacts';
import { listPropertyFacts, listVertexColumns, sideColumns } from '../analyticTableContent';
import { type SurveyedProperty, useDocumentContext } from '../exportProject';
import styles from './AnalyticTablePreview.module.css';
import { DocumentPage, FactList, PageSection, PageTable, SignatureBlock, showColumns } from './DocumentPage';

export function AnalyticTablePreview(property: SurveyedProperty) {
  const { info, companyInfo } = property;
  // Called before anything is rendered and under no condition, as React asks of hooks.
  const context = useDocumentContext(property);
  // Paper sets wider gaps within a value than a page does.
  const facts = listPropertyFacts(context)
    .filter(([label]) => label)
    .map(([label, value]) => [label, value.replaceAll('  ', ' ')] as const);
  // The tables keep a minimum width, 760 and 560, instead of squeezing their columns; on a narrow
  // screen the hint tells readers to scroll sideways.
  return (
    <DocumentPage
      title="TABELA ANALÍTICA"
      subject={`${formatTextOrDash(info.nomeImovel)} — ${formatPlace(info)}`}
      company={companyInfo}
      defaultCompanyName={unnamedCompany}
      closingNote="Prévia da Tabela Analítica Premium — o PDF (botão acima) é o documento final, em A4 paisagem."
    >
      <PageSection title="Identificação">
        <FactList facts={facts} />
      </PageSection>
      <PageSection title="Quadro de Coordenadas dos Vértices">
        <p className={styles.hint}>Role a tabela para o lado para ver todas as colunas.</p>
        <PageTable minWidth={760} columns={showColumns(listVertexColumns(context))} rows={context.vertices} />
      </PageSection>
      <PageSection title="Quadro de Alinhamentos e Confrontações">
        <PageTable minWidth={560} columns={showColumns(sideColumns)} rows={context.segments} />
      </PageSection>
      <SignatureBlock info={info} company={companyInfo} />
    </DocumentPage>
  );
}
