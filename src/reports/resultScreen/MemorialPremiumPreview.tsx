/*
 * Arranges the memorial as a page to read, from facts and figures through the perimeter's
 * description and its two tables to the signature. Wording, values and columns come from the
 * shared memorial modules; here they are asked for in their `preview` and `themed` variants, and
 * the columns pass through `showColumns` before they reach a table. There is no state: the
 * location picture comes in as a prop, and its figure is left out until there is one.
 */
import { formatPlace } from '../../core/format/formatText';
import { declareVertexSources, describeThemedPerimeter } from '../../core/memorial/memorialSentences';
import { nameProperty } from '../../core/memorial/propertyInfo';
import type { MemorialModel, PropertyInfo } from '../../core/records';
import { splitAtCodes } from '../../core/survey/vertexNames';
import {
  listMemorialFacts,
  listMemorialFigures,
  listMemorialVertexColumns,
  listMemorialVertices,
  memorialSideColumns,
  pickColumns,
} from '../../documents/memorials/memorialContent';
import { defaultCompanyName } from '../../print/reportFacts';
import type { DrawnProperty } from '../exportProject';
import { DocumentPage, FactList, PageSection, PageTable, SignatureBlock, showColumns } from './DocumentPage';
import styles from './MemorialPremiumPreview.module.css';

interface MemorialPremiumPreviewProps extends DrawnProperty {
  /** The location picture as a data URL. */
  croqui?: string | null;
}

/**
 * Facts and figures are joined into one `FactList`, so their labels must differ across both lists.
 * Each table needs columns and rows of the same kind: the vertex columns print what
 * `listMemorialVertices` returns, the side columns print `polygon.segments`.
 */
export function MemorialPremiumPreview({
  polygon,
  info,
  coordSystem,
  companyInfo,
  croqui,
}: MemorialPremiumPreviewProps) {
  return (
    <DocumentPage
      title="MEMORIAL DESCRITIVO"
      subject={`${nameProperty(info)} — ${formatPlace(info)}`}
      company={companyInfo}
      defaultCompanyName={defaultCompanyName}
      closingNote="Prévia do Memorial Premium — o PDF (botão acima) é o documento final, com paginação e timbre."
    >
      <PageSection title="Identificação do Serviço">
        <FactList
          facts={[
            ...listMemorialFacts(info, coordSystem, 'preview'),
            ...listMemorialFigures(polygon, info, coordSystem, 'preview'),
          ]}
        />
      </PageSection>
      {croqui && (
        <figure className={styles.croqui}>
          <figcaption>CROQUI DE LOCALIZAÇÃO</figcaption>
          <img src={croqui} alt="Croqui de localização" />
        </figure>
      )}
      <PageSection title="Descrição do Perímetro">
        <PerimeterDescription polygon={polygon} info={info} />
      </PageSection>
      <PageSection title="Quadro de Coordenadas">
        <PageTable
          columns={showColumns(pickColumns(listMemorialVertexColumns(polygon, coordSystem), 'themed'))}
          rows={listMemorialVertices(polygon)}
        />
      </PageSection>
      <PageSection title="Quadro de Confrontações">
        <PageTable
          columns={showColumns(pickColumns(memorialSideColumns, 'themed'))}
          rows={polygon.segments}
        />
      </PageSection>
      <p>
        {splitAtCodes(declareVertexSources(polygon)).map(({ text, isCode }, at) =>
          isCode ? (
            <span key={at} className={styles.code}>
              {text}
            </span>
          ) : (
            text
          ),
        )}
      </p>
      <SignatureBlock info={info} company={companyInfo} showsTitle />
    </DocumentPage>
  );
}

/**
 * Each sentence becomes a paragraph, and its parts are set side by side with nothing between them,
 * so spaces and commas have to be in the texts themselves.
 */
function PerimeterDescription({ polygon, info }: { polygon: MemorialModel; info: PropertyInfo }) {
  return (
    <div className={styles.description}>
      {describeThemedPerimeter(polygon, info).map((sentence, i) => (
        <p key={i}>
          {sentence.map(({ text, role }, at) => {
            // Vertices and neighbours get different elements, so that styles can tell them apart.
            // Other parts stay bare strings, which React takes in a list without a key. The key is
            // the position and not the text, so a name that recurs in a sentence causes no clash.
            if (role === 'vertex') return <b key={at}>{text}</b>;
            return role === 'neighbour' ? <strong key={at}>{text}</strong> : text;
          })}
        </p>
      ))}
    </div>
  );
}
